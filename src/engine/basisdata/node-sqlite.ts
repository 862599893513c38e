/** The SQLite that Node.js has by itself. */
import type { BasisDataTerbuka, Penggerak, Perubahan } from "./penggerak.ts";
import { BATAS_SIBUK_MS } from "./penggerak.ts";
import { awalPernyataan } from "./sql.ts";

/** What of "node:sqlite" is used; older versions of Node.js don't have it. */
interface DatabaseSync {
  prepare(sql: string): StatementSync;
  exec(sql: string): void;
  readonly isTransaction: boolean;
  close(): void;
}
interface StatementSync {
  columns(): readonly unknown[];
  iterate(...nilai: unknown[]): Iterable<object>;
  run(...nilai: unknown[]): Perubahan;
  setReadBigInts(aktif: boolean): void;
}

/** The first version whose SQLite can tell what a statement gives. */
const VERSI = [22, 16] as const;

/** Throws one sentence that says what is missing. */
export function periksaVersiNode(): void {
  const [utama, kecil] = process.versions.node.split(".").map(Number);
  if (utama < VERSI[0] || (utama === VERSI[0] && kecil < VERSI[1])) {
    throw new Error(
      `Basis data membutuhkan Node.js ${VERSI.join(".")} atau lebih baru; yang berjalan ${process.versions.node}.`,
    );
  }
}

export function penggerakNode(): Penggerak {
  periksaVersiNode();
  const { DatabaseSync } = muatSqlite();
  return {
    buka(berkas) {
      const basisData = new DatabaseSync(berkas);
      basisData.exec(`PRAGMA busy_timeout = ${BATAS_SIBUK_MS}`);
      return bungkus(basisData);
    },
  };
}

/** Some versions warn that it is new whenever it is loaded, in the middle of a program's own lines. */
function muatSqlite(): { DatabaseSync: new (berkas: string) => DatabaseSync } {
  const { emitWarning } = process;
  process.emitWarning = () => {};
  try {
    return process.getBuiltinModule("node:sqlite") as unknown as ReturnType<typeof muatSqlite>;
  } finally {
    process.emitWarning = emitWarning;
  }
}

function bungkus(basisData: DatabaseSync): BasisDataTerbuka {
  return {
    siapkan(sql) {
      // The library would silently take the first one.
      if (awalPernyataan(sql).length > 1) throw new Error("SQL harus berupa satu pernyataan");
      const pernyataan = basisData.prepare(sql);
      pernyataan.setReadBigInts(true);
      return {
        berbaris: pernyataan.columns().length > 0,
        baris: (nilai) => pernyataan.iterate(...nilai),
        ubah: (nilai) => pernyataan.run(...nilai),
      };
    },
    jalankan: (sql) => basisData.exec(sql),
    get dalamTransaksi() {
      return basisData.isTransaction;
    },
    tutup: () => basisData.close(),
  };
}
