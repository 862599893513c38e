import { expect, test } from "vitest";
import { Antrean } from "../../../src/engine/util/antrean.ts";

test("beberapa kerja berjalan bersamaan, yang lain menurut urutan; yang gagal juga memberi tempat", async () => {
  const antrean = new Antrean(2);
  const dimulai: number[] = [];
  const akhiri: ((galat?: Error) => void)[] = [];
  const semua = [0, 1, 2, 3].map((i) =>
    antrean.jalankan(() => {
      dimulai.push(i);
      return new Promise<void>((lanjut, tolak) => {
        akhiri[i] = (galat) => (galat ? tolak(galat) : lanjut());
      });
    }),
  );
  expect([dimulai, antrean.panjang]).toEqual([[0, 1], 2]);
  akhiri[1](new Error("gagal"));
  await expect(semua[1]).rejects.toThrow("gagal");
  expect(dimulai).toEqual([0, 1, 2]);
  akhiri[0]();
  akhiri[2]();
  await semua[2];
  akhiri[3]();
  await semua[3];
  expect(antrean.panjang).toBe(0);
});
