/** The kinds of token. Each member is its own name as text, so that a kind prints as itself. */
export const TipeToken = Object.freeze({
  KATA_KUNCI: "KATA_KUNCI",
  BOOLEAN: "BOOLEAN",
  LITERAL_KOSONG: "LITERAL_KOSONG",
  IDENTIFIER: "IDENTIFIER",
  ANGKA: "ANGKA",
  STRING: "STRING",
  REGEX: "REGEX",
  OPERATOR_KATA: "OPERATOR_KATA",
  OPERATOR: "OPERATOR",
  LPAREN: "LPAREN",
  RPAREN: "RPAREN",
  LBRACE: "LBRACE",
  RBRACE: "RBRACE",
  LBRACKET: "LBRACKET",
  RBRACKET: "RBRACKET",
  PRIVAT: "PRIVAT",
  TITIK: "TITIK",
  SPREAD: "SPREAD",
  TANYA_TITIK: "TANYA_TITIK",
  TANYA: "TANYA",
  TITIK_DUA: "TITIK_DUA",
  KOMA: "KOMA",
  TITIK_KOMA: "TITIK_KOMA",
  TEMPLATE: "TEMPLATE",
  HTML_BLOK: "HTML_BLOK",
  EOF: "EOF",
} as const);

export type TipeToken = (typeof TipeToken)[keyof typeof TipeToken];

/**
 * Where a token stands in the whole text: lines and columns count from 1, a line ends only after a
 * line feed, columns count UTF-16 code units, and the end is exclusive.
 */
export interface RentangToken {
  baris: number;
  kolom: number;
  akhirBaris: number;
  akhirKolom: number;
}

/** A backslash that could be left out; the position is that of the backslash. */
export interface EscapeSia {
  baris: number;
  kolom: number;
  karakter: string;
}

/** An expression inside a template literal or html block; its position is that of its first character. */
export interface BagianEkspresi {
  tipe: "ekspresi";
  /** Ends in an `EOF` token of its own. */
  tokens: Token[];
  baris: number;
  kolom: number;
}

export interface BagianTeksTemplate {
  tipe: "teks";
  /** Cooked: escapes decoded, line ends turned into line feeds. */
  nilai: string;
  /** Absent when there is none. */
  escapeSia?: EscapeSia[];
}

export interface BagianTeksHtml {
  tipe: "teks";
  /** Raw, without the common indentation of the block. */
  nilai: string;
  /** Where the part begins, and how many blanks the front of its other lines lacks. */
  baris: number;
  kolom: number;
  indentasi: number;
}

/** Text and expression parts alternate; the first and the last part are text, possibly empty. */
export type BagianTemplate = BagianTeksTemplate | BagianEkspresi;

/** There are no empty text parts, so two expression parts may follow each other. */
export type BagianHtml = BagianTeksHtml | BagianEkspresi;

/** Every token whose value is plain text: words as written, numbers normalised, signs as themselves. */
export interface TokenTeks extends RentangToken {
  tipe: Exclude<TipeToken, "STRING" | "REGEX" | "TEMPLATE" | "HTML_BLOK" | "EOF">;
  nilai: string;
}

export interface TokenString extends RentangToken {
  tipe: typeof TipeToken.STRING;
  /** With its escapes decoded. */
  nilai: string;
  /** Absent when there is none. */
  escapeSia?: EscapeSia[];
}

export interface TokenRegex extends RentangToken {
  tipe: typeof TipeToken.REGEX;
  /** The whole literal, from its slash to the end of its flags. */
  nilai: string;
  badan: string;
  bendera: string;
}

export interface TokenTemplate extends RentangToken {
  tipe: typeof TipeToken.TEMPLATE;
  nilai: BagianTemplate[];
}

export interface TokenHtml extends RentangToken {
  tipe: typeof TipeToken.HTML_BLOK;
  nilai: BagianHtml[];
}

export interface TokenAkhir extends RentangToken {
  tipe: typeof TipeToken.EOF;
  nilai: null;
}

export type TokenKata = TokenTeks & {
  tipe: "IDENTIFIER" | "KATA_KUNCI" | "BOOLEAN" | "LITERAL_KOSONG" | "OPERATOR_KATA";
};

