/*
 * Turns a token list into a syntax tree, either strictly, where the first error is thrown, or
 * tolerantly, where errors are collected beside the tree. The grammar lives in separate functions
 * that receive the parser and reach one another through the methods overridden here. Once the
 * statements are read, three checks run over the whole program: private names, nesting depth and
 * named arguments. Each mode is a generator that can pause between statements, with a plain
 * function that runs it to its end.
 */
import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import { apakahTumpukanHabis, BATAS_KEDALAMAN_AST, type SimpulAst } from "./batas.ts";
import { galatTokenAsing } from "./kekeliruan/token-asing.ts";
import { KeadaanParser } from "./parser/keadaan.ts";
import { galatDi, KesalahanParser } from "./parser/kesalahan.ts";
import { parseEkspresi } from "./parser/operator.ts";
import {
  cariSimpulTerlaluDalam,
  periksaNamaPrivat,
  validasiNamedArgsVsFungsiUser,
} from "./parser/pemeriksaan.ts";
import type { PencatatPeran } from "./parser/peran.ts";
import { parseStatement } from "./parser/pernyataan.ts";
import { parsePrimary } from "./parser/primer.ts";
import { parseStatementToleran } from "./parser/pulih.ts";
import type { Ekspresi, Pernyataan, Program } from "./simpul.ts";
import type { Token, TokenTeks } from "./token.ts";

export { KesalahanParser } from "./parser/kesalahan.ts";
export type { PencatatPeran, PeranToken } from "./parser/peran.ts";
export { rentangBlok } from "./parser/rentang.ts";

/**
 * A result is given even when the call stack ran out; the program is then empty and the reason
 * stands in `galat`. An empty `galat` means that all three checks on the whole program passed too.
 */
export interface HasilToleran {
  /** Holds a `Galat` node in place of each statement that failed. */
  program: Program;
  /** In the order in which they were found. */
  galat: KesalahanParser[];
  /** The tree nests deeper than the stages can go that walk it by recursion. */
  terlaluDalam: boolean;
}

/** Reads the tokens of one source into its syntax tree. Serves one parse. */
export class Parser extends KeadaanParser {
  /** One statement a step. */
  *parseProgram(): Bertahap<Program> {
    const badan: Pernyataan[] = [];
    while (!this.apakahSelesai()) {
      // Raised anew for every statement and lowered after the last one, so that it is not left
      // standing when the loop ends.
      this.tingkatAtasBerikut = true;
      badan.push(this.parseStatementPulih());
      // The only place where a parse can pause: a single statement, however long, is read in one
      // go.
      yield;
    }
    this.tingkatAtasBerikut = false;
    return { tipe: "Program", badan };
  }

  /**
   * When `bolehGagal` is false, an error in the statement leaves this method as an exception.
   */
  override parseStatementPulih(): Pernyataan {
    return this.bolehGagal ? parseStatementToleran(this) : parseStatement(this);
  }

  /**
   * Does not recover, whatever the mode: an error goes to the caller.
   */
  override parseStatement(): Pernyataan {
    return parseStatement(this);
  }

  override parseEkspresi(): Ekspresi {
    return parseEkspresi(this);
  }

  override parsePrimary(): Ekspresi {
    return parsePrimary(this);
  }

  /**
   * Returns the error for the caller to throw. A trial parse gets the plain message at the current
   * token and skips the search for a better explanation; `kurang` names the missing token type for
   * that search, as `parseBaru` does with "LPAREN".
   */
  override galatDitemukan(pesan: string, kurang?: TokenTeks["tipe"]): KesalahanParser {
    return this.percobaan
      ? galatDi(this.tokenSekarang(), pesan)
      : galatTokenAsing(this, pesan, kurang);
  }

  /**
   * Shares the tokens and both pair maps with this parser, but none of its context: depth, async
   * state and open classes start from their defaults.
   */
  override parserBaru(): Parser {
    const baru = new Parser(this.tokens);
    baru.percobaan = true;
    baru.petaPasangan = this.petaPasangan;
    baru.petaPasanganUmum = this.petaPasanganUmum;
    return baru;
  }

  /**
   * Reads other tokens as if they stood at the present place. The class stack and
   * `dipanggilBernama` are the same arrays, not copies, so private names and named calls met
   * inside count for this parser as well.
   */
  override parserSisipan(tokens: readonly Token[]): Parser {
    const sisipan = new Parser(tokens, this.kedalaman, this.dalamAsinkron);
    sisipan.konteksInduk = this.konteksInduk;
    sisipan.dalamPembangkit = this.dalamPembangkit;
    sisipan.larangArguments = this.larangArguments;
    sisipan.tumpukanKelas = this.tumpukanKelas;
    sisipan.dipanggilBernama = this.dipanggilBernama;
    sisipan.percobaan = this.percobaan;
    sisipan.teks = this.teks;
    return sisipan;
  }

