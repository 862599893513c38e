import { expect, test } from "vitest";
import { berat } from "../../../src/engine/eksekusi/berat.ts";

const MB = 1024 * 1024;
const besar = Object.fromEntries(Array.from({ length: 50 }, (_, i) => [`k${i}`, "x".repeat(500)]));
const induk: { anak: object[] } = { anak: [] };
for (let i = 0; i < 1000; i++) induk.anak.push({ induk, i });

interface Simpul {
  isi: unknown;
  berikut: Simpul | null;
  sebelum?: Simpul;
}
function rantai(panjang: number, isi: (i: number) => unknown = (i) => i): Simpul {
  let kepala: Simpul = { isi: isi(0), berikut: null };
  for (let i = 1; i < panjang; i++) kepala = { isi: isi(i), berikut: kepala };
  return kepala;
}
const panjang = (i: number) => `${i} ${"x".repeat(100_000)}`;
const lingkaran = rantai(1000);
lingkaran.berikut = lingkaran;

test.each<[string, unknown, number, number]>([
  ["angka", Array(10_000_000).fill(1), 40, 100],
  ["teks yang berbeda-beda", Array.from({ length: 1e6 }, (_, i) => `baris ke ${i}`), 20, 80],
  ["teks yang sama berkali-kali", Array(1e6).fill("x".repeat(10_000)), 0, 150],
  ["teks panjang yang berbeda-beda", Array.from({ length: 1000 }, (_, i) => panjang(i)), 95, 110],
  [
    "teks panjang di dalam baris data",
    Array.from({ length: 1000 }, (_, i) => ({ i, isi: panjang(i) })),
    95,
    110,
  ],
  [
    "teks panjang di dalam peta",
    new Map(Array.from({ length: 1000 }, (_, i) => [i, panjang(i)])),
    95,
    110,
  ],
  ["rantai objek", rantai(1_000_000), 25, 60],
  ["rantai objek di dalam objek, dari kedua ujungnya", { a: { awal: rantai(1_000_000) } }, 25, 60],
  ["rantai berisi teks panjang", rantai(1000, panjang), 95, 110],
  ["rantai yang melingkar", lingkaran, 0, 1],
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
