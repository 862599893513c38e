import type { InfoDeklarasi, Scope } from "./tabel.ts";

export interface Ikatan {
  info: InfoDeklarasi;
  scope: Scope;
  /** The declaration that this one hides. */
  luar: Ikatan | null;
}

interface Nama {
  /** The innermost declaration in reach. */
  ikatan: Ikatan | null;
  dirujuk: boolean;
  terlambat: boolean;
}

/**
 * What every name means at the place that the walk has reached. A reference costs one look-up
 * however deep it stands, where a search through the enclosing scopes would cost one for each.
 */
export class JangkauanNama {
  private readonly nama = new Map<string, Nama>();
  /** The names declared in `scope` and around it, the innermost scope's last. */
  private readonly terikat: Nama[] = [];
  private scope: Scope;

  constructor(scopeGlobal: Scope) {
    this.scope = scopeGlobal;
  }

  /** Enters a new scope. */
  buka(scope: Scope): void {
    if (scope.induk) this.kembaliKe(scope.induk);
    this.scope = scope;
  }

  /** Takes note of a declaration that `scope` has just got. */
  ikat(info: InfoDeklarasi, scope: Scope): void {
    this.kembaliKe(scope);
    const arti = this.arti(info.nama);
    arti.ikatan = { info, scope, luar: arti.ikatan };
    arti.terlambat ||= arti.dirujuk;
    this.terikat.push(arti);
  }

  /** The declaration that a reference in `scope` reaches now, or null. */
  rujuk(nama: string, scope: Scope): Ikatan | null {
    this.kembaliKe(scope);
    const arti = this.arti(nama);
    arti.dirujuk = true;
    return arti.ikatan;
  }

  /** Whether the name was declared anywhere after a reference, which may then have missed it. */
  pernahTerlambat(nama: string): boolean {
    return this.nama.get(nama)?.terlambat ?? false;
  }

  /** Leaves the scopes inside `scope`, which is the current one or encloses it. */
  private kembaliKe(scope: Scope): void {
    while (this.scope !== scope && this.scope.induk) {
      for (let sisa = this.scope.deklarasi.size; sisa > 0; sisa--) {
        const nama = this.terikat.pop();
        if (nama) nama.ikatan = nama.ikatan?.luar ?? null;
      }
      this.scope = this.scope.induk;
    }
  }

  private arti(nama: string): Nama {
    let arti = this.nama.get(nama);
    if (!arti) {
      arti = { ikatan: null, dirujuk: false, terlambat: false };
      this.nama.set(nama, arti);
    }
    return arti;
  }
}
