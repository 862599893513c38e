/** Gives every line of a scanned source its kind and its indentation. */

import type { PeranToken } from "../inti/parser.ts";
import type { TipeToken } from "../inti/token.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { apakahKomentar, BARIS_PER_LANGKAH, type Baris, type HasilPindai } from "./pemindai.ts";
import type { DaftarPeran } from "./peran.ts";
import type { DaftarPotongan, PeranZona, Potongan } from "./potongan.ts";

/** An open bracket or an open clause of a `pilih`. */
interface Kerangka {
  /** Level of the line on which it opened. */
  base: number;
  /** It holds statements or class members. */
  blok: boolean;
  kasus: boolean;
}

const TANPA_KODE = -1;

/** Spaces for each level. */
export const LEBAR_INDENTASI = 2;

/**
 * The level of each line. Blank and raw lines have one too, which means nothing: they are written
 * without indentation, or as they are.
 */
export function* hitungIndentasi(sumber: HasilPindai, peran: DaftarPeran): Bertahap<number[]> {
  const penghitung = new PenghitungIndentasi(sumber.potongan, peran);
  const tingkat: number[] = [];
  for (const satu of sumber.baris) {
    if (tingkat.length % BARIS_PER_LANGKAH === 0) yield;
    tingkat.push(penghitung.baca(satu));
  }
  sejajarkanKomentar(sumber, tingkat);
  return tingkat;
}

/** Reads the lines from the top and knows at each of them what is still open. */
class PenghitungIndentasi {
  private readonly potongan: DaftarPotongan;
  private readonly peran: DaftarPeran;
  private readonly tumpukan: Kerangka[] = [];
  /** The last token ended a statement, so that the next one continues none. */
  private akhirPernyataan = true;
  /** Level of the last zone's opener. */
  private tingkatZona = 0;

  constructor(potongan: DaftarPotongan, peran: DaftarPeran) {
    this.potongan = potongan;
    this.peran = peran;
  }

  /** Gives `TANPA_KODE` for a line without code. */
  baca({ dari, sampai, mentah }: Baris): number {
    if (mentah) {
      this.akhirPernyataan = true;
      return TANPA_KODE;
    }
    let tingkat = TANPA_KODE;
    for (let i = dari; i < sampai; i++) {
      const satu = this.potongan.ambil(i);
      switch (satu.tipe) {
        case "komentar-baris":
        case "komentar-blok":
          break;
        case "zona-teks":
        case "zona-isi":
          return this.bacaZona(satu.peran);
        default: {
          const peran = this.peran.ambil(i);
          this.lepasKlausa(satu.tipe, peran);
          if (tingkat === TANPA_KODE) tingkat = this.tingkatAwal(satu.tipe, peran);
          this.bacaToken(satu.tipe, peran, tingkat);
        }
      }
    }
    return tingkat;
  }

  private bacaZona(peran: PeranZona): number {
    this.akhirPernyataan = true;
    const tingkat = peran === "penutup" ? this.tingkatZona : this.tingkatDalam();
    if (peran === "pembuka") this.tingkatZona = tingkat;
    return tingkat;
  }

  /** A clause has no bracket that ends it: it ends where the next one or its `pilih` does. */
  private lepasKlausa(tipe: TipeToken, peran: PeranToken): void {
    if (tipe !== "RBRACE" && peran !== "awal-klausa") return;
    if (this.tumpukan.at(-1)?.kasus) this.tumpukan.pop();
  }

  /** The level of the line that this token begins. */
  private tingkatAwal(tipe: TipeToken, peran: PeranToken): number {
    if (apakahPenutup(tipe)) return this.teratas().base;
    const teratas = this.tumpukan.at(-1);
    const lanjutan =
      !this.akhirPernyataan && (!teratas || teratas.blok) && peran !== "pembuka-blok";
    return this.tingkatDalam() + (lanjutan ? 1 : 0);
  }

  private tingkatDalam(): number {
    const teratas = this.tumpukan.at(-1);
    return teratas ? teratas.base + 1 : 0;
  }

  private bacaToken(tipe: TipeToken, peran: PeranToken, tingkat: number): void {
    switch (tipe) {
      case "LPAREN":
      case "LBRACKET":
      case "LBRACE": {
        const blok = tipe === "LBRACE" && peran === "pembuka-blok";
        this.akhirPernyataan = blok;
        this.tumpukan.push({ base: tingkat, blok, kasus: false });
        break;
      }
      case "RPAREN":
      case "RBRACKET":
      case "RBRACE": {
        const { blok } = this.teratas();
        this.tumpukan.pop();
        this.akhirPernyataan = blok && tipe === "RBRACE";
        break;
      }
      case "TITIK_DUA":
        if (peran === "titik-dua-klausa") {
          this.tumpukan.push({ base: tingkat, blok: true, kasus: true });
        }
        this.akhirPernyataan = peran !== "biasa";
        break;
      default:
        this.akhirPernyataan = tipe === "TITIK_KOMA";
    }
  }

  private teratas(): Kerangka {
    const teratas = this.tumpukan.at(-1);
    if (!teratas) {
      throw new Error("Penutup kurung tanpa pembuka (parser seharusnya sudah menolak)");
    }
    return teratas;
  }
}

/** A comment belongs to the code below it; above a closing bracket, to what the bracket closes. */
function sejajarkanKomentar({ baris, potongan }: HasilPindai, tingkat: number[]): void {
  let diBawah = 0;
  for (let i = baris.length - 1; i >= 0; i--) {
    const { dari, mentah } = baris[i];
    if (mentah) diBawah = 0;
    if (tingkat[i] === TANPA_KODE) tingkat[i] = diBawah;
    else diBawah = tingkat[i] + (apakahPenutup(tipeAwal(potongan, dari)) ? 1 : 0);
  }
}

/** The kind of the first piece from an index on that is no comment; there must be one. */
function tipeAwal(potongan: DaftarPotongan, dari: number): Potongan["tipe"] {
  let i = dari;
  while (apakahKomentar(potongan.ambil(i))) i++;
  return potongan.ambil(i).tipe;
}

function apakahPenutup(tipe: Potongan["tipe"]): boolean {
  return tipe === "RPAREN" || tipe === "RBRACKET" || tipe === "RBRACE";
}
