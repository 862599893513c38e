/**
 * Queries of a trial run: a page that is rendered while its program is still being typed. The run sees
 * its own writes, and nobody else ever does: from its first write on it works on a copy in memory. So
 * it also holds no lock for which a real program would have to wait.
 */
import { existsSync } from "node:fs";
import { berkasBasisData, jalankanPernyataan, type Kueri } from "../src/engine/basisdata/kueri.ts";
import type { BasisDataTerbuka } from "../src/engine/basisdata/penggerak.ts";
import type { JawabanKueri } from "../src/engine/basisdata/pesan.ts";
import { periksaPernyataan } from "../src/engine/basisdata/sql.ts";
import { penggerakSqlite } from "../src/engine/basisdata/sqlite.ts";

/** By the database's file. */
type Copies = Map<string, BasisDataTerbuka>;

const MAX_COPY_BYTES = 64 * 1024 * 1024;
/** Longer than a page may take to render, so that a run's copies outlive it. */
const KEPT_MS = 20_000;
/** SQLite's own word, which every library passes on. */
const READ_ONLY = "attempt to write a readonly database";

let current: { trial: number; copies: Copies } | null = null;
let end: ReturnType<typeof setTimeout> | undefined;

/** Only the latest trial has copies: there is one preview. */
export function runTrialQuery(
  trial: number,
  project: string,
  connection: string,
  action: string,
  query: Kueri,
): JawabanKueri {
  periksaPernyataan(query.sql);
  const file = berkasBasisData(project, connection);
  const copies = copiesOf(trial);
  let copy = copies.get(file);
  if (copy === undefined && existsSync(file)) {
    const database = penggerakSqlite().buka(file);
    try {
      database.jalankan("PRAGMA query_only = ON");
      return { hasil: jalankanPernyataan(database, action, query) };
    } catch (error) {
      if (!isRefusedWrite(error)) throw error;
      database.jalankan("PRAGMA query_only = OFF");
      copy = copyInMemory(database);
    } finally {
      database.tutup();
    }
  }
  copy ??= penggerakSqlite().buka(":memory:");
  copies.set(file, copy);
  const before = countChanges(copy);
  const hasil = jalankanPernyataan(copy, action, query);
  return countChanges(copy) === before ? { hasil } : { hasil, ditahan: true };
}

function isRefusedWrite(error: unknown): boolean {
  return error instanceof Error && error.message === READ_ONLY;
}

/** Of rows and of the schema. Many a page makes sure that its table exists, which changes nothing. */
function countChanges(copy: BasisDataTerbuka): number {
  return numberOf(copy, "SELECT total_changes()") + numberOf(copy, "PRAGMA schema_version");
}

/** The first column of the first row. */
function numberOf(database: BasisDataTerbuka, sql: string): number {
  for (const [value] of database.siapkan(sql).baris([])) return Number(value);
  return 0;
}

function copiesOf(trial: number): Copies {
  if (current?.trial !== trial) {
    forget();
    current = { trial, copies: new Map() };
  }
  clearTimeout(end);
  end = setTimeout(forget, KEPT_MS);
  return current.copies;
}

function forget(): void {
  for (const copy of current?.copies.values() ?? []) copy.tutup();
  current = null;
}

function copyInMemory(database: BasisDataTerbuka): BasisDataTerbuka {
  const size = numberOf(database, "PRAGMA page_count") * numberOf(database, "PRAGMA page_size");
  if (size > MAX_COPY_BYTES) {
    throw new Error(
      "Basis data terlalu besar untuk dicoba selama mengetik. Muat ulang Pratinjau untuk menjalankan halaman ini.",
    );
  }
  return database.salinDiMemori();
}
