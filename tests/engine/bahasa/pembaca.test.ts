// @test stateless
import { expect, test } from "vitest";
import { bacaWaktu, hitung, uraiBulat, uraiDesimal } from "../../../src/engine/bahasa/pembaca.ts";

const DUA_ARTI = /"15\.000" dapat berarti 15 atau 15000\. Tulis 15 atau 15000$/;
const TAK_JELAS = /bukan angka yang jelas\. Tulis angkanya saja, misalnya 15000 atau 2\.5$/;
const CARA_BACA = /bukan angka.*\n.*angka\.urai_bulat/;

test.each<[string, number | RegExp, number | RegExp]>([
  [" 7 ", 7, 7],
  ["7 hari", 7, 7],
  ["15.000", 15_000, DUA_ARTI],
  ["1.250.000 rupiah", 1_250_000, 1_250_000],
  ["-1.234,5", -1234, -1234.5],
  ["2,5 kg", 2, 2.5],
  ["2.5 kg", 2, 2.5],
  ["0.125", 0, 0.125],
  ["3.250", 3250, /Tulis 3,25 atau 3250$/],
  ["3.125", 3125, /Tulis 3,1250 atau 3125$/],
  ["3.1250", 3, 3.125],
  ["1234.500", 1234, 1234.5],
  ["1e3", 1, 1000],
  ["1,234.5", /"1,234" dapat berarti 1 atau 1234/, /bukan angka yang jelas/],
  ["15 000", /"15 000" dapat berarti 15 atau 15000/, /"15 000" dapat berarti 15 atau 15000/],
  ["150,000", /Tulis 150 atau 150000$/, /Tulis 150 atau 150000$/],
  ["1 500 000", /Tulis 1 atau 1500000$/, TAK_JELAS],
  ["Rp15.000,-", 15_000, DUA_ARTI],
  ["Rp. 1.500.000", 1_500_000, 1_500_000],
  ["IDR 15000", 15_000, 15_000],
  ["15.000/kg", 15_000, DUA_ARTI],
  ["75rb", TAK_JELAS, TAK_JELAS],
  ["50 ribuan", TAK_JELAS, TAK_JELAS],
  ["Rp 15K/kg", TAK_JELAS, TAK_JELAS],
  ["1,5 jt", TAK_JELAS, TAK_JELAS],
  ["2 juta", TAK_JELAS, TAK_JELAS],
  ["1/2 kg", TAK_JELAS, TAK_JELAS],
  ["1 1/2", TAK_JELAS, TAK_JELAS],
  ["5 kg, 3 m", 5, 5],
  ["17/8/2027", 17, 17],
  ["+62 812 3456 7890", 62, 62],
  ["3\n100\n200", 3, 3],
  ["0x1f", 31, 0],
  ["", Number.NaN, Number.NaN],
  ["banyak", Number.NaN, Number.NaN],
])("isian %j: bulat %j, desimal %j", (teks, bulat, desimal) => {
  for (const [urai, hasil] of [
    [uraiBulat, bulat],
    [uraiDesimal, desimal],
  ] as const) {
    if (hasil instanceof RegExp) expect(() => urai(teks)).toThrow(hasil);
    else expect(urai(teks)).toBe(hasil);
  }
});

test("urai_bulat mengenal sistem bilangan, kecuali bila petakan memberinya nomor urut", () => {
  expect([uraiBulat("ff", 16), uraiBulat("1.111", 2)]).toEqual([255, 1]);
  expect(["10", "10", "10"].map(uraiBulat)).toEqual([10, 10, 10]);
  expect([25 / 8, -1.125, 1e-7, 1e21, 1 / 0].map(uraiBulat)).toEqual([3, -1, 0, 1e21, Number.NaN]);
});

test.each<[string, unknown[], number | RegExp]>([
  ["max", ["9", " 10 "], 10],
  ["round", [new Date(5)], 5],
  ["pow", [2, "3"], 8],
  ["round", [Number.NaN], Number.NaN],
  ["round", ["15.000"], CARA_BACA],
  ["round", ["abc"], CARA_BACA],
  ["round", [""], 0],
  ["round", [null], 0],
  ["pow", [2], /belum diisi/],
  ["max", [[3]], /maks\(\.\.\.daftar\)/],
  ["round", [{}], /bukan objek/],
])("matematika %s(%j)", (nama, nilai, hasil) => {
  if (hasil instanceof RegExp) expect(() => hitung[nama](...nilai)).toThrow(hasil);
  else expect(hitung[nama](...nilai)).toBe(hasil);
});

test("isian yang penuh angka tidak menahan halaman", () => {
  expect(() => hitung.round(`${"1".repeat(500_000)}x`)).toThrow(/bukan angka/);
});

test.each<[unknown, string | RegExp]>([
  ["2024-08-17T02:30:00Z", "2024-08-17T02:30:00.000Z"],
  ["Sat, 17 Aug 2024 02:30:00 GMT", "2024-08-17T02:30:00.000Z"],
  [String(new Date(5000)), "1970-01-01T00:00:05.000Z"],
  [new Date(5), "1970-01-01T00:00:00.005Z"],
  ["2024/08/17", new Date(2024, 7, 17).toISOString()],
  ["17 Aug 2024", new Date(2024, 7, 17).toISOString()],
  ["17 Januari 2024", new Date(2024, 0, 17).toISOString()],
  ["17 Agustus 2024", new Date(2024, 7, 17).toISOString()],
  ["2024-02-30", /2024-02-30 tidak ada di kalender/],
  ["2023-02-29T10:00", /tidak ada di kalender/],
  ["31 Juni 2026 10:30", /31 Juni 2026 10:30 tidak ada di kalender/],
  ["17 Agustus 2024 pukul 10.30", /Bukan tanggal/],
  ["05/08/2024", /Bukan tanggal: 05\/08\/2024\. Tulis tahun-bulan-hari/],
  ["Meja 5", /Bukan tanggal/],
  ["Meja 5 2024", /Bukan tanggal/],
  ["5", /Bukan tanggal/],
  [Number.NaN, /Bukan tanggal/],
  ["", /belum diisi/],
  [null, /belum diisi/],
  [undefined, /belum diisi/],
])("baru Tanggal(%j)", (nilai, hasil) => {
  if (typeof hasil === "string") expect(new Date(bacaWaktu(nilai)).toISOString()).toBe(hasil);
  else expect(() => bacaWaktu(nilai)).toThrow(hasil);
});
