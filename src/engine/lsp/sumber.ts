/** Makes a script ready for the editor's analysis, and gets tokens out of broken ones too. */
import type { Token } from "../inti/token.ts";
import { KesalahanTokenizer, tokenisasi } from "../inti/tokenizer.ts";
import { praProses, type SumberPraProses } from "../kompilasi/pra-proses.ts";
import type { BlokJsAsli } from "../komponen/js-asli.ts";
import type { ImporKomponen } from "../komponen/pemanggil.ts";
import type { ImporPustaka } from "../komponen/pustaka.ts";
import type { ZonaMentah } from "../komponen/zona-mentah.ts";

/** Line n of `bersih` stands for line n of the text. */
export interface SumberSiap {
  /** Without imports, raw JavaScript and client blocks. */
  bersih: string;
  /** The local names of the component imports. */
  impor: string[];
  daftarImport: ImporKomponen[];
  /** Also those inside client blocks; empty when one of them is faulty. */
  daftarPustaka: ImporPustaka[];
  /** `baris` counts from 1, `akhir` from 0. */
  blokJs: Omit<BlokJsAsli, "placeholder">[];
  /** Both count from 0. */
  blokKlien: { baris: number; akhir: number }[];
  zona: ZonaMentah;
  /** The same as the compiler sees it; null where a faulty library import would stop it. */
  praProses: SumberPraProses | null;
}

export interface TokenPulih {
  token: Token[];
  /** The source that the tokens were read from: characters may be blanked and lines cut off. */
  sumber: string;
}

const MAKS_PENGOSONGAN = 25;
/** The source as given and its shortened versions. */
const MAKS_PERCOBAAN = 5;

/** Null when one of the compiler's passes refuses the text. */
export function siapkanSumber(teks: string): SumberSiap | null {
  let pra: SumberPraProses;
  try {
    // An import that is being typed must not take the rest of the analysis with it.
    pra = praProses(kosongkanBom(teks), { lewatiPustakaRusak: true });
  } catch {
    return null;
  }
  return {
    bersih: pra.bersih,
    impor: pra.daftarImport.map(({ nama }) => nama),
    daftarImport: pra.daftarImport,
    daftarPustaka: pra.semuaPustaka,
    blokJs: pra.daftarBlokJs.map(({ baris, akhir, badan }) => ({ baris, akhir, badan })),
    blokKlien: pra.zona.blokKlien.map(({ baris, akhir }) => ({ baris, akhir })),
    zona: pra.zona,
    praProses: pra.pustakaRusak ? null : pra,
  };
}

/** The mark that some editors put in front of a text is no code, but takes up the first column. */
export function kosongkanBom(teks: string): string {
  return teks.startsWith("\uFEFF") ? ` ${teks.slice(1)}` : teks;
}

/**
 * Tokenizes a source; what cannot be read is mended: an unknown character becomes a blank, any other
 * fault cuts the source before its line. The tokenizer runs 30 times at most.
 */
export function tokenisasiPulih(sumber: string): TokenPulih {
  let kini = sumber;
  let pengosongan = 0;
  for (let percobaan = 0; percobaan < MAKS_PERCOBAAN; percobaan++) {
    let hasil = coba(kini);
    while ("galat" in hasil && pengosongan < MAKS_PENGOSONGAN) {
      const dikosongkan = kosongkanKarakter(kini, hasil.galat);
      if (dikosongkan === null) break;
      kini = dikosongkan;
      hasil = coba(kini);
      if ("galat" in hasil) pengosongan++;
    }
    if ("token" in hasil) return { token: hasil.token, sumber: kini };
    const dipotong = potongSebelum(kini, hasil.galat?.baris ?? 1);
    if (dipotong === kini) break;
    kini = dipotong;
  }
  return { token: [], sumber: "" };
}

/** The error is null when the text nests too deep to be read. */
function coba(sumber: string): { token: Token[] } | { galat: KesalahanTokenizer | null } {
  try {
    return { token: tokenisasi(sumber) };
  } catch (galat) {
    return { galat: galat instanceof KesalahanTokenizer ? galat : null };
  }
}

/** The source with the character that the tokenizer does not know blanked, or null. */
function kosongkanKarakter(sumber: string, galat: KesalahanTokenizer | null): string | null {
  if (galat?.kode !== "KARAKTER_ASING") return null;
  const awal = awalBaris(sumber, galat.baris);
  if (awal === null) return null;
  const i = awal + galat.kolom - 1;
  return `${sumber.slice(0, i)} ${sumber.slice(i + 1)}`;
}

/** The lines before a line (from 1); the same text when there is no such line. */
function potongSebelum(sumber: string, baris: number): string {
  const awal = awalBaris(sumber, baris);
  return awal === null ? sumber : sumber.slice(0, Math.max(0, awal - 1));
}

/** The offset at which a line (from 1) begins, or null when the text ends before it. */
function awalBaris(sumber: string, baris: number): number | null {
  let awal = 0;
  for (let n = 1; n < baris; n++) {
    awal = sumber.indexOf("\n", awal) + 1;
    if (awal === 0) return null;
  }
  return awal;
}
