/**
 * Reads a source as far as it can be read: it may be half-typed. The check of a text and the editor's
 * analysis both read it here, so that what the one reports is what the other knows.
 */
import { type KesalahanParser, parseToleranBertahap } from "../inti/parser.ts";
import type { Program } from "../inti/simpul.ts";
import type { Token } from "../inti/token.ts";
import { KesalahanTokenizer, Tokenizer, tokenisasi } from "../inti/tokenizer.ts";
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
  /** The program nests deeper than whoever walks it by recursion can go. */
  terlaluDalam: boolean;
}

export interface TokenPulih {
  token: Token[];
  sumber: string;
  galat: KesalahanTokenizer[];
}

const MAKS_PENGGANTIAN = 25;
/** The source as given and its shortened versions. */
const MAKS_PERCOBAAN = 5;

export function* uraikanBertahap(bersih: string): Bertahap<Uraian> {
  return yield* uraikanToken(yield* tokenisasiPulihBertahap(bersih));
}

function* uraikanToken({ token, sumber, galat }: TokenPulih): Bertahap<Uraian> {
  // The parser needs a token at the end.
  const dibaca = token.length > 0 ? token : tokenisasi("");
  const terurai = yield* parseToleranBertahap(dibaca, galat.length === 0 ? sumber : undefined);
  return {
    tokens: token,
    sumber,
    galatToken: galat,
    program: terurai.program,
    galatParser: terurai.galat,
    terlaluDalam: terurai.terlaluDalam,
  };
}

/**
 * The tokens of a source in which an unknown character is replaced by what is meant, or by a blank, and
 * which any other fault cuts off before its line. The tokenizer then reads on from there.
 * For tests, and for programs that load the engine's modules.
 */
export function tokenisasiPulih(sumber: string): TokenPulih {
  return sekaligus(tokenisasiPulihBertahap(sumber));
}

function* tokenisasiPulihBertahap(sumber: string): Bertahap<TokenPulih> {
  const galat: KesalahanTokenizer[] = [];
  const tokenizer = new Tokenizer(sumber);
  let kini = sumber;
  let penggantian = 0;
  let pemotongan = 0;
  for (;;) {
    const hasil = yield* coba(tokenizer);
    yield;
    if ("token" in hasil) return { token: hasil.token, sumber: kini, galat };
    if (hasil.galat) galat.push(hasil.galat);
    const diganti = penggantian < MAKS_PENGGANTIAN ? gantiKarakter(kini, hasil.galat) : null;
    if (diganti !== null) {
      penggantian++;
      kini = diganti;
      tokenizer.gantiSumber(kini, hasil.galat?.baris ?? 0);
      continue;
    }
    const barisRusak = hasil.galat?.barisAwal ?? 1;
    const dipotong = potongSebelum(kini, barisRusak);
    if (dipotong === kini || ++pemotongan === MAKS_PERCOBAAN) break;
    kini = dipotong;
    tokenizer.gantiSumber(kini, barisRusak - 1);
  }
  return { token: [], sumber: "", galat };
}

/** The error is null when the text nests too deep to be read. */
function* coba(
  tokenizer: Tokenizer,
): Bertahap<{ token: Token[] } | { galat: KesalahanTokenizer | null }> {
  try {
    return { token: yield* tokenizer.tokenisasiBertahap() };
  } catch (galat) {
    return { galat: galat instanceof KesalahanTokenizer ? galat : null };
  }
}

/** The source with what can stand in the place of the error, or null. */
function gantiKarakter(sumber: string, galat: KesalahanTokenizer | null): string | null {
  if (galat?.pengganti === undefined) return null;
  const { offset, pengganti } = galat;
  return sumber.slice(0, offset) + pengganti + sumber.slice(offset + pengganti.length);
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
