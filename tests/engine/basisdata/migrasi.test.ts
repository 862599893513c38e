/** Migrations of a database that already holds what its users have written. */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterEach, beforeEach, expect, test } from "vitest";
import { bukaBasisData } from "../../../src/engine/basisdata/kueri.ts";
import { perintahDb } from "../../../src/engine/basisdata/migrasi.ts";
import { penggerakSqlite } from "../../../src/engine/basisdata/sqlite.ts";

const KWG = fileURLToPath(new URL("../../../dist/engine/bin/kwg.js", import.meta.url));
const SEKOLAH = `CREATE TABLE siswa (id INTEGER PRIMARY KEY, nama TEXT);
CREATE TABLE nilai (siswa REFERENCES siswa(id) ON DELETE CASCADE, angka INTEGER);
INSERT INTO siswa VALUES (1, 'Ani'), (2, 'Budi');
INSERT INTO nilai VALUES (1, 90), (2, 80);`;

let cwd: string;
beforeEach(() => {
  cwd = mkdtempSync(join(tmpdir(), "kawung-migrasi-"));
  mkdirSync(join(cwd, "migrasi"));
  writeFileSync(join(cwd, "rute.kwg"), "");
});
afterEach(() => rmSync(cwd, { recursive: true, force: true }));

const tulis = (nama: string, sql: string) => writeFileSync(join(cwd, "migrasi", nama), sql);

/** All that is printed, in one text. */
function db(tindakan: string): string {
  const cetakan: string[] = [];
  const cetak = (baris: readonly string[]) => void cetakan.push(...baris);
  const pencetak = { blok: cetak, teks: cetak, pesan: () => {} };
  perintahDb([tindakan], { cwd, keluar: pencetak, galat: pencetak, penggerak: penggerakSqlite });
  return cetakan.join("\n");
}

function angka(sql: string): unknown {
  const basisData = bukaBasisData(penggerakSqlite(), cwd, "utama");
  const [[satu]] = basisData.siapkan(sql).semua([]);
  basisData.tutup();
  return Number(satu);
}

test("tabel yang dibuat ulang tidak membawa pergi baris yang menunjuk kepadanya", () => {
  tulis("1-awal.sql", SEKOLAH);
  tulis(
    "2-ulang.sql",
    `CREATE TABLE baru (id INTEGER PRIMARY KEY, nama TEXT NOT NULL);
INSERT INTO baru SELECT * FROM siswa;
DROP TABLE siswa;
ALTER TABLE baru RENAME TO siswa;`,
  );
  expect(db("migrasi")).toContain("2 migrasi diterapkan.");
  expect(angka("SELECT count(*) FROM nilai JOIN siswa ON siswa.id = nilai.siswa")).toBe(2);
});

test("migrasi yang memutus rujukan ditolak utuh; yang sudah putus sebelumnya boleh diperbaiki", () => {
  tulis("1-awal.sql", SEKOLAH);
  tulis("2-hapus.sql", "DELETE FROM siswa WHERE id = 2;");
  expect(db("migrasi")).toMatch(
    /✖ 2-hapus\.sql: Ada baris di tabel "nilai" yang menunjuk ke baris "siswa" yang tidak ada/,
  );
  expect(angka("SELECT count(*) FROM siswa")).toBe(2);
  const basisData = bukaBasisData(penggerakSqlite(), cwd, "utama");
  basisData.jalankan(`PRAGMA foreign_keys = OFF; INSERT INTO nilai VALUES (7, 1), (8, 1);
    CREATE TABLE kelas (nama); CREATE TABLE wali (kelas REFERENCES kelas(nama));`);
  basisData.tutup();
  tulis("2-hapus.sql", "DELETE FROM nilai WHERE siswa = 7;");
  expect(db("migrasi")).toContain("✓ 2-hapus.sql");
});

test("urut menurut nomornya, dan yang diubah sesudah diterapkan disebut", () => {
  for (const nama of ["10-c.sql", "2-b.sql", "1-a.sql", "z.sql"]) tulis(nama, "");
  expect(db("migrasi").match(/✓ \S+/g)).toEqual([
    "✓ 1-a.sql",
    "✓ 2-b.sql",
    "✓ 10-c.sql",
    "✓ z.sql",
  ]);
  expect(db("status")).not.toContain("Diubah");
  tulis("2-b.sql", "CREATE TABLE b (a);");
  expect(db("status")).toContain("Diubah sesudah diterapkan: 2-b.sql.");
});

test("beberapa sekaligus: setiap migrasi berjalan sekali, dan tidak ada yang gagal", async () => {
  tulis(
    "1-lama.sql",
    "CREATE TABLE t AS WITH RECURSIVE n(x) AS (SELECT 1 UNION ALL SELECT x + 1 FROM n LIMIT 300000) SELECT x FROM n;",
  );
  tulis("2-b.sql", "CREATE TABLE b (a);");
  const semua = Array.from({ length: 3 }, async () => {
    const proses = spawn(process.execPath, [KWG, "db", "migrasi"], { cwd });
    let keluaran = "";
    for (const aliran of [proses.stdout, proses.stderr]) {
      aliran.on("data", (potongan) => (keluaran += potongan));
    }
    const [kode] = await once(proses, "close");
    expect([kode, keluaran]).toEqual([0, expect.any(String)]);
    return keluaran.match(/✓ \S+/g) ?? [];
  });
  expect((await Promise.all(semua)).flat().sort()).toEqual(["✓ 1-lama.sql", "✓ 2-b.sql"]);
});
