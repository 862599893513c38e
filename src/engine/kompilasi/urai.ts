/**
 * Reads a source as far as it can be read: it may be half-typed. The check of a text and the editor's
 * analysis both read it here, so that what the one reports is what the other knows.
 */
import { type KesalahanParser, parseToleranBertahap } from "../inti/parser.ts";
import type { Program } from "../inti/simpul.ts";
import type { Token } from "../inti/token.ts";
import { KesalahanTokenizer, tokenisasi } from "../inti/tokenizer.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";

/** Errors stand in the order in which they were found. */
export interface Uraian {
  /** Empty when nothing of the source could be read. */
  tokens: Token[];
  /** What the tokens were read from: characters may be replaced and lines cut off. */
  sumber: string;
  galatToken: KesalahanTokenizer[];
  /** Holds a `Galat` node in place of each statement that failed. */
  program: Program;
  galatParser: KesalahanParser[];
}

export interface TokenPulih {
  token: Token[];
  sumber: string;
  galat: KesalahanTokenizer[];
}

const MAKS_PENGGANTIAN = 25;
/** The source as given and its shortened versions. */
const MAKS_PERCOBAAN = 5;

export function uraikan(bersih: string): Uraian {
  return sekaligus(uraikanToken(tokenisasiPulih(bersih)));
}

export function* uraikanToken({ token, sumber, galat }: TokenPulih): Bertahap<Uraian> {
  // The parser needs a token at the end.
  const terurai = yield* parseToleranBertahap(token.length > 0 ? token : tokenisasi(""));
  return {
    tokens: token,
    sumber,
    galatToken: galat,
    program: terurai.program,
    galatParser: terurai.galat,
  };
}

/**
 * The tokens of a source in which an unknown character is replaced by what is meant, or by a blank, and
 * which any other fault cuts off before its line. The tokenizer runs 30 times at most.
 */
export function tokenisasiPulih(sumber: string): TokenPulih {
  const galat: KesalahanTokenizer[] = [];
  let kini = sumber;
  let pengosongan = 0;
  for (let percobaan = 0; percobaan < MAKS_PERCOBAAN; percobaan++) {
    let hasil = coba(kini);
    while ("galat" in hasil && pengosongan < MAKS_PENGGANTIAN) {
      const diganti = gantiKarakter(kini, hasil.galat);
      if (diganti === null || !hasil.galat) break;
      galat.push(hasil.galat);
      kini = diganti;
      hasil = coba(kini);
      if ("galat" in hasil) pengosongan++;
    }
    if ("token" in hasil) return { token: hasil.token, sumber: kini, galat };
    if (hasil.galat) galat.push(hasil.galat);
    const dipotong = potongSebelum(kini, hasil.galat?.barisAwal ?? 1);
    if (dipotong === kini) break;
    kini = dipotong;
  }
  return { token: [], sumber: "", galat };
}

/** The error is null when the text nests too deep to be read. */
function coba(sumber: string): { token: Token[] } | { galat: KesalahanTokenizer | null } {
  try {
    return { token: tokenisasi(sumber) };
  } catch (galat) {
    return { galat: galat instanceof KesalahanTokenizer ? galat : null };
  }
}

/** The source with what can stand in the place of the error, or null. */
function gantiKarakter(sumber: string, galat: KesalahanTokenizer | null): string | null {
  if (galat?.pengganti === undefined) return null;
  const { pengganti } = galat;
  const awal = awalBaris(sumber, galat.baris);
  if (awal === null) return null;
  const i = awal + galat.kolom - 1;
  return sumber.slice(0, i) + pengganti + sumber.slice(i + pengganti.length);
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
