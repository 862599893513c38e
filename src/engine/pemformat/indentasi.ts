/** Gives every line of a scanned source its kind and its indentation. */

import type { Baris, PeranZona, PotonganToken } from "./pemindai.ts";

/** How a line is written; `tingkat` counts levels from 0. */
export type Indentasi =
  /** Exactly as it stands. */
  | { jenis: "mentah" }
  /** Blank. */
  | { jenis: "kosong" }
  /** Comments and nothing else. */
  | { jenis: "komentar"; tingkat: number }
  /** `awalPenutup`: its first token is a closing bracket. */
  | { jenis: "kode"; tingkat: number; awalPenutup: boolean };

/** An open bracket or an open clause of a `pilih`. */
interface Kerangka {
  /** Level of the line on which it opened. */
  base: number;
  /** It holds statements or class members. */
  blok: boolean;
  kasus: boolean;
}

/** Spaces for each level. */
export const LEBAR_INDENTASI = 2;

/** One entry for each line. `barisMentah` are the lines (from 0) of raw zones. */
export function hitungIndentasi(
  baris: readonly Baris[],
  barisMentah: ReadonlySet<number>,
): Indentasi[] {
  const penghitung = new PenghitungIndentasi();
  const hasil = baris.map((satu) =>
    barisMentah.has(satu.baris) ? penghitung.mentah() : penghitung.baca(satu),
  );
  sejajarkanKomentar(hasil);
  return hasil;
}

/** Reads the lines from the top and knows at each of them what is still open. */
class PenghitungIndentasi {
  private readonly tumpukan: Kerangka[] = [];
  /** The last token ended a statement, so that the next one continues none. */
  private akhirPernyataan = true;
  /** Level of the last zone's opener. */
  private tingkatZona = 0;

  mentah(): Indentasi {
    this.akhirPernyataan = true;
    return { jenis: "mentah" };
  }

  baca({ potongan }: Baris): Indentasi {
    let tingkat = -1;
    let awalPenutup = false;
    let berkomentar = false;
    for (const satu of potongan) {
      if (satu.jenis === "token") {
        this.lepasKlausa(satu);
        if (tingkat < 0) {
          awalPenutup = apakahPenutup(satu);
          tingkat = awalPenutup ? this.teratas().base : this.tingkatAwal(satu);
        }
        this.bacaToken(satu, tingkat);
      } else if (satu.jenis === "zona-teks") {
        return { jenis: "kode", tingkat: this.bacaZona(satu.peran), awalPenutup: false };
      } else if (satu.jenis !== "spasi") {
        berkomentar = true;
      }
    }
    if (tingkat >= 0) return { jenis: "kode", tingkat, awalPenutup };
    return berkomentar ? { jenis: "komentar", tingkat: 0 } : { jenis: "kosong" };
  }

  private bacaZona(peran: PeranZona): number {
    this.akhirPernyataan = true;
    const tingkat = peran === "penutup" ? this.tingkatZona : this.tingkatDalam();
    if (peran === "pembuka") this.tingkatZona = tingkat;
    return tingkat;
  }

  /** A clause has no bracket that ends it: it ends where the next one or its `pilih` does. */
  private lepasKlausa({ token, peran }: PotonganToken): void {
    if (token.tipe !== "RBRACE" && peran !== "awal-klausa") return;
    if (this.tumpukan.at(-1)?.kasus) this.tumpukan.pop();
  }

  private tingkatAwal({ peran }: PotonganToken): number {
    const teratas = this.tumpukan.at(-1);
    const lanjutan =
      !this.akhirPernyataan && (!teratas || teratas.blok) && peran !== "pembuka-blok";
    return this.tingkatDalam() + (lanjutan ? 1 : 0);
  }

  private tingkatDalam(): number {
    const teratas = this.tumpukan.at(-1);
    return teratas ? teratas.base + 1 : 0;
  }

  private bacaToken({ token, peran }: PotonganToken, tingkat: number): void {
    switch (token.tipe) {
      case "LPAREN":
      case "LBRACKET":
      case "LBRACE": {
        const blok = peran === "pembuka-blok";
        this.akhirPernyataan = blok;
        this.tumpukan.push({ base: tingkat, blok, kasus: false });
        break;
      }
      case "RPAREN":
      case "RBRACKET":
      case "RBRACE": {
        const { blok } = this.teratas();
        this.tumpukan.pop();
        this.akhirPernyataan = blok && token.tipe === "RBRACE";
        break;
      }
      case "TITIK_DUA":
        if (peran === "titik-dua-klausa") {
          this.tumpukan.push({ base: tingkat, blok: true, kasus: true });
        }
        this.akhirPernyataan = peran !== "biasa";
        break;
      default:
        this.akhirPernyataan = token.tipe === "TITIK_KOMA";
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
function sejajarkanKomentar(daftar: readonly Indentasi[]): void {
  let tingkat = 0;
  for (let i = daftar.length - 1; i >= 0; i--) {
    const satu = daftar[i];
    if (satu.jenis === "komentar") satu.tingkat = tingkat;
    else if (satu.jenis === "kode") tingkat = satu.tingkat + (satu.awalPenutup ? 1 : 0);
    else if (satu.jenis === "mentah") tingkat = 0;
  }
}

function apakahPenutup({ token: { tipe } }: PotonganToken): boolean {
  return tipe === "RPAREN" || tipe === "RBRACKET" || tipe === "RBRACE";
}