export type Token = TokenTeks | TokenString | TokenRegex | TokenTemplate | TokenHtml | TokenAkhir;

/** The longest value, in UTF-16 units, that a message quotes whole. */
const BATAS_KUTIPAN = 30;

/** The words with which a message to the user names a token. */
export function deskripsiTokenManusia(token: Token): string {
  switch (token.tipe) {
    case TipeToken.EOF:
      return "akhir file";
    case TipeToken.KATA_KUNCI:
      return `kata kunci "${token.nilai}"`;
    case TipeToken.BOOLEAN:
    case TipeToken.LITERAL_KOSONG:
      return `nilai "${token.nilai}"`;
    case TipeToken.IDENTIFIER:
      return `nama "${token.nilai}"`;
    case TipeToken.ANGKA:
      return `angka ${token.nilai}`;
    case TipeToken.STRING:
      return `teks "${kutip(token.nilai)}"`;
    case TipeToken.REGEX:
      return `regex ${kutip(token.nilai)}`;
    case TipeToken.OPERATOR:
      if (token.nilai === "++" || token.nilai === "--") {
        return `operator "${token.nilai}" (hanya sah sebagai pernyataan "i${token.nilai};" atau langkah "untuk"; di dalam ekspresi pakai pernyataan terpisah "i ${token.nilai[0]}= 1;")`;
      }
      return `operator "${token.nilai}"`;
    case TipeToken.OPERATOR_KATA:
      return `operator "${token.nilai}"`;
    case TipeToken.TEMPLATE:
      return "teks templat (`...`)";
    case TipeToken.HTML_BLOK:
      return "blok html { ... }";
    case TipeToken.PRIVAT:
      return `${token.tipe}(${JSON.stringify(token.nilai)})`;
    default:
      return `tanda "${token.nilai}"`;
  }
}

/** Whether a token of this kind introduces a member name. */
export function apakahTitikAkses(tipe: TipeToken): boolean {
  return tipe === TipeToken.TITIK || tipe === TipeToken.TANYA_TITIK;
}

/** Whether a token is a word. Every word can name a member, whatever it means elsewhere. */
export function apakahTokenKata(token: Token): token is TokenKata {
  switch (token.tipe) {
    case TipeToken.IDENTIFIER:
    case TipeToken.KATA_KUNCI:
    case TipeToken.BOOLEAN:
    case TipeToken.LITERAL_KOSONG:
    case TipeToken.OPERATOR_KATA:
      return true;
    default:
      return false;
  }
}

/** Whether a token of this kind can end an operand. */
export function apakahPenutupNilai(tipe: TipeToken): boolean {
  switch (tipe) {
    case TipeToken.IDENTIFIER:
    case TipeToken.ANGKA:
    case TipeToken.STRING:
    case TipeToken.REGEX:
    case TipeToken.TEMPLATE:
    case TipeToken.HTML_BLOK:
    case TipeToken.BOOLEAN:
    case TipeToken.LITERAL_KOSONG:
    case TipeToken.RPAREN:
    case TipeToken.RBRACKET:
      return true;
    default:
      return false;
  }
}

/** Whether the word "dalam" is the membership operator here, and not a name. */
export function apakahDalamOperator(sebelumnya: Token | null | undefined, token: Token): boolean {
  return (
    token.tipe === TipeToken.IDENTIFIER &&
    token.nilai === "dalam" &&
    !!sebelumnya &&
    apakahPenutupNilai(sebelumnya.tipe)
  );
}

/** Whether the word "hapus" is the delete operator here, and not a name. */
export function apakahHapusUnary(
  sebelumnya: Token | null | undefined,
  token: Token,
  berikutnya: Token | null | undefined,
): boolean {
  return (
    token.tipe === TipeToken.IDENTIFIER &&
    token.nilai === "hapus" &&
    berikutnya?.tipe === TipeToken.IDENTIFIER &&
    !(sebelumnya && apakahPenutupNilai(sebelumnya.tipe))
  );
}

function kutip(nilai: string): string {
  return nilai.length > BATAS_KUTIPAN ? `${nilai.slice(0, BATAS_KUTIPAN)}…` : nilai;
}
