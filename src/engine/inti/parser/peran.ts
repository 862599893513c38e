import type { Token } from "../token.ts";

/** What a token is by its place, where its own kind does not tell: a block or object, word or keyword. */
export type PeranToken =
  | "biasa"
  /** A "{" around statements, clauses or class members. */
  | "pembuka-blok"
  /** A word that is a keyword here and a name elsewhere. */
  | "kata-kunci"
  /** The word `kasus` or `bawaan` that begins a clause. */
  | "awal-klausa"
  | "titik-dua-klausa"
  | "titik-dua-label"
  /** The first token of a method's key, which may be spelled like a keyword. */
  | "kunci-metode";

/** Hears of every token that is not "biasa", but for those inside template literals and html blocks. */
export type PencatatPeran = (token: Token, peran: PeranToken) => void;
