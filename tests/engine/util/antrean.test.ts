import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Antrean } from "../../../src/engine/util/antrean.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("yang lama tidak menahan yang lain, sampai terlalu banyak yang lama", async () => {
  const antrean = new Antrean(2, 3);
  const dimulai: number[] = [];
  const selesai = Array.from({ length: 9 }, (_, i) => {
    let akhiri = () => {};
    const kerja = new Promise<void>((lanjut) => (akhiri = lanjut));
    void antrean.jalankan(() => {
      dimulai.push(i);
      return kerja;
    });
    return akhiri;
  });
  const sesudah = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    return dimulai.length;
  };
  expect([await sesudah(100), await sesudah(900), await sesudah(60_000)]).toEqual([2, 5, 5]);
  selesai[0]();
  expect([await sesudah(0), await sesudah(60_000)]).toEqual([6, 6]);
  for (const akhiri of selesai) akhiri();
  expect([await sesudah(0), antrean.panjang]).toEqual([9, 0]);
});

test("yang menunggu sesamanya memberi tempat", async () => {
  const antrean = new Antrean(1);
  const urutan: string[] = [];
  let lanjutkan = () => {};
  const pertama = antrean.jalankan(async () => {
    await antrean.beriTempat(() => new Promise<void>((lanjut) => (lanjutkan = lanjut)));
    urutan.push("pertama");
  });
  await antrean.jalankan(async () => {
    lanjutkan();
    await vi.advanceTimersByTimeAsync(0);
    urutan.push("kedua");
  });
  await pertama;
  expect(urutan).toEqual(["kedua", "pertama"]);
});
