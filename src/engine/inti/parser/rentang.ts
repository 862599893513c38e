import type { Posisi, RentangBlok } from "../simpul.ts";

/** Hands the object it is given to the class below, which then puts its private field on it. */
class Tumpangan {
  constructor(daftar: object) {
    // biome-ignore lint/correctness/noConstructorReturn: returning the given object is the point.
    return daftar;
  }
}

/**
 * The range of a statement, clause or member list, kept in a private field of the list itself. Like an
 * entry of a WeakMap it is invisible to everybody else and goes with its list, but it costs a small
 * fraction: with a map, the ranges of a long program took longer than all of its expressions.
 */
class PetaRentangBlok extends Tumpangan {
  #rentang: RentangBlok;

  constructor(daftar: object, rentang: RentangBlok) {
    super(daftar);
    this.#rentang = rentang;
  }

  static ambil(daftar: object): RentangBlok | undefined {
    return #rentang in daftar ? daftar.#rentang : undefined;
  }
}

/** Where a list of the tree begins and ends, or undefined for one without a range of its own. */
export function rentangBlok(daftar: object): RentangBlok | undefined {
  return PetaRentangBlok.ambil(daftar);
}

/** Notes the range of a new list, once. `akhir` is null for a block that the text never closes. */
export function catatRentangBlok(daftar: object, awal: Posisi, akhir: Posisi | null): void {
  new PetaRentangBlok(daftar, {
    awal: { baris: awal.baris, kolom: awal.kolom },
    akhir: akhir && { baris: akhir.baris, kolom: akhir.kolom },
  });
}
