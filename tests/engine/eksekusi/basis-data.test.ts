import { expect, test } from "vitest";
import { buatBasisData, type KueriBasisData } from "../../../src/engine/eksekusi/basis-data.ts";

const terima: KueriBasisData = (_root, koneksi, jenis, sql, parameter) => [
  koneksi,
  jenis,
  sql,
  ...parameter,
];
const SKALAR = "Parameter SQLite harus berupa larik nilai skalar";
const SQL = "SQL harus berupa satu pernyataan tidak kosong, maksimal 64 KiB";

test.each<[unknown, string]>([
  [7, "Nama koneksi basis data harus berupa teks"],
  ["", "Nama koneksi basis data tidak sah"],
  ["1a", "Nama koneksi basis data tidak sah"],
  ["a".repeat(65), "Nama koneksi basis data tidak sah"],
])("koneksi %j ditolak", (nama, pesan) => {
  const { buka } = buatBasisData(terima, "/r");
  expect(() => Reflect.apply(buka, null, [nama])).toThrow(new TypeError(pesan));
});

test.each<[string, unknown, unknown, string]>([
  ["SQL kosong", " \n", [], SQL],
  ["SQL dengan NUL", "select\0", [], SQL],
  ["SQL terlalu panjang dalam UTF-8", "é".repeat(32_769), [], SQL],
  ["parameter bukan larik", "x", { 0: 1 }, SKALAR],
  ["parameter objek", "x", [{}], SKALAR],
  ["parameter kosong", "x", ["a", undefined], "Nilai ke-2 belum ada isinya"],
  ["parameter NaN", "x", [Number.NaN], "mungkin isiannya kosong"],
  ["parameter terlalu panjang", "x", ["a".repeat(65_537)], "Nilai ke-1 terlalu panjang"],
  ["parameter dengan NUL", "x", ["admin\0x"], "Nilai ke-1 memuat tanda kosong"],
  ["1000 parameter", "x", Array(1000).fill(1), SKALAR],
  ["parameter besar", "x", Array(17).fill("a".repeat(65_536)), "melebihi batas ukuran"],
])("%s ditolak lewat janji", async (_nama, sql, parameter, pesan) => {
  const { tanya } = buatBasisData(terima, "/r").buka("utama");
  await expect(Reflect.apply(tanya, null, [sql, parameter])).rejects.toThrow(pesan);
});

test("kueri sampai dengan 1 dan 0 sebagai ganti boolean", async () => {
  const koneksi = buatBasisData(terima, "/r").buka("utama");
  expect(await koneksi.jalankan("x", [true, false, null, 2n])).toEqual([
    ..."utama jalankan x".split(" "),
    1,
    0,
    null,
    2n,
  ]);
  expect(await koneksi.tanya("x", Array(999).fill(1))).toHaveLength(1002);
});

test("kueri kesembilan menunggu sampai satu selesai, juga bila itu gagal", async () => {
  const dimulai: unknown[] = [];
  const gagal: (() => void)[] = [];
  const { tanya } = buatBasisData((_root, _koneksi, _jenis, sql) => {
    dimulai.push(sql);
    return new Promise((_, tolak) => gagal.push(() => tolak(new Error("gagal"))));
  }, "/r").buka("a");
  const semua = Array.from({ length: 20 }, (_, i) => tanya(`${i}`).catch(() => i));
  expect(dimulai).toHaveLength(8);
  for (const satu of gagal) {
    satu();
    await semua[dimulai.length - 8];
    await new Promise(setImmediate);
  }
  expect(await Promise.all(semua)).toEqual(dimulai.map(Number));
  expect(dimulai).toHaveLength(20);
});

test("yang terus bertanya tanpa menunggu akhirnya ditolak", async () => {
  const { tanya } = buatBasisData(() => new Promise(() => {}), "/r").buka("a");
  for (let i = 0; i < 10_008; i++) void tanya("x");
  await expect(tanya("x")).rejects.toThrow("Basis data sedang sibuk");
});

test("tanpa fungsi kueri, atau sesudah dihentikan, kueri gagal", async () => {
  const penghenti = new AbortController();
  const dimulai: unknown[] = [];
  const sampaiDihentikan: KueriBasisData = (_root, _koneksi, _jenis, sql, _parameter, signal) => {
    dimulai.push(sql);
    return new Promise((lanjut) => signal?.addEventListener("abort", lanjut));
  };
  const { tanya } = buatBasisData(sampaiDihentikan, "/r", penghenti.signal).buka("a");
  const semua = Promise.allSettled(Array.from({ length: 20 }, (_, i) => tanya(`${i}`)));
  penghenti.abort();
  expect((await semua).at(-1)).toMatchObject({
    reason: { message: "Kueri basis data dibatalkan" },
  });
  expect(dimulai).toHaveLength(8);
  const sesudahnya = buatBasisData(undefined, "/r", penghenti.signal).buka("a");
  await expect(sesudahnya.tanya("x")).rejects.toThrow("Kueri basis data dibatalkan");
  await expect(buatBasisData(undefined, "/r").buka("a").tanya("x")).rejects.toThrow(
    /^basisData tidak tersedia di sini/,
  );
});
