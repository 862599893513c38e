/** What a SQLite library must be able to do here. */

export type NilaiKolom = null | number | bigint | string | Uint8Array;

export interface Penggerak {
  buka(berkas: string): BasisDataTerbuka;
}

export interface BasisDataTerbuka {
  /** One statement; of several, some libraries silently take the first one. */
  siapkan(sql: string): Pernyataan;
  /** Any number of statements, without a result. */
  jalankan(sql: string): void;
  /** Closed by itself; what is written there nobody else ever sees. */
  salinDiMemori(): BasisDataTerbuka;
  readonly dalamTransaksi: boolean;
  tutup(): void;
}

/** Whole numbers come out as big integers. */
export interface Pernyataan {
  /** Whether it gives rows. */
  readonly berbaris: boolean;
  /** The names of the columns, as they are now. */
  kolom(): string[];
  /** The values of each row in the order of its columns, which is far quicker than an object for each. */
  baris(nilai: readonly NilaiKolom[]): Iterable<readonly NilaiKolom[]>;
  /** The same at once, which is quicker still, for those who know that they are few. */
  semua(nilai: readonly NilaiKolom[]): readonly (readonly NilaiKolom[])[];
  ubah(nilai: readonly NilaiKolom[]): Perubahan;
}

export interface Perubahan {
  changes: number | bigint;
  lastInsertRowid: number | bigint;
}

/** So long a statement waits for another program that reads or writes there: hardly less than it may take at all. */
export const BATAS_SIBUK_MS = 4500;
