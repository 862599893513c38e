/** The process that runs queries: what it keeps between them, and what becomes of them when it dies. */
import {
  copyFileSync,
  existsSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { AntreanKueri } from "../../../src/engine/basisdata/antrean.ts";
import { penggerakSqlite } from "../../../src/engine/basisdata/sqlite.ts";
import { jalankanProgram } from "../../../src/engine/eksekusi/program.ts";

const PROSES = fileURLToPath(
  new URL("../../../dist/engine/src/basisdata/proses-node.js", import.meta.url),
);
/** Writes for minutes. */
const TULIS_LAMA =
  "INSERT INTO t WITH RECURSIVE n(x) AS (SELECT 2 UNION ALL SELECT x + 1 FROM n LIMIT 1000000000) SELECT x FROM n";

let proyek: string;
let antrean: AntreanKueri;
const berkas = (nama: string) => join(proyek, nama);
const tanya = (sql: string, koneksi = "utama") => antrean.kueri(proyek, koneksi, "tanya", sql, []);
const jalankan = (sql: string) => antrean.kueri(proyek, "utama", "jalankan", sql, []);
const jumlah = async () => Reflect.get(Object(await tanya("SELECT count(*) AS n FROM t")), 0);

beforeEach(async () => {
  proyek = mkdtempSync(join(tmpdir(), "kawung-kueri-"));
  // Says which process it is and when it has answered, and goes on as the real program.
  const program = berkas("program.cjs");
  writeFileSync(
    program,
    `const { appendFileSync, writeFileSync } = require("node:fs");
writeFileSync(${JSON.stringify(berkas("pid"))}, String(process.pid));
const kirim = process.send;
process.send = (jawaban) => {
  kirim.call(process, jawaban);
  appendFileSync(${JSON.stringify(berkas("dijawab"))}, ".");
};
process.argv[1] = ${JSON.stringify(PROSES)};
require(process.argv[1]);`,
  );
  antrean = new AntreanKueri(program, {});
  await jalankan("CREATE TABLE t (a UNIQUE)");
  await jalankan("INSERT INTO t VALUES (1)");
});
afterEach(() => {
  vi.useRealTimers();
  antrean.akhiri();
  rmSync(proyek, { recursive: true, force: true });
});

const pid = () => Number(readFileSync(berkas("pid"), "utf8"));
const matikan = () => process.kill(pid(), "SIGKILL");

test("proses yang mati saat menulis: tulisan itu gagal, yang menunggu dijalankan sekali", async () => {
  const terputus = jalankan(TULIS_LAMA);
  const berikut = [jalankan("INSERT INTO t VALUES (-1)"), tanya("SELECT 1 AS a")];
  await expect.poll(() => existsSync(berkas("data/utama.sqlite-journal"))).toBe(true);
  matikan();
  await expect(terputus).rejects.toThrow("berakhir sebelum menjawab");
  expect(await Promise.all(berikut)).toEqual([{ perubahan: 1, idTerakhir: 2 }, [{ a: 1 }]]);
  expect(await jumlah()).toEqual({ n: 2 });
});

test("proses yang mati saat membaca: semua mendapat jawabannya", async () => {
  const semua = Array.from({ length: 50 }, (_, i) => tanya(`SELECT ${i} AS a`));
  matikan();
  expect(await Promise.all(semua)).toEqual(Array.from({ length: 50 }, (_, a) => [{ a }]));
});

test("kueri sesudah tulisan yang dihentikan karena terlalu lama tidak ikut hilang", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const berikut = expect(jalankan(TULIS_LAMA))
    .rejects.toThrow("batas waktu")
    .then(() => jalankan("INSERT INTO t VALUES (-2)"));
  const menunggu = jalankan("INSERT INTO t VALUES (-1)");
  vi.advanceTimersByTime(5000);
  expect(await Promise.all([menunggu, berikut])).toMatchObject([
    { perubahan: 1 },
    { perubahan: 1 },
  ]);
  expect(await jumlah()).toEqual({ n: 3 });
});

