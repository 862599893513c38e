/** What SQLite puts beside a database while somebody works with it, and takes away again. */

const DI_SAMPING = /\.sqlite-(?:journal|wal|shm)$/;

export function diSampingBasisData(jalur: string): boolean {
  return DI_SAMPING.test(jalur);
}
