/**
 * The SQLite databases of a project: the connection "utama" is the file "data/utama.sqlite". Each
 * statement opens and closes its database, so that none stays locked after a program has ended.
 */
import { lstatSync, mkdirSync, realpathSync } from "node:fs";
import { dirname, join } from "node:path";
import Database from "better-sqlite3";

export type Query = { sql: string; param: unknown[] };
type Cell = null | number | bigint | string | Buffer;

const CONNECTION = /^[A-Za-z][A-Za-z0-9_-]{0,63}$/;
const FOLDER = "data";
/** How long a statement waits while another program writes. */
const BUSY_MS = 2000;
const MAX_ROWS = 10_000;
/** Statements that would open or write files which the connection does not name. */
const OTHER_FILES = new Set(["ATTACH", "DETACH", "VACUUM"]);
/** One step through SQL; what is not closed goes on to the end, so that no text takes long. */
const SQL_TOKEN =
  /\s+|--[^\n]*|\/\*[\s\S]*?(?:\*\/|$)|'[^']*(?:'|$)|"[^"]*(?:"|$)|`[^`]*(?:`|$)|\[[^\]]*(?:\]|$)|\w+|[\s\S]/g;

/** Makes the file when it is missing. */
export function openDatabase(project: string, connection: string): Database.Database {
  const file = databaseFile(project, connection);
  mkdirSync(dirname(file), { recursive: true });
  return new Database(file, { timeout: BUSY_MS });
}

/** Where the connection's file is, or would be. */
export function databaseFile(project: string, connection: string): string {
  if (!CONNECTION.test(connection)) throw new Error("Nama koneksi basis data tidak sah");
  const root = realpathSync(project);
  const folder = join(root, FOLDER);
  const file = join(folder, `${connection}.sqlite`);
  for (const place of [folder, file]) {
    if (leadsOut(place, root)) throw new Error(`Basis data berada di luar folder proyek: ${file}`);
  }
  return file;
}

function leadsOut(place: string, root: string): boolean {
  try {
    return !realpathSync(place).startsWith(`${root}/`);
  } catch {
    // SQLite would make the file that a link without a target names.
    return lstatSync(place, { throwIfNoEntry: false }) !== undefined;
  }
}

/** Throws when one of the statements is not for its own connection alone. */
export function checkStatements(sql: string): void {
  if (statementStarts(sql).some(([word = ""]) => OTHER_FILES.has(word))) {
    throw new Error(
      "ATTACH, DETACH, dan VACUUM tidak didukung: kueri hanya untuk koneksinya sendiri",
    );
  }
}

/** The first words of each statement, in capitals. */
export function statementStarts(sql: string): string[][] {
  let start: string[] = [];
  const starts = [start];
  for (const [token] of sql.matchAll(SQL_TOKEN)) {
    if (/^(?:\s|--|\/\*)/.test(token)) continue;
    if (token === ";") starts.push((start = []));
    else if (start.length < 3) start.push(token.toUpperCase());
  }
  return starts;
}

export function runQuery(
  project: string,
  connection: string,
  action: string,
  query: Query,
): object {
  checkStatements(query.sql);
  const database = openDatabase(project, connection);
  try {
    return runStatement(database, action, query);
  } finally {
    database.close();
  }
}

/** "tanya" gives rows, "jalankan" the number of changed rows and the last row's id. */
export function runStatement(
  database: Database.Database,
  action: string,
  { sql, param }: Query,
): object {
  const statement = database.prepare(sql).safeIntegers();
  const values = param.map(toSqlite);
  if (action === "tanya") {
    if (!statement.reader) throw new Error("tanya() hanya untuk kueri yang menghasilkan baris");
    const rows: object[] = [];
    for (const row of statement.iterate(...values)) {
      if (rows.length === MAX_ROWS) throw new Error(`Hasil kueri melewati ${MAX_ROWS} baris`);
      rows.push(fromSqlite(row));
    }
    return rows;
  }
  const changes = statement.reader
    ? { changes: statement.all(...values).length, lastInsertRowid: 0n }
    : statement.run(...values);
  if (database.inTransaction) {
    database.exec("ROLLBACK");
    throw new Error("Transaksi tidak dapat dibuka di satu panggilan dan ditutup di panggilan lain");
  }
  return { perubahan: changes.changes, idTerakhir: toNumber(BigInt(changes.lastInsertRowid)) };
}

/** Whole numbers go in as such; as floating point a text column would store "1.0". */
function toSqlite(value: unknown): Cell {
  if (value === null || typeof value === "string") return value;
  if (typeof value === "number") return Number.isSafeInteger(value) ? BigInt(value) : value;
  if (typeof value === "object" && "bigint" in value && typeof value.bigint === "string") {
    return BigInt(value.bigint);
  }
  throw new Error("Parameter SQLite harus berupa larik nilai skalar");
}

function fromSqlite(row: unknown): object {
  return Object.fromEntries(
    Object.entries(Object(row)).map(([name, value]) => {
      if (typeof value === "bigint") return [name, toNumber(value)];
      return [name, value instanceof Uint8Array ? Buffer.from(value).toString("base64") : value];
    }),
  );
}

/** Whole numbers that a program could not hold exactly stay texts. */
function toNumber(value: bigint): number | string {
  const number = Number(value);
  return Number.isSafeInteger(number) ? number : String(value);
}