  /**
   * For a reading whose outcome may be dropped. It starts as an inserted parser, then replaces the
   * shared lists so that what it notes does not reach the real parse.
   */
  override parserPercobaan(tokens: readonly Token[]): Parser {
    const percobaan = this.parserSisipan(tokens);
    percobaan.percobaan = true;
    percobaan.labelAktif = this.labelAktif;
    percobaan.dalamBlokStatis = this.dalamBlokStatis;
    // The copy is shallow: each open class gets an empty `pakai` of its own, while its other
    // collections stay shared with the original.
    percobaan.tumpukanKelas = this.tumpukanKelas.map((kelas) => ({ ...kelas, pakai: [] }));
    percobaan.dipanggilBernama = [];
    return percobaan;
  }
}

/** Gives the syntax tree, or fails with a `KesalahanParser` at the first error. */
export function parse(tokens: readonly Token[], catatPeran?: PencatatPeran): Program {
  return sekaligus(parseBertahap(tokens, { catatPeran }));
}

/** `teks` is what the tokens were read from, where the caller has all of it: its comments can explain a mistake. */
export function* parseBertahap(
  tokens: readonly Token[],
  { catatPeran, teks }: { catatPeran?: PencatatPeran; teks?: string } = {},
): Bertahap<Program> {
  const parser = new Parser(tokens);
  parser.teks = teks;
  if (catatPeran) parser.catatPeran = catatPeran;
  const program = yield* jalankanParser(parser);
  // The first check to find something decides the error: a program that misuses a private name and
  // also nests too deeply is reported for the private name.
  const galat = periksaNamaPrivat(parser, program);
  if (galat !== null) throw galat;
  const terlaluDalam = cariSimpulTerlaluDalam(parser, program);
  if (terlaluDalam !== null) throw galatTerlaluDalam(terlaluDalam);
  const bernama = validasiNamedArgsVsFungsiUser(parser, program);
  if (bernama !== null) throw bernama;
  return program;
}

/**
 * Gives a tree for every source, however broken, with the errors that were found. Only an internal
 * fault is thrown. For tests, and for programs that load the engine's modules.
 */
export function parseToleran(tokens: readonly Token[]): HasilToleran {
  return sekaligus(parseToleranBertahap(tokens));
}

/**
 * Unlike the strict form, it goes on after a failed check and adds that error to the list.
 */
export function* parseToleranBertahap(
  tokens: readonly Token[],
  teks?: string,
): Bertahap<HasilToleran> {
  const parser = new Parser(tokens);
  parser.teks = teks;
  parser.toleran = true;
  // This is the parser's own list, so errors recorded while reading statements and those added
  // below end up in one array.
  const { galat } = parser;
  let program: Program;
  try {
    program = yield* parser.parseProgram();
  } catch (kegagalan) {
    // Only an exhausted stack counts as a mistake in the source; anything else that gets here is
    // rethrown as an internal fault.
    if (!apakahTumpukanHabis(kegagalan)) throw kegagalan;
    galat.push(galatTumpukanHabis(parser));
    // The tree returned here is empty, so nothing in it is too deep to walk.
    return { program: { tipe: "Program", badan: [] }, galat, terlaluDalam: false };
  }
  const terlaluDalam = cariSimpulTerlaluDalam(parser, program);
  if (terlaluDalam !== null) galat.push(galatTerlaluDalam(terlaluDalam));
  const privat = periksaNamaPrivat(parser, program);
  if (privat !== null) galat.push(privat);
  // Skipped after any earlier error, since a `Galat` node may stand where a function was declared
  // and the comparison would rest on an incomplete tree.
  const bernama = galat.length === 0 ? validasiNamedArgsVsFungsiUser(parser, program) : null;
  if (bernama !== null) galat.push(bernama);
  return { program, galat, terlaluDalam: terlaluDalam !== null };
}

/**
 * The strict counterpart of the catch in `parseToleranBertahap`: an exhausted stack becomes a
 * `KesalahanParser`, other errors pass unchanged.
 */
function* jalankanParser(parser: Parser): Bertahap<Program> {
  try {
    return yield* parser.parseProgram();
  } catch (galat) {
    throw apakahTumpukanHabis(galat) ? galatTumpukanHabis(parser) : galat;
  }
}

/**
 * A line or column of 0 falls back to 1.
 */
function galatTerlaluDalam({ baris, kolom }: SimpulAst): KesalahanParser {
  return new KesalahanParser(
    `Ekspresi terlalu dalam: kedalaman pohon sintaks melebihi ${BATAS_KEDALAMAN_AST} tingkat (rantai operator, pemanggilan, atau akses anggota terlalu panjang, atau bersarang terlalu dalam). Pecah menjadi beberapa langkah dengan variabel perantara`,
    baris || 1,
    kolom || 1,
  );
}

/**
 * Points at the token the parser had reached when the stack ran out, which may lie far inside the
 * nesting that caused it.
 */
function galatTumpukanHabis(parser: Parser): KesalahanParser {
  return galatDi(
    parser.tokenSekarang(),
    "Bersarang terlalu dalam: tumpukan pemanggilan parser habis (blok, ekspresi, atau kelas bersarang terlalu dalam). Pecah menjadi fungsi atau langkah terpisah",
  );
}
