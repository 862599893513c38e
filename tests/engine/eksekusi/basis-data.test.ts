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
  ["parameter NaN", "x", [Number.NaN], "Nilai ke-1 adalah NaN"],
  ["parameter terlalu panjang", "x", ["a".repeat(65_537)], "Nilai ke-1 terlalu panjang"],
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

test("kueri kesembilan ditolak sampai satu selesai", async () => {
  const jawab: (() => void)[] = [];
  const lambat = () => new Promise<void>((lanjut) => jawab.push(lanjut));
  const { tanya } = buatBasisData(lambat, "/r").buka("a");
  const jalan = Array.from({ length: 8 }, () => tanya("x"));
  await expect(tanya("x")).rejects.toThrow("Basis data sedang sibuk");
  jawab[0]?.();
  await jalan[0];
  void tanya("x");
  expect(jawab).toHaveLength(9);
});

test("tanpa fungsi kueri, atau sesudah dihentikan, kueri gagal", async () => {
  const penghenti = new AbortController();
  const takBerujung = () => new Promise(() => {});
  const berjalan = buatBasisData(takBerujung, "/r", penghenti.signal).buka("a").tanya("x");
  penghenti.abort();
  await expect(berjalan).rejects.toThrow("Kueri basis data dibatalkan");
  const sesudahnya = buatBasisData(undefined, "/r", penghenti.signal).buka("a");
  await expect(sesudahnya.tanya("x")).rejects.toThrow("Kueri basis data dibatalkan");
  await expect(buatBasisData(undefined, "/r").buka("a").tanya("x")).rejects.toThrow(
    /^basisData tidak tersedia di sini/,
  );
});
