/** What SQLite puts beside a database while somebody works with it, and takes away again. */

const BESIDE = /\.sqlite-(?:journal|wal|shm)$/;
const LOG = /-wal$/;

export function isBesideDatabase(path: string): boolean {
  return BESIDE.test(path);
}

/** Whether a copy of the database is whole without it: only a log that is not empty holds something of its own. */
export function isNeedlessInCopy(path: string, size: number): boolean {
  return isBesideDatabase(path) && !(LOG.test(path) && size > 0);
}
