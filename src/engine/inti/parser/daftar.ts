/**
 * Adds to a list of the tree and gives the list that holds it. A first `push` makes room for 17
 * entries, but most lists of a program hold one or two, so the short ones are made to measure: that
 * takes a fifth off the memory of a tree.
 */
export function tambah<T>(daftar: T[], isi: T): T[] {
  if (daftar.length === 0) return [isi];
  if (daftar.length === 1) return [daftar[0], isi];
  daftar.push(isi);
  return daftar;
}
