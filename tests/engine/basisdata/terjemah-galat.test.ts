/** What SQLite itself says about the queries that beginners write. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { KoneksiTetap } from "../../../src/engine/basisdata/koneksi.ts";
import { penggerakSqlite } from "../../../src/engine/basisdata/sqlite.ts";
import { terjemahkanGalatSqlite } from "../../../src/engine/basisdata/terjemah-galat.ts";
import { pesanGalat } from "../../../src/engine/kesalahan.ts";

const proyek = mkdtempSync(join(tmpdir(), "kawung-sql-"));
afterAll(() => rmSync(proyek, { recursive: true, force: true }));

const koneksi = new KoneksiTetap(penggerakSqlite());
const jalankan = (sql: string, param: unknown[] = []) =>
  koneksi.jalankan(proyek, "utama", "jalankan", { sql, param });
jalankan("CREATE TABLE tamu (nama TEXT NOT NULL UNIQUE, umur INTEGER CHECK (umur > 0))");
jalankan("INSERT INTO tamu VALUES ('Sari', 20)");
jalankan("CREATE VIEW dewasa AS SELECT umur FROM tamu");
jalankan("CREATE TABLE rumah (a)");

test.each<[sql: string, arti: string, param?: unknown[]]>([
  ["SELECT * FROM tamuu", 'Tabel "tamuu" tidak ada'],
  ["SELECT alamat FROM tamu", 'Kolom "alamat" tidak ada'],
  [
    "INSERT INTO tamu (alamat) VALUES (1)",
    'kolom "alamat". Kolom baru ditambahkan dengan migrasi dan "kwg db migrasi"',
  ],
  ["ALTER TABLE tamu ADD COLUMN umur", 'Kolom "umur" sudah ada'],
  ["INSERT INTO tamu VALUES (1)", 'Tabel "tamu" punya 2 kolom, tetapi mendapat 1 nilai'],
  ["INSERT INTO tamu VALUES ('Sari', 3)", 'Nilai untuk "tamu.nama" sudah dipakai'],
  ["INSERT INTO tamu VALUES (NULL, 3)", '"tamu.nama" harus diisi'],
  ["INSERT INTO tamu VALUES ('Budi', -1)", "tidak memenuhi syarat"],
  ["INSERT INTO tamu VALUES (?, ?)", "Banyaknya nilai tidak sama", ["Budi"]],
  ["INSERT INTO tamu VALUES (?1, ?3)", "Banyaknya nilai tidak sama", ["Budi", 1]],
  ["INSERT INTO tamu VALUES ('?', ?)", "Banyaknya nilai tidak sama", [1, 2]],
  ["CREATE TABLE tamu (a)", 'Tabel "tamu" sudah ada'],
  ["SELEC * FROM tamu", 'salah tulis di dekat "SELEC"'],
  ["SELECT * FROM", "belum selesai"],
  ["SELECT panjang(nama) FROM tamu", 'tidak punya fungsi "panjang"'],
  ["ALTER TABLE tamu ADD COLUMN kota TEXT NOT NULL", "membutuhkan nilai untuk baris yang sudah"],
  ["ALTER TABLE tamu ADD COLUMN kota UNIQUE", "tidak dapat langsung UNIQUE"],
  ["ALTER TABLE tamu ADD COLUMN kapan DEFAULT CURRENT_TIME", "harus berupa nilai yang tetap"],
  ["ALTER TABLE tamu DROP COLUMN umur", 'membuat view "dewasa" tidak dapat dipakai'],
  ["ALTER TABLE tamu RENAME TO rumah", 'Nama "rumah" sudah dipakai'],
  ["DROP INDEX indeks", 'Tidak ada index yang bernama "indeks"'],
])("%s", (sql, arti, param) => {
  let pesan = "";
  try {
    jalankan(sql, param);
  } catch (galat) {
    pesan = pesanGalat(galat);
  }
  expect(terjemahkanGalatSqlite(pesan), pesan).toContain(arti);
});
