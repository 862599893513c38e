// Uses of a name before its declaration. The scopes are read in their final state, so a declaration
// that stands below the reference counts.

import type { InfoDeklarasi, Resolusi, Scope } from "../../inti/simbol.ts";

/** The declaration that the reference reaches too early, or null. */
export function cariPelanggaranTdz(nama: string, resolusi: Resolusi): InfoDeklarasi | null {
  if (resolusi.asal === "bawaan") return null;
  for (let scope: Scope | null = resolusi.scopeReferensi ?? null; scope; scope = scope.induk) {
    const info = scope.terlihat(nama, resolusi.urutan);
    if (info) {
      return info.urutan !== undefined && resolusi.urutan < info.urutan ? info : null;
    }
    // Code inside a function may run after the declaration.
    if (scope.jenis === "fungsi") return null;
  }
  return null;
}

/** Whether a reference in the scope reaches a declaration; `urutan` is the reference's order number. */
export function dideklarasikanDiRantaiFinal(
  nama: string,
  scope: Scope | null | undefined,
  urutan?: number,
): boolean {
  return Boolean(scope?.cari(nama, urutan));
}
