/** Migrations of a database that already holds what its users have written. */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { bukaBasisData } from "../../../src/engine/basisdata/kueri.ts";
import { perintahDb } from "../../../src/engine/basisdata/migrasi.ts";
import { penggerakSqlite } from "../../../src/engine/basisdata/sqlite.ts";

const KWG = fileURLToPath(new URL("../../../dist/engine/bin/kwg.js", import.meta.url));
const SEKOLAH = `CREATE TABLE siswa (id INTEGER PRIMARY KEY, nama TEXT);
CREATE TABLE nilai (siswa REFERENCES siswa(id) ON DELETE CASCADE, angka INTEGER);
INSERT INTO siswa VALUES (1, 'Ani'), (2, 'Budi');
INSERT INTO nilai VALUES (1, 90), (2, 80);`;
/** Whatever else can name a table. */
const PEMAKAI_SISWA = `CREATE VIEW daftar AS SELECT nama FROM siswa;
CREATE TABLE catatan (nama);
CREATE TRIGGER daftarkan AFTER INSERT ON catatan BEGIN
  INSERT INTO siswa (nama) VALUES (new.nama);
END;`;

let cwd: string;
beforeEach(() => {
  cwd = mkdtempSync(join(tmpdir(), "kawung-migrasi-"));
  mkdirSync(join(cwd, "migrasi"));
  writeFileSync(join(cwd, "rute.kwg"), "");
});
afterEach(() => rmSync(cwd, { recursive: true, force: true }));

const tulis = (nama: string, sql: string) => writeFileSync(join(cwd, "migrasi", nama), sql);

/** All that is printed, in one text. */
function db(...argumen: string[]): string {
  const cetakan: string[] = [];
  const cetak = (baris: readonly string[]) => void cetakan.push(...baris);
  const pencetak = { blok: cetak, teks: cetak, pesan: () => {} };
  perintahDb(argumen, { cwd, keluar: pencetak, galat: pencetak, penggerak: penggerakSqlite });
  return cetakan.join("\n");
}

function ubah(sql: string): void {
  const basisData = bukaBasisData(penggerakSqlite(), cwd, "utama");
  basisData.jalankan(`PRAGMA foreign_keys = ON; ${sql}`);
  basisData.tutup();
}

function angka(sql: string): unknown {
  const basisData = bukaBasisData(penggerakSqlite(), cwd, "utama");
  const [[satu]] = basisData.siapkan(sql).semua([]);
  basisData.tutup();
  return Number(satu);
}

test.each([
  [
    "yang baru mendapat nama yang lama",
    `CREATE TABLE baru (id INTEGER PRIMARY KEY, nama TEXT NOT NULL);
INSERT INTO baru SELECT * FROM siswa;
DROP TABLE siswa;
ALTER TABLE baru RENAME TO siswa;`,
  ],
  [
    "yang lama disingkirkan dulu",
    `ALTER TABLE siswa RENAME TO siswa_lama;
CREATE TABLE siswa (id INTEGER PRIMARY KEY, nama TEXT NOT NULL);
INSERT INTO siswa SELECT * FROM siswa_lama;
DROP TABLE siswa_lama;`,
  ],
  [
    "keduanya berganti nama",
    `CREATE TABLE baru (id INTEGER PRIMARY KEY, nama TEXT NOT NULL);
INSERT INTO baru SELECT * FROM siswa;
ALTER TABLE siswa RENAME TO siswa_lama;
ALTER TABLE baru RENAME TO siswa;
DROP TABLE siswa_lama;`,
  ],
  [
    "namanya berspasi",
    `CREATE TABLE "siswa baru" (id INTEGER PRIMARY KEY, nama TEXT NOT NULL);
INSERT INTO [siswa baru] SELECT * FROM siswa;
DROP TABLE siswa;
ALTER TABLE \`siswa baru\` RENAME TO siswa;`,
  ],
])("tabel yang dibuat ulang tetap dipakai oleh semua yang menyebutnya: %s", (_cara, ulang) => {
  tulis("1-awal.sql", `${SEKOLAH} ${PEMAKAI_SISWA}`);
  tulis("2-ulang.sql", ulang);
  expect(db("migrasi")).toContain("2 migrasi diterapkan.");
  expect(angka("SELECT count(*) FROM nilai JOIN siswa ON siswa.id = nilai.siswa")).toBe(2);
  ubah("INSERT INTO catatan VALUES ('Citra'); INSERT INTO nilai VALUES (3, 70);");
  expect(angka("SELECT count(*) FROM daftar")).toBe(3);
});

