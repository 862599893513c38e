/**
 * The SQLite that Node.js has by itself. For versions without it there is a package that offers the same,
 * ready-made for the usual systems.
 */
import { NODE_DENGAN_SQLITE } from "../info.ts";
import { muatPaket } from "./paket.ts";
import type { BasisDataTerbuka, NilaiKolom, Penggerak, Perubahan } from "./penggerak.ts";
import { BATAS_SIBUK_MS } from "./penggerak.ts";
import { banyakTempat } from "./sql.ts";

/** What of "node:sqlite" is used. */
interface DatabaseSync {
  prepare(sql: string): StatementSync;
  exec(sql: string): void;
  readonly isTransaction: boolean;
  close(): void;
}
type Pustaka = new (berkas: string) => DatabaseSync;
interface Modul {
  DatabaseSync: Pustaka;
}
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

/** Null where neither is there. */
export function penggerakNode(): Penggerak | null {
  const modul = sqliteNode() ?? sqlitePaket();
  if (modul === null) return null;
  const { DatabaseSync } = modul;
  return {
    buka(berkas) {
      const basisData = new DatabaseSync(berkas);
      basisData.exec(`PRAGMA busy_timeout = ${BATAS_SIBUK_MS}`);
      return bungkus(DatabaseSync, basisData);
    },
  };
}

/** Null in older versions, and where Node.js was built without. */
function sqliteNode(): Modul | null {
  const [utama, kecil] = process.versions.node.split(".").map(Number);
  if (utama < VERSI[0] || (utama === VERSI[0] && kecil < VERSI[1])) return null;
  // Some versions warn that it is new whenever it is loaded, in the middle of a program's own lines.
  const { emitWarning } = process;
  process.emitWarning = () => {};
  try {
    return (process.getBuiltinModule("node:sqlite") as unknown as Modul | undefined) ?? null;
  } finally {
    process.emitWarning = emitWarning;
  }
}

function sqlitePaket(): Modul | null {
  try {
    const modul = muatPaket("@photostructure/sqlite") as Modul;
    // Its compiled half is loaded with the first database.
    new modul.DatabaseSync(":memory:").close();
    return modul;
  } catch {
    return null;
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
      const banyak = banyakTempat(sql);
      /** For a value that is missing it takes none, or the one from the time before. */
      const periksa = (nilai: readonly NilaiKolom[]) => {
        if (nilai.length < banyak) throw new Error("Too few parameter values were provided");
        return nilai;
      };
      return {
        berbaris: pernyataan.columns().length > 0,
        kolom: () => pernyataan.columns().map(({ name }) => name),
        baris: (nilai) => pernyataan.iterate(...periksa(nilai)),
        semua: (nilai) => pernyataan.all(...periksa(nilai)),
        ubah: (nilai) => pernyataan.run(...periksa(nilai)),
      };
    },
    jalankan: (sql) => basisData.exec(sql),
    salinDiMemori() {
      // Memory that both connections can name. It goes with the last one.
      const tempat = `file:/salinan-${++salinan}?vfs=memdb`;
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