test("program yang gagal: tulisannya yang berjalan atau menunggu tidak terjadi", async () => {
  const program = berkas("a.indo");
  const tulisan = [TULIS_LAMA, ...Array(20).fill("INSERT INTO t VALUES (-1)")];
  writeFileSync(
    program,
    `tetap data = basisData.buka("utama");
untuk (tetap sql dari ${JSON.stringify(tulisan)}) { data.jalankan(sql); }`,
  );
  const opsi = { root: proyek, basisDataQuery: antrean.kueri, batasTotalMs: 300 };
  await expect(jalankanProgram(program, opsi)).rejects.toThrow(/total 300 ms[^.]*$/);
  await jalankan("INSERT INTO t VALUES (2)");
  expect(await tanya("SELECT a FROM t")).toEqual([{ a: 1 }, { a: 2 }]);
});

test("tulisan yang selesai tepat ketika dihentikan dijawab seperti adanya", async () => {
  const penghenti = new AbortController();
  const tulisan = antrean.kueri(
    proyek,
    "utama",
    "jalankan",
    "INSERT INTO t VALUES (2)",
    [],
    penghenti.signal,
  );
  // Reads no answer meanwhile. Before this one came two more.
  while (readFileSync(berkas("dijawab"), "utf8").length < 3);
  penghenti.abort();
  expect(await tulisan).toEqual({ perubahan: 1, idTerakhir: 2 });
});

test("kueri yang gagal atau diputus tidak mengunci basis datanya", async () => {
  await expect(jalankan("INSERT INTO t VALUES (1)")).rejects.toThrow("sudah dipakai");
  const banyak = TULIS_LAMA.replace("INSERT INTO t ", "");
  await expect(tanya(banyak)).rejects.toThrow("melewati 10000 baris");
  const lain = new AntreanKueri(PROSES, {});
  await lain.kueri(proyek, "utama", "jalankan", "INSERT INTO t VALUES (2)", []);
  lain.akhiri();
  expect(await jumlah()).toEqual({ n: 2 });
});

test("yang diatur atau dibuat satu kueri untuk koneksinya tidak sampai ke yang berikut", async () => {
  await jalankan("PRAGMA query_only = ON");
  await jalankan("CREATE TEMP TABLE s (a)");
  await jalankan("INSERT INTO t VALUES (2)");
  expect(await tanya("SELECT last_insert_rowid() AS a, changes() AS b")).toEqual([{ a: 0, b: 0 }]);
  await expect(tanya("SELECT * FROM s")).rejects.toThrow("tidak ada");
});

test("basis data yang diganti atau diubah orang lain dibaca seperti adanya", async () => {
  copyFileSync(berkas("data/utama.sqlite"), berkas("cadangan"));
  await jalankan("INSERT INTO t VALUES (2)");
  expect(await jumlah()).toEqual({ n: 2 });
  copyFileSync(berkas("cadangan"), berkas("data/utama.sqlite"));
  expect(await jumlah()).toEqual({ n: 1 });
  await jalankan("INSERT INTO t VALUES (3)");
  renameSync(berkas("cadangan"), berkas("data/utama.sqlite"));
  expect(await jumlah()).toEqual({ n: 1 });
  rmSync(berkas("data"), { recursive: true });
  await expect(jumlah()).rejects.toThrow("tidak ada");
});

test("basis data di balik tautan yang diganti orang lain juga", async () => {
  const toko = berkas("data/toko.sqlite");
  copyFileSync(berkas("data/utama.sqlite"), toko);
  symlinkSync("toko.sqlite", berkas("data/tautan.sqlite"));
  const simpan = (a: number) =>
    antrean.kueri(proyek, "tautan", "jalankan", "INSERT INTO t VALUES (?)", [a]);
  await simpan(2);
  copyFileSync(berkas("data/utama.sqlite"), berkas("cadangan"));
  renameSync(berkas("cadangan"), toko);
  await simpan(3);
  expect(await tanya("SELECT a FROM t", "toko")).toEqual([{ a: 1 }, { a: 3 }]);
});

