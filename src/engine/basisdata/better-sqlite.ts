/** The npm package "better-sqlite3", which is compiled where it is installed and so serves on any system. */
import { muatPaket } from "./paket.ts";
import {
  BATAS_SIBUK_MS,
  type BasisDataTerbuka,
  type NilaiKolom,
  type Penggerak,
  type Perubahan,
} from "./penggerak.ts";

/** What of the package is used. */
interface Pustaka {
  new (berkas: string | Buffer, opsi?: { timeout: number }): Database;
}
interface Database {
  prepare(sql: string): Statement;
  exec(sql: string): void;
  serialize(): Buffer;
  readonly inTransaction: boolean;
  close(): void;
}
interface Statement {
  readonly reader: boolean;
  safeIntegers(): this;
  /** Only for statements that give rows, as `columns`. */
  raw(): this;
  columns(): readonly { name: string }[];
  iterate(...nilai: unknown[]): Iterable<NilaiKolom[]>;
  all(...nilai: unknown[]): NilaiKolom[][];
  run(...nilai: unknown[]): Perubahan;
}

/** In a database's header: 1 for both means that it needs no second file beside it. */
const BYTE_FORMAT = [18, 19];

/** Null when the package is not installed, or not for this version of Node.js. */
export function penggerakBetterSqlite(): Penggerak | null {
  try {
    const Pustaka = muatPaket("better-sqlite3") as Pustaka;
    // Its compiled half is loaded with the first database.
    new Pustaka(":memory:").close();
    return {
      buka: (berkas) => bungkus(Pustaka, new Pustaka(berkas, { timeout: BATAS_SIBUK_MS })),
    };
  } catch {
    return null;
  }
}

function bungkus(Pustaka: Pustaka, basisData: Database): BasisDataTerbuka {
  return {
    siapkan(sql) {
      const pernyataan = basisData.prepare(sql).safeIntegers();
      if (pernyataan.reader) pernyataan.raw();
      return {
        berbaris: pernyataan.reader,
        kolom: () => pernyataan.columns().map(({ name }) => name),
        baris: (nilai) => pernyataan.iterate(...nilai),
        semua: (nilai) => pernyataan.all(...nilai),
        ubah: (nilai) => pernyataan.run(...nilai),
      };
    },
    jalankan: (sql) => basisData.exec(sql),
    salinDiMemori() {
      return bungkus(Pustaka, new Pustaka(tanpaBerkasKedua(basisData.serialize())));
    },
    get dalamTransaksi() {
      return basisData.inTransaction;
    },
    tutup: () => basisData.close(),
  };
}

function tanpaBerkasKedua(isi: Buffer): Buffer {
  for (const tempat of BYTE_FORMAT) isi[tempat] = 1;
  return isi;
}
