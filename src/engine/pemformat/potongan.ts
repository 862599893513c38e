/** The pieces of a source: all that is not white space. */

import type { RentangToken, Token } from "../inti/token.ts";

/** What a source holds beside Kawung statements; it takes whole lines. */
export type NamaZona = "js_asli" | "klien" | "pakai";

/** "penutup-mentah" is a closing line that holds more than its brace. */
export type PeranZona = "pembuka" | "isi" | "penutup" | "penutup-mentah" | "pakai";

/** It stands in a source like a token. */
export interface Komentar extends RentangToken {
  tipe: "komentar-baris" | "komentar-blok";
}

export interface Zona extends RentangToken {
  /** The trimmed text of an opener, closer or import, or the whole content of a raw line. */
  tipe: "zona-teks" | "zona-isi";
  zona: NamaZona;
  peran: PeranZona;
}

/** What a source holds beside white space. Template literals and html blocks are one token each. */
export type Potongan = Token | Komentar | Zona;

/**
 * The pieces of a source in the order of the text. Most are tokens, which have a list already: here
 * stand only their places in it. A second long list of records costs as much as to read the tokens.
 */
export class DaftarPotongan {
  /** The number of pieces. */
  jumlah = 0;
  private readonly tokens: readonly Token[];
  /** Comments and zones. */
  private readonly lain: (Komentar | Zona)[] = [];
  /** For each piece its index in `tokens`, or the complement of its index in `lain`. */
  private nomor: Int32Array;

  constructor(tokens: readonly Token[]) {
    this.tokens = tokens;
    this.nomor = new Int32Array(tokens.length + (tokens.length >> 2));
  }

  ambil(i: number): Potongan {
    const nomor = this.nomor[i];
    return nomor >= 0 ? this.tokens[nomor] : this.lain[~nomor];
  }

  tambahToken(indeks: number): void {
    this.tambahNomor(indeks);
  }

  tambah(satu: Komentar | Zona): void {
    this.tambahNomor(~this.lain.length);
    this.lain.push(satu);
  }

  saring(termasuk: (satu: Potongan) => boolean): Potongan[] {
    const hasil: Potongan[] = [];
    for (let i = 0; i < this.jumlah; i++) {
      const satu = this.ambil(i);
      if (termasuk(satu)) hasil.push(satu);
    }
    return hasil;
  }

  private tambahNomor(nomor: number): void {
    if (this.jumlah === this.nomor.length) {
      const lama = this.nomor;
      this.nomor = new Int32Array(2 * lama.length + 8);
      this.nomor.set(lama);
    }
    this.nomor[this.jumlah++] = nomor;
  }
}
