/** What SQLite puts beside a database while somebody works with it, and takes away again. */

const DI_SAMPING = /\.sqlite-(?:journal|wal|shm)$/;
const CATATAN_TULIS = /-wal$/;

export function diSampingBasisData(jalur: string): boolean {
  return DI_SAMPING.test(jalur);
}

/** Whether a copy of the database is whole without it: only a log that is not empty holds something of its own. */
export function takPerluDisalin(jalur: string, ukuran: number): boolean {
  return diSampingBasisData(jalur) && !(CATATAN_TULIS.test(jalur) && ukuran > 0);
}