test("kolom yang bertambah selagi satu tulisan menunggu gilirannya langsung terbaca", async () => {
  const lain = penggerakSqlite().buka(berkas("data/utama.sqlite"));
  expect(await tanya("SELECT * FROM t")).toEqual([{ a: 1 }]);
  lain.jalankan("BEGIN IMMEDIATE; ALTER TABLE t ADD COLUMN b DEFAULT 5");
  const menunggu = jalankan("INSERT INTO t (a) VALUES (2)");
  await new Promise((lanjut) => setTimeout(lanjut, 100));
  lain.jalankan("COMMIT");
  await menunggu;
  expect(await tanya("SELECT * FROM t")).toEqual([
    { a: 1, b: 5 },
    { a: 2, b: 5 },
  ]);
  lain.tutup();
});

test("berkas basis data yang disalin sendirian memuat semua yang sudah dijawab", async () => {
  // As older versions have left it.
  const lama = penggerakSqlite().buka(berkas("data/lama.sqlite"));
  lama.jalankan("PRAGMA journal_mode = WAL; CREATE TABLE t (a); INSERT INTO t VALUES (1)");
  lama.tutup();
  for (const nama of ["utama", "lama"]) {
    await antrean.kueri(proyek, nama, "jalankan", "INSERT INTO t VALUES (2)", []);
    copyFileSync(berkas(`data/${nama}.sqlite`), berkas(`data/salinan-${nama}.sqlite`));
    expect(await tanya("SELECT a FROM t", `salinan-${nama}`)).toEqual([{ a: 1 }, { a: 2 }]);
  }
});

test("idTerakhir adalah baris yang ditambah kueri itu sendiri, atau 0", async () => {
  await jalankan("CREATE TABLE p (id INTEGER PRIMARY KEY, hp UNIQUE, nama)");
  const simpan = (sql: string) => jalankan(`INSERT ${sql}`);
  expect([
    await simpan("INTO p VALUES (7, '1', 'Ani')"),
    await simpan("INTO p VALUES (9, '2', 'Budi')"),
    await simpan("INTO p (hp, nama) VALUES ('1', 'Cici') ON CONFLICT DO UPDATE SET nama = 'Cici'"),
    await simpan("OR IGNORE INTO p (hp) VALUES ('1')"),
    await simpan("OR IGNORE INTO p (hp) VALUES ('1') RETURNING id"),
    await simpan("INTO p (hp) VALUES ('3') RETURNING id"),
    await jalankan("UPDATE p SET nama = 'Dedi' WHERE id = 7"),
    // The same number as the last one, in another table.
    await simpan("INTO t (rowid, a) VALUES (10, 0)"),
  ]).toEqual(
    [
      [1, 7],
      [1, 9],
      [1, 0],
      [0, 0],
      [0, 0],
      [1, 10],
      [1, 0],
      [1, 10],
    ].map(([perubahan, idTerakhir]) => ({ perubahan, idTerakhir })),
  );
});

test.each([
  "INSERT INTO t VALUES ($nama)",
  "UPDATE t SET a = :pesan",
  "UPDATE t SET a = @pesan",
  "UPDATE t SET a = ?",
])("%s tanpa nilai gagal", async (sql) => {
  await expect(jalankan(sql)).rejects.toThrow(/tidak mendapat nilai|Banyaknya nilai/);
  expect(await tanya("SELECT a FROM t")).toEqual([{ a: 1 }]);
});

