/**
 * Queries of a trial run: a page that is rendered while its program is still being typed. The run sees
 * its own writes, and nobody else ever does: from its first write on it works on a copy in memory. So
 * it also holds no lock for which a real program would have to wait.
 */
import { existsSync } from "node:fs";
import Database from "better-sqlite3";
import { berkasBasisData, jalankanPernyataan, type Kueri } from "../src/engine/basisdata/kueri.ts";
import type { JawabanKueri } from "../src/engine/basisdata/pesan.ts";
import { periksaPernyataan } from "../src/engine/basisdata/sql.ts";
import { open, wrap } from "./database.ts";

/** By the database's file. */
type Copies = Map<string, Database.Database>;

const MAX_COPY_BYTES = 64 * 1024 * 1024;
/** Longer than a page may take to render, so that a run's copies outlive it. */
const KEPT_MS = 20_000;
/** In a database's header: 1 for both means that it needs no second file beside it. */
const FORMAT_BYTES = [18, 19];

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
    const database = open(file);
    try {
      if (database.prepare(query.sql).readonly) {
        return { hasil: jalankanPernyataan(wrap(database), action, query) };
      }
      copy = copyInMemory(database);
    } finally {
      database.close();
    }
  }
  copy ??= new Database(":memory:");
  copies.set(file, copy);
  const before = countChanges(copy);
  const hasil = jalankanPernyataan(wrap(copy), action, query);
  return countChanges(copy) === before ? { hasil } : { hasil, ditahan: true };
}

/** Of rows and of the schema. Many a page makes sure that its table exists, which changes nothing. */
function countChanges(copy: Database.Database): number {
  const rows = copy.prepare("SELECT total_changes()").pluck().get();
  return Number(rows) + Number(copy.pragma("schema_version", { simple: true }));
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
  for (const copy of current?.copies.values() ?? []) copy.close();
  current = null;
}

function copyInMemory(database: Database.Database): Database.Database {
  const pages = Number(database.pragma("page_count", { simple: true }));
  const size = pages * Number(database.pragma("page_size", { simple: true }));
  if (size > MAX_COPY_BYTES) {
    throw new Error(
      "Basis data terlalu besar untuk dicoba selama mengetik. Muat ulang Pratinjau untuk menjalankan halaman ini.",
    );
  }
  const bytes = database.serialize();
  for (const place of FORMAT_BYTES) bytes[place] = 1;
  return new Database(bytes);
}
