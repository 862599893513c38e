/** The SQLite that Node.js has by itself. */
import { NODE_DENGAN_SQLITE } from "../info.ts";
import type { BasisDataTerbuka, NilaiKolom, Penggerak, Perubahan } from "./penggerak.ts";
import { BATAS_SIBUK_MS } from "./penggerak.ts";

/** What of "node:sqlite" is used; older versions of Node.js don't have it. */
interface DatabaseSync {
  prepare(sql: string): StatementSync;
  exec(sql: string): void;
  readonly isTransaction: boolean;
  close(): void;
}
type Pustaka = new (berkas: string) => DatabaseSync;
interface StatementSync {
  columns(): readonly { name: string }[];
  iterate(...nilai: unknown[]): Iterable<NilaiKolom[]>;
  all(...nilai: unknown[]): NilaiKolom[][];
  run(...nilai: unknown[]): Perubahan;
  setReadBigInts(aktif: boolean): void;
  setReturnArrays(aktif: boolean): void;
}

/** The first version whose SQLite can tell what a statement gives. */
const VERSI = NODE_DENGAN_SQLITE.split(".").map(Number);

/** Null where Node.js has none: in older versions, and where it was built without. */
export function penggerakNode(): Penggerak | null {
  const [utama, kecil] = process.versions.node.split(".").map(Number);
  if (utama < VERSI[0] || (utama === VERSI[0] && kecil < VERSI[1])) return null;
  const pustaka = muatSqlite();
  if (pustaka === undefined) return null;
  const { DatabaseSync } = pustaka;
  return {
    buka(berkas) {
      const basisData = new DatabaseSync(berkas);
      basisData.exec(`PRAGMA busy_timeout = ${BATAS_SIBUK_MS}`);
      return bungkus(DatabaseSync, basisData);
    },
  };
}

/** Some versions warn that it is new whenever it is loaded, in the middle of a program's own lines. */
function muatSqlite(): { DatabaseSync: Pustaka } | undefined {
  const { emitWarning } = process;
  process.emitWarning = () => {};
  try {
    return process.getBuiltinModule("node:sqlite") as unknown as ReturnType<typeof muatSqlite>;
  } finally {
    process.emitWarning = emitWarning;
  }
}

/** Gives each copy in memory a name of its own. */
let salinan = 0;

function bungkus(Pustaka: Pustaka, basisData: DatabaseSync): BasisDataTerbuka {
  return {
    siapkan(sql) {
      const pernyataan = basisData.prepare(sql);
      pernyataan.setReadBigInts(true);
      pernyataan.setReturnArrays(true);
      return {
        berbaris: pernyataan.columns().length > 0,
        kolom: () => pernyataan.columns().map(({ name }) => name),
        baris: (nilai) => pernyataan.iterate(...nilai),
        semua: (nilai) => pernyataan.all(...nilai),
        ubah: (nilai) => pernyataan.run(...nilai),
      };
    },
    jalankan: (sql) => basisData.exec(sql),
    salinDiMemori() {
      // The only kind of memory that two connections can name; it goes with the last one.
      const tempat = `file:salinan-${++salinan}?mode=memory&cache=shared`;
      const salinanIni = new Pustaka(tempat);
      basisData.exec(`VACUUM INTO '${tempat}'`);
      return bungkus(Pustaka, salinanIni);
    },
    get dalamTransaksi() {
      return basisData.isTransaction;
    },
    tutup: () => basisData.close(),
  };
}