describe("teks yang akan terhitung sebagai angka lain ditolak", () => {
  const PENUH = "INSERT INTO k (n, r, s, t) VALUES (?, ?, ?, ?)";
  const simpan = (sql: string, nilai: readonly (string | number | null)[]) =>
    antrean.kueri(proyek, "utama", "jalankan", sql, nilai);
  beforeEach(async () => {
    await jalankan("CREATE TABLE k (n INTEGER, r REAL, s STRING, t TEXT, u)");
    await jalankan("INSERT INTO k (n, u) VALUES (10, 10)");
  });

  test.each<[string, (string | number)[], string]>([
    [PENUH, ["12.345", 0, "", ""], "sebagai 12.345. Bacalah isiannya dulu"],
    [PENUH, [0, "15.000", "", ""], "sebagai 15."],
    [PENUH, [0, "12.750", "", ""], "sebagai 12.75."],
    [PENUH, [0, "45.675", "", ""], "sebagai 45.675."],
    [PENUH, [0, "3.250 kg", "", ""], "sebagai 3.25"],
    [PENUH, [0, 0, "081200001234", ""], "Mengganti tipe kolom"],
    [PENUH, [0, 0, "5.50", ""], "tipenya TEXT"],
    [PENUH, ["+62812", 0, "", ""], "62812"],
    [PENUH, ["3201234567890123456789", 0, "", ""], "e+21"],
    ["INSERT OR IGNORE INTO main.k (t, s) VALUES ('a', 1), (?, ?)", ["0812", "0812"], '"s"'],
    ["INSERT INTO k (t, n, s) SELECT ?, n, ? FROM k WHERE n = ?", ["0812", "0812", 10], '"s"'],
    ["UPDATE k SET t = ?, s = ? WHERE n = ?", ["0812", "0812", 1], '"s"'],
    ["INSERT INTO k (n) VALUES (1) ON CONFLICT DO UPDATE SET s = ?", ["007"], '"s"'],
  ])("%s %j", async (sql, nilai, pesan) => {
    await expect(simpan(sql, nilai)).rejects.toThrow(pesan);
  });

  test.each([
    "UPDATE k SET n = n + ?",
    "UPDATE k SET n = CASE WHEN n > 5 THEN ? ELSE n END",
    "UPDATE k SET n = coalesce(nullif(trim(?), ''), n)",
    "UPDATE k SET t = 'a', n = CAST(? AS INTEGER)",
    "INSERT INTO k (n) VALUES (1), (0 + ?)",
    "INSERT INTO k (t, n) VALUES (coalesce(NULL, 'a'), nullif(?, ''))",
    "INSERT INTO k (n) VALUES (1) ON CONFLICT DO UPDATE SET t = 'a', n = ifnull(?, n)",
  ])("%s, juga di dalam hitungan, dan lewat fungsi yang meneruskannya", async (sql) => {
    await expect(simpan(sql, ["1.000"])).rejects.toThrow('"1.000" bukan angka yang jelas');
  });

  test.each<[string, string[], number]>([
    ["UPDATE k SET n = n + ?", ["+5"], 15],
    ["UPDATE k SET n = ? + coalesce(?, 0)", ["007", "010"], 17],
    ["INSERT INTO k (t, n) SELECT ?, CASE WHEN ? = '0812' THEN 1 END", ["0812", "0812"], 1],
    ["UPDATE k SET n = (? = '0812'), s = 'Meja ' || ?", ["0812", "01"], 1],
    ["INSERT INTO k (t, n) SELECT 'a', t IS ? FROM k", ["2,5"], 0],
    ["INSERT INTO k (n) SELECT '1/2' LIKE ?", ["1/2"], 1],
    ["INSERT INTO k (n) VALUES (? IN ('0812', '0813'))", ["0812"], 1],
    ["UPDATE k SET n = (5 NOT BETWEEN ? AND ?)", ["Rp5.000", "15.000"], 1],
    ["INSERT INTO k /* (s) */ (t, n) VALUES (?, 1)", ["0812"], 1],
  ])("%s %j: yang hanya dihitung atau dibandingkan diterima", async (sql, nilai, n) => {
    await simpan(sql, nilai);
    expect(await tanya("SELECT n FROM k ORDER BY rowid DESC LIMIT 1")).toEqual([{ n }]);
  });

  test("juga jumlah seperti orang menulisnya, di kolom untuk angka", async () => {
    const semua = ["15,000", "Rp15.000", "Rp. 15.000,-", "1 000", "1.500.000", "-2,5", "15rb"];
    semua.push("15.000 lunas", "15.000/kg", "2,5 kg", "Rp5000 lunas", "15rb/kg", "2,5 juta");
    // Who shows these as prices would find texts there.
    semua.push("5000,-", "5000,00", "5000 rupiah");
    for (const satu of semua) {
      for (const kolom of ["n", "r"]) {
        const sql = `INSERT INTO k (${kolom}) VALUES (?)`;
        await expect(simpan(sql, [satu])).rejects.toThrow(`"${satu}" bukan angka yang jelas`);
      }
    }
  });

  test("dan yang tetap sama disimpan", async () => {
    await jalankan("DELETE FROM k");
    await simpan(PENUH, ["003", "-6.1754", "15", "0812"]);
    await simpan(
      `UPDATE k SET n = replace(?, '.', '') + ?, r = ?, u = ? || u, t = coalesce(?, t)
       WHERE t = ? AND n < ? + 1`,
      ["15.000", "07", "5.50", "1.000", "15.000", "0812", "15.000"],
    );
    await simpan("INSERT INTO k (t) SELECT ? WHERE ? < 0", ["0812", "0812"]);
    await simpan("INSERT INTO k SELECT a.*, ? FROM (SELECT 1, 2, 3, 4) AS a WHERE 0", ["0812"]);
    // A place on the map, and weights, as programs and fields for numbers write them.
    const semua = ["-6.200000", "0.500", ".5", "1500.250", "12.34"];
    for (const r of semua) await simpan("INSERT INTO k (r) VALUES (?)", [r]);
    const kosong = { n: null, r: null, s: null, t: null, u: null };
    expect(await tanya("SELECT * FROM k")).toEqual([
      { n: 15007, r: 5.5, s: 15, t: "15.000", u: null },
      { ...kosong, r: -6.2 },
      { ...kosong, r: 0.5 },
      { ...kosong, r: 0.5 },
      { ...kosong, r: 1500.25 },
      { ...kosong, r: 12.34 },
    ]);
  });

  test("isian yang penuh angka tidak menahan pesanan orang lain", async () => {
    const semua = Array<string>(15).fill(`${"1".repeat(60_000)}x`);
    const baris = semua.map(() => "(?)").join();
    expect(await simpan(`INSERT INTO k (t) VALUES ${baris}`, semua)).toMatchObject({
      perubahan: 15,
    });
  });

  test("begitu juga hari, jam, nomor, dan tulisan di kolom mana pun", async () => {
    await jalankan("CREATE TABLE w (d DATE, j DATETIME, b BOOLEAN, s STRING, n INTEGER)");
    // In a column for numbers these two look like amounts.
    const mirip = ["17.08.2027", "2,5 x 3"];
    const semua = ["2027-01-02", "2027-01-02 06:00", "17/08/2027", "0812-3456", "banyak", ""];
    semua.push("5 kg", "06.30 WIB", "0812 (rumah)", "2 Januari 2027", "10 km", "1.5 l");
    semua.push("198501012010011001", "9171012345678901", "2027/2028");
    for (const satu of [...semua, ...mirip]) {
      const n = mirip.includes(satu) ? null : satu;
      await simpan("INSERT INTO w VALUES (?1, ?1, ?1, ?1, ?2)", [satu, n]);
      expect(await tanya("SELECT * FROM w")).toEqual([{ d: satu, j: satu, b: satu, s: satu, n }]);
      await jalankan("DELETE FROM w");
    }
  });
});
