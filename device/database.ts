/** The SQLite library of the app, for the engine's own way with databases. */
import Database from "better-sqlite3";
import {
  BATAS_SIBUK_MS,
  type BasisDataTerbuka,
  type Penggerak,
} from "../src/engine/basisdata/penggerak.ts";

export const SQLITE: Penggerak = { buka: (file) => wrap(open(file)) };

export function open(file: string): Database.Database {
  return new Database(file, { timeout: BATAS_SIBUK_MS });
}

export function wrap(database: Database.Database): BasisDataTerbuka {
  return {
    siapkan(sql) {
      const statement = database.prepare(sql).safeIntegers();
      return {
        berbaris: statement.reader,
        baris: (values) => statement.iterate(...values) as Iterable<object>,
        ubah: (values) => statement.run(...values),
      };
    },
    jalankan: (sql) => void database.exec(sql),
    get dalamTransaksi() {
      return database.inTransaction;
    },
    tutup: () => void database.close(),
  };
}