test.each([
  `CREATE TABLE baru (a TEXT); DROP TABLE lain; ALTER TABLE baru RENAME TO "lain";
    ALTER TABLE siswa RENAME TO murid;`,
  "DROP TABLE lain; ALTER TABLE siswa RENAME TO lain;",
  "-- Tanpa CREATE TABLE siswa dan DROP TABLE murid\nALTER TABLE siswa RENAME TO murid;",
])("nama baru sebuah tabel juga sampai kepada yang menyebutnya: %s", (sql) => {
  tulis("1-awal.sql", `${SEKOLAH} ${PEMAKAI_SISWA} CREATE TABLE lain (a);`);
  tulis("2-nama.sql", sql);
  expect(db("migrasi")).toContain("2 migrasi diterapkan.");
  ubah("INSERT INTO catatan VALUES ('Citra'); INSERT INTO nilai VALUES (3, 70);");
  expect(angka("SELECT count(*) FROM daftar")).toBe(3);
});

test("migrasi yang memutus rujukan ditolak utuh; yang sudah putus sebelumnya boleh diperbaiki", () => {
  tulis("1-awal.sql", SEKOLAH);
  tulis("2-hapus.sql", "DELETE FROM siswa WHERE id = 2;");
  expect(db("migrasi")).toMatch(
    /✖ 2-hapus\.sql: Ada baris di tabel "nilai" yang menunjuk ke baris "siswa" yang tidak ada/,
  );
  expect(angka("SELECT count(*) FROM siswa")).toBe(2);
  ubah(`PRAGMA foreign_keys = OFF; INSERT INTO nilai VALUES (7, 1), (8, 1);
    CREATE TABLE kelas (nama); CREATE TABLE wali (kelas REFERENCES kelas(nama));`);
  // The rows get other numbers on the way.
  tulis(
    "2-hapus.sql",
    `DELETE FROM nilai WHERE siswa = 7; CREATE TABLE baru (siswa REFERENCES siswa(id), angka);
    INSERT INTO baru SELECT * FROM nilai; DROP TABLE nilai; ALTER TABLE baru RENAME TO nilai;`,
  );
  expect(db("migrasi")).toContain("✓ 2-hapus.sql");
});

test("tabel yang disalin ke tipe baru tidak kehilangan ribuannya", () => {
  tulis(
    "1-awal.sql",
    "CREATE TABLE nota (harga TEXT); INSERT INTO nota VALUES ('15.000'), ('Rp5');",
  );
  const salin = (harga: string) =>
    `-- Harga menjadi angka.
    CREATE TABLE "nota baru" (harga INTEGER);
    -- Semua baris.
    INSERT INTO 'nota baru' SELECT ${harga} FROM nota WHERE 1 ON CONFLICT DO NOTHING;
    DROP TABLE nota; ALTER TABLE "nota baru" RENAME TO nota;`;
  for (const [sql, pesan] of [
    [salin("*"), /2\.5\. Kolom "harga" akan menghitungnya sebagai 15\..*replace/],
    [salin("CAST(trim(harga) AS INTEGER)"), /sebagai 15\./],
    [salin("replace(harga, '.', '')"), /"Rp5".*sebagai 0\./],
    [
      "ALTER TABLE nota ADD n INTEGER; /* Isi. */ UPDATE nota SET harga = harga, n = harga WHERE 1;",
      /"n".*sebagai 15\./,
    ],
    ["CREATE TABLE b (kode INTEGER); INSERT INTO b SELECT '001';", /"001" sebagai 1\./],
  ] as const) {
    tulis("2-tipe.sql", sql);
    expect(db("migrasi")).toMatch(pesan);
    expect(angka("SELECT count(*) FROM nota WHERE harga = '15.000'")).toBe(1);
  }
  tulis("2-tipe.sql", salin("replace(replace(harga, 'Rp', ''), '.', '')"));
  expect(db("migrasi")).toContain("✓ 2-tipe.sql");
  expect(angka("SELECT sum(harga) FROM nota")).toBe(15_005);
});

