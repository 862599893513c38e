/**
 * `kwg db`: the project's migrations are SQL files in "migrasi", applied to the connection "utama"
 * in the order of their names, each one whole or not at all.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type Database from "better-sqlite3";
import { checkStatements, openDatabase, statementStarts } from "./database.ts";

const FOLDER = "migrasi";
const CONNECTION = "utama";
const TABLE = "_migrasi";
const NAME = /^[a-z0-9][a-z0-9_-]{0,99}$/;
/** A terminal would obey them in a file's name. */
const CONTROL_CHARACTER = /[\x00-\x1f\x7f-\x9f]/g;
const HELP = `Penggunaan: kwg db {perintah}
  buat {nama}   membuat berkas migrasi baru di ${FOLDER}/
  status        menampilkan migrasi yang sudah dan belum diterapkan
  migrasi       menerapkan migrasi yang belum diterapkan`;

export interface Printer {
  out: (line: string) => void;
  err: (line: string) => void;
}

/** Returns the exit code. `args` are the words after "db". */
export function runDatabaseCommand(project: string, args: string[], print: Printer): number {
  const [command, name] = args;
  if (command === undefined || ["bantuan", "--bantuan", "-h"].some((word) => args.includes(word))) {
    print.out(HELP);
    return 0;
  }
  try {
    if (command === "buat") return create(project, name, print);
    if (command === "status") return status(project, print);
    if (command === "migrasi") return migrate(project, print);
  } catch (error) {
    print.err(`✖ ${error instanceof Error ? error.message : String(error)}`);
    return 1;
  }
  print.err(`Perintah tidak dikenal: db ${command}`);
  print.err(HELP);
  return 2;
}

function create(project: string, name: string | undefined, print: Printer): number {
  if (name === undefined || !NAME.test(name)) {
    print.err("Nama migrasi terdiri dari huruf kecil, angka, «-», dan «_»: kwg db buat {nama}");
    return 2;
  }
  const folder = join(project, FOLDER);
  mkdirSync(folder, { recursive: true });
  const stamp = new Date().toISOString().replace(/\D/g, "").slice(0, 14);
  const file = `${stamp}-${name}.sql`;
  writeFileSync(join(folder, file), `-- ${name}\n`, { flag: "wx" });
  print.out(`dibuat: ${FOLDER}/${file}`);
  return 0;
}

function status(project: string, print: Printer): number {
  const files = migrationFiles(project);
  if (files.length === 0) {
    print.out(`Tidak ada migrasi di ${FOLDER}/.`);
    return 0;
  }
  const applied = withDatabase(project, appliedNames);
  for (const file of files)
    print.out(`${applied.has(file) ? "✓ diterapkan" : "· menunggu  "} ${file}`);
  return 0;
}

function migrate(project: string, print: Printer): number {
  return withDatabase(project, (database) => {
    const applied = appliedNames(database);
    const waiting = migrationFiles(project).filter((file) => !applied.has(file));
    for (const file of waiting) {
      const sql = readFileSync(join(project, FOLDER, file), "utf8");
      try {
        checkStatements(sql);
        if (endsTransaction(sql)) {
          throw new Error(
            "hapus BEGIN, COMMIT, END, dan ROLLBACK; setiap migrasi sudah berjalan dalam satu transaksi",
          );
        }
        database.transaction(() => {
          database.exec(sql);
          database
            .prepare(`INSERT INTO ${TABLE} (nama, waktu) VALUES (?, ?)`)
            .run(file, Date.now());
        })();
      } catch (error) {
        throw new Error(`${file}: ${error instanceof Error ? error.message : String(error)}`);
      }
      print.out(`✓ ${file}`);
    }
    print.out(
      waiting.length === 0 ? "Tidak ada migrasi baru." : `${waiting.length} migrasi diterapkan.`,
    );
    return 0;
  });
}

/** Whether a migration would end the transaction that makes it whole or undone. */
function endsTransaction(sql: string): boolean {
  let isInTrigger = false;
  for (const [first, ...others] of statementStarts(sql)) {
    if (isInTrigger) {
      isInTrigger = first !== "END";
    } else if (first === "CREATE") {
      const isTemporary = /^TEMP(?:ORARY)?$/.test(others[0] ?? "");
      isInTrigger = others[isTemporary ? 1 : 0] === "TRIGGER";
    } else if (first === "BEGIN" || first === "COMMIT" || first === "END") {
      return true;
    } else if (first === "ROLLBACK" && !others.includes("TO")) {
      // Back to a savepoint of its own a migration may go.
      return true;
    }
  }
  return false;
}

function migrationFiles(project: string): string[] {
  const folder = join(project, FOLDER);
  if (!existsSync(folder)) return [];
  const files = readdirSync(folder).filter((name) => name.endsWith(".sql"));
  const hostile = files.find((name) => name.search(CONTROL_CHARACTER) >= 0);
  if (hostile !== undefined) {
    const shown = hostile.replace(CONTROL_CHARACTER, "?");
    throw new Error(`Nama berkas migrasi memuat karakter kontrol: ${shown}`);
  }
  return files.sort();
}

function withDatabase<T>(project: string, work: (database: Database.Database) => T): T {
  const database = openDatabase(project, CONNECTION);
  try {
    database.exec(`CREATE TABLE IF NOT EXISTS ${TABLE} (nama TEXT PRIMARY KEY, waktu INTEGER)`);
    return work(database);
  } finally {
    database.close();
  }
}

function appliedNames(database: Database.Database): Set<unknown> {
  return new Set(database.prepare(`SELECT nama FROM ${TABLE}`).pluck().all());
}
