// Uses of a name before its declaration. The scopes are read in their final state, so a declaration
// that stands below the reference counts.

import type { InfoDeklarasi, Resolusi, Scope } from "../../inti/simbol.ts";

/** The declaration that the reference reaches too early, or null. */
export function cariPelanggaranTdz(nama: string, resolusi: Resolusi): InfoDeklarasi | null {
  if (resolusi.asal === "bawaan") return null;
  for (let scope: Scope | null = resolusi.scopeReferensi ?? null; scope; scope = scope.induk) {
    const info = scope.deklarasi.get(nama);
    if (info) {
      return info.urutan !== undefined && resolusi.urutan < info.urutan ? info : null;
    }
    // Code inside a function may run after the declaration.
    if (scope.jenis === "fungsi") return null;
  }
  return null;
}

export function dideklarasikanDiRantaiFinal(
  nama: string,
  scope: Scope | null | undefined,
): boolean {
  for (let kini = scope; kini; kini = kini.induk) if (kini.deklarasi.has(nama)) return true;
  return false;
}