test("kolom yang ditambahkan kemudian tidak tertukar saat tabelnya disalin", () => {
  tulis(
    "1-awal.sql",
    `CREATE TABLE murid (nama, telepon); ALTER TABLE murid ADD COLUMN kelas;
    INSERT INTO murid VALUES ('Siti', '0812', '1A');`,
  );
  const salin = (kolom: string) =>
    `CREATE TABLE baru (nama TEXT, kelas TEXT, telepon TEXT);
    INSERT INTO baru SELECT ${kolom} FROM murid; DROP TABLE murid; ALTER TABLE baru RENAME TO murid;`;
  tulis("2-tipe.sql", salin("*"));
  const saran = /"telepon" akan masuk ke kolom "kelas".* dengan "SELECT (.+)"/.exec(db("migrasi"));
  tulis("2-tipe.sql", salin(saran?.[1] ?? ""));
  expect(db("migrasi")).toContain("✓ 2-tipe.sql");
  expect(angka("SELECT count(*) FROM murid WHERE telepon = '0812' AND kelas = '1A'")).toBe(1);
});

test("urut menurut nomornya, dan yang diubah sesudah diterapkan disebut", () => {
  for (const nama of ["10-c.sql", "2-b.SQL", "1-a.sql", "z.sql"]) tulis(nama, "SELECT 1;");
  expect(db("migrasi").match(/✓ \S+/g)).toEqual([
    "✓ z.sql",
    "✓ 1-a.sql",
    "✓ 2-b.SQL",
    "✓ 10-c.sql",
  ]);
  expect(db("status")).not.toContain("Diubah");
  tulis("2-b.SQL", "CREATE TABLE b (a);");
  for (const perintah of ["status", "migrasi"]) {
    expect(db(perintah)).toContain("Diubah sesudah diterapkan: 2-b.SQL.");
  }
});

test("migrasi baru dinamai menurut jam di sini", () => {
  vi.useFakeTimers({ now: Date.UTC(2027, 0, 31, 20) });
  vi.stubEnv("TZ", "Asia/Jakarta");
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllEnvs();
  });
  expect(db("buat", "kota")).toContain("migrasi/20270201030000-kota.sql");
});

test("migrasi baru selalu yang terakhir, dan menunggu sampai ditulis", () => {
  tulis("99999999999999-nanti.sql", "SELECT 1;");
  for (const nama of ["c", "b", "a"]) db("buat", nama);
  const baru = ["100000000000000-c", "100000000000001-b", "100000000000002-a"];
  const menunggu = baru.map((nama) => `· ${nama}.sql masih kosong, jadi tetap menunggu.`);
  expect(db("migrasi").split("\n")).toEqual([
    "✓ 99999999999999-nanti.sql",
    ...menunggu,
    "1 migrasi diterapkan.",
  ]);
  tulis(`${baru[1]}.sql`, "CREATE TABLE b (a);");
  expect(db("migrasi")).toContain(`✓ ${baru[1]}.sql`);
});

test("yang bukan teks dan yang hanya bernama seperti migrasi disebut", () => {
  writeFileSync(
    join(cwd, "migrasi/1.sql"),
    "CREATE TABLE t AS SELECT 'Ren\xe9' AS nama;",
    "latin1",
  );
  expect(db("migrasi")).toBe("✖ 1.sql: bukan UTF-8 yang valid");
  mkdirSync(join(cwd, "migrasi/2.sql"));
  expect(db("migrasi")).toBe("✖ migrasi/2.sql bukan berkas biasa. Pindahkan dari folder itu.");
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
