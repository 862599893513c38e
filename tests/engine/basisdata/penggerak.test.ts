// @test longest
/** Every library through which databases are reached does the same. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { jalankanDiam, programNpm } from "../../../scripts/langkah.mjs";
import { penggerakBetterSqlite } from "../../../src/engine/basisdata/better-sqlite.ts";
import { penggerakNode } from "../../../src/engine/basisdata/node-sqlite.ts";

const folder = mkdtempSync(join(tmpdir(), "kawung-penggerak-"));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/** Compiles the package where that has not been done yet; null on a machine that cannot. */
async function siapkanBetterSqlite() {
  const ada = penggerakBetterSqlite();
  if (ada) return ada;
  const perintah = [...programNpm(), "rebuild", "better-sqlite3", "--ignore-scripts=false"];
  // Without optimizing, and without a warning that costs more than the rest, it takes a quarter of the time.
  const env = {
    CFLAGS: "-O0 -Wno-misleading-indentation",
    CXXFLAGS: "-O0",
    NODE_EXTRA_CA_CERTS: process.env.TEST_CERTIFICATES ?? "",
  };
  await jalankanDiam(perintah, { env }).catch(() => {});
  return penggerakBetterSqlite();
}

test.each([
  ["node", async () => penggerakNode()],
  ["better-sqlite3", siapkanBetterSqlite],
])("%s", { timeout: 900_000 }, async (nama, siapkan) => {
  const penggerak = await siapkan();
  // Node.js brings its own, or the package that offers the same is installed ready-made.
  if (nama !== "node" && penggerak === null) return;
  if (!penggerak) throw new Error("Tidak ada SQLite.");
  const basisData = penggerak.buka(join(folder, `${nama}.sqlite`));
  basisData.jalankan("CREATE TABLE t (a INTEGER PRIMARY KEY, b, c, d)");
  const tambah = basisData.siapkan("INSERT INTO t (b, c, d) VALUES (?, ?, ?)");
  expect(tambah.berbaris).toBe(false);
  expect(tambah.ubah(["é", 9007199254740993n, null])).toMatchObject({ lastInsertRowid: 1n });
  expect(() => tambah.ubah(["satu"])).toThrow("Too few parameter values were provided");
  expect(() => tambah.ubah([1n, 2n, 3n, 4n])).toThrow();

  const semua = basisData.siapkan("SELECT * FROM t WHERE a >= ?");
  expect([semua.berbaris, semua.kolom()]).toEqual([true, ["a", "b", "c", "d"]]);
  const baris = [1n, "é", 9007199254740993n, null];
  expect([...semua.baris([0n])]).toEqual([baris]);
  expect(semua.semua([0n])).toEqual([baris]);
  for (const baca of [semua.baris, semua.semua]) expect(() => [...baca([])]).toThrow("Too few");

  basisData.jalankan("BEGIN");
  expect(basisData.dalamTransaksi).toBe(true);
  basisData.jalankan("ROLLBACK");
  const salinan = basisData.salinDiMemori();
  salinan.jalankan("DELETE FROM t");
  expect([...salinan.siapkan("SELECT * FROM t").baris([])]).toEqual([]);
  expect([...semua.baris([0n])]).toEqual([baris]);
  basisData.jalankan("PRAGMA query_only = ON");
  const hapus = basisData.siapkan("DELETE FROM t RETURNING a");
  expect(() => [...hapus.baris([])]).toThrow("attempt to write a readonly database");
  salinan.tutup();
  basisData.tutup();
});
