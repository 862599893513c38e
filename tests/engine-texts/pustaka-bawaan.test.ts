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
  ["angka", "batasi", "[batasi(12, 0, 10), batasi(-1, 0, 10)]", [10, 0]],
  ["angka", "acak_bulat", "acak_bulat(3, 3)", 3],
  ["tanggal", "format_tanggal", `format_tanggal(${TANGGAL})`, "17 Agustus 1945"],
  ["tanggal", "nama_hari", `nama_hari(${TANGGAL})`, "Jumat"],
  [
    "tanggal",
    "tambah_hari, format_tanggal",
    `format_tanggal(tambah_hari(${TANGGAL}, 20))`,
    "6 September 1945",
  ],
  ["tanggal", "selisih_hari", `selisih_hari(${TANGGAL}, baru Tanggal(1946, 7, 17, 23))`, 365],
  ["larik", "unik", "unik([1, 2, 1])", [1, 2]],
  ["larik", "kelompokkan", "kelompokkan([1, 2, 3], n => n % 2)", { 0: [2], 1: [1, 3] }],
  ["larik", "jumlahkan", "[jumlahkan([1, 2]), jumlahkan([[1], [2, 3]], l => l.panjang)]", [3, 3]],
  ["larik", "rata_rata", "[rata_rata([1, 2]), rata_rata([])]", [1.5, 0]],
  ["larik", "potongan", "potongan([1, 2, 3], 2)", [[1, 2], [3]]],
])("bawaan:%s %s", async (modul, nama, ekspresi, harapan) => {
  const berkas = join(root, "a.indo");
  writeFileSync(berkas, `pakai { ${nama} } dari "bawaan:${modul}";\nkembalikan ${ekspresi};\n`);
  expect((await jalankanProgram(berkas)).nilai).toEqual(harapan);
});

test("yang bukan tanggal ditolak, bukan ditulis sebagai NaN", async () => {
  const berkas = join(root, "a.indo");
  writeFileSync(
    berkas,
    'pakai { format_tanggal } dari "bawaan:tanggal";\nformat_tanggal("17-08-1945");',
  );
  await expect(jalankanProgram(berkas)).rejects.toThrow(
    /Bukan tanggal: 17-08-1945\..* \(baris 2\)$/,
  );
});
