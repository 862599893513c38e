import { expect, test } from "vitest";
import { berat } from "../../../src/engine/eksekusi/berat.ts";

const MB = 1024 * 1024;
const besar = Object.fromEntries(Array.from({ length: 50 }, (_, i) => [`k${i}`, "x".repeat(500)]));
const induk: { anak: object[] } = { anak: [] };
for (let i = 0; i < 1000; i++) induk.anak.push({ induk, i });

test.each<[string, unknown, number, number]>([
  ["angka", Array(10_000_000).fill(1), 40, 100],
  ["teks yang berbeda-beda", Array.from({ length: 1e6 }, (_, i) => `baris ke ${i}`), 20, 80],
  ["teks yang sama berkali-kali", Array(1e6).fill("x".repeat(10_000)), 0, 150],
  ["objek yang saling menunjuk", induk, 0, 1],
  ["isi sebuah objek di dalam objek", { toko: { rak: { isi: Array(5e6).fill(0) } } }, 20, 60],
  ["peta", new Map(Array.from({ length: 1e6 }, (_, i) => [i, i])), 20, 80],
  ["objek besar", besar, 0, 1],
  ["larik byte", new Uint8Array(50 * MB), 50, 50],
])("%s", (_nama, nilai, palingSedikit, palingBanyak) => {
  const hasil = berat(nilai) / MB;
  expect(hasil).toBeGreaterThanOrEqual(palingSedikit);
  expect(hasil).toBeLessThanOrEqual(palingBanyak);
});

test("yang dihitung oleh program sendiri tidak dibaca", () => {
  const nilai = {
    get isi(): never {
      throw new Error("dibaca");
    },
  };
  expect(berat(nilai)).toBe(0);
});
