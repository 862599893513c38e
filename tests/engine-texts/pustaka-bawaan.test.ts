import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { jalankanProgram } from "../../src/engine/eksekusi/program.ts";

let root: string;
beforeAll(() => {
  root = mkdtempSync(join(tmpdir(), "kawung-pustaka-"));
});
afterAll(() => rmSync(root, { recursive: true, force: true }));

const TANGGAL = "baru Tanggal(1945, 7, 17)";
test.each<[string, string, string, unknown]>([
  ["teks", "kapital", 'kapital("budi santoso")', "Budi santoso"],
  ["teks", "judul_kata", 'judul_kata("budi santoso")', "Budi Santoso"],
  ["teks", "slug", 'slug(" Kopi Susu & Rotí! ")', "kopi-susu-roti"],
  ["teks", "ringkas", '[ringkas("satu dua tiga", 9), ringkas("satu", 4)]', ["satu dua…", "satu"]],
  ["angka", "format_angka", "format_angka(1234567.891)", "1.234.567,891"],
  [
    "angka",
    "format_angka",
    "[format_angka(-1234.5, 2), format_angka(1e21)]",
    ["-1.234,50", "1e+21"],
  ],
  ["angka", "rupiah", "[rupiah(15000), rupiah(-2500.5, 1)]", ["Rp15.000", "-Rp2.500,5"]],
  ["angka", "rupiah", '[rupiah(" 15000 "), rupiah(-0.4)]', ["Rp15.000", "Rp0"]],
  [
    "angka",
    "format_angka",
    "[format_angka(0.1 + 0.2), format_angka(9007199254740991)]",
    ["0,3", "9.007.199.254.740.991"],
  ],
  ["angka", "batasi", "[batasi(12, 0, 10), batasi(-1, 0, 10)]", [10, 0]],
  ["angka", "acak_bulat", '[acak_bulat(3, 3), acak_bulat("3", "3")]', [3, 3]],
  ["tanggal", "format_tanggal", `format_tanggal(${TANGGAL})`, "17 Agustus 1945"],
  ["tanggal", "nama_hari", `nama_hari(${TANGGAL})`, "Jumat"],
  [
    "tanggal",
    "tambah_hari, format_tanggal",
    `format_tanggal(tambah_hari(${TANGGAL}, "20"))`,
    "6 September 1945",
  ],
  ["tanggal", "selisih_hari", `selisih_hari(${TANGGAL}, baru Tanggal(1946, 7, 17, 23))`, 365],
  ["larik", "unik", "unik([1, 2, 1])", [1, 2]],
  ["larik", "kelompokkan", "kelompokkan([1, 2, 3], n => n % 2)", { 0: [2], 1: [1, 3] }],
  ["larik", "jumlahkan", "[jumlahkan([1, 2]), jumlahkan([[1], [2, 3]], l => l.panjang)]", [3, 3]],
  ["larik", "jumlahkan", 'jumlahkan(["5000", "3000"])', 8000],
  ["larik", "rata_rata", "[rata_rata([1, 2]), rata_rata([])]", [1.5, 0]],
  ["larik", "potongan", 'potongan([1, 2, 3], "2")', [[1, 2], [3]]],
])("bawaan:%s %s", async (modul, nama, ekspresi, harapan) => {
  const berkas = join(root, "a.indo");
  writeFileSync(berkas, `pakai { ${nama} } dari "bawaan:${modul}";\nkembalikan ${ekspresi};\n`);
  expect((await jalankanProgram(berkas)).nilai).toEqual(harapan);
});

test.each([
  ["angka", 'rupiah("15.000")', /"15\.000" bukan angka.*\n.*angka\.urai_bulat/],
  ["angka", 'rupiah("abc")', /"abc" bukan angka/],
  ["angka", "rupiah(0 / 0)", /bukan angka yang dapat ditulis: NaN/],
  ["angka", "batasi(5, 10, 0)", /Batas pertama \(10\) harus yang lebih kecil/],
  ["angka", "acak_bulat(6)", /belum diisi/],
  ["larik", "jumlahkan([{ a: 1 }], b => b.harga)", /belum diisi/],
  ["larik", "unik(tak_terdefinisi)", /tidak dapat diulang|not iterable/],
  ["teks", "kapital(kosong)", /harus ada teks, tetapi nilainya belum diisi/],
  ["teks", 'ringkas("satu dua", "9 huruf")', /"9 huruf" bukan angka/],
  ["tanggal", 'format_tanggal("17-08-1945")', /Bukan tanggal: 17-08-1945\./],
  ["tanggal", 'tambah_hari("1945-08-17", "7 hari")', /"7 hari" bukan angka/],
])("bawaan:%s %s ditolak dengan baris pemanggilnya", async (modul, ekspresi, pesan) => {
  const berkas = join(root, "a.indo");
  const [nama] = ekspresi.split("(");
  writeFileSync(berkas, `pakai { ${nama} } dari "bawaan:${modul}";\n${ekspresi};`);
  const galat = await jalankanProgram(berkas).catch((sebab) => String(sebab));
  expect(galat).toMatch(pesan);
  expect(galat).toMatch(/\(baris 2\)$/);
});
