/*
 * Parses the operands of expressions: literals, names, groups, functions, classes and the left
 * side of a private `dalam` test. parsePrimary chooses by token type and hands words on to
 * parseNama or parseKataKunci. Most results go through parsePostfix, together with their first
 * token, so that calls and member accesses chained to them are included. Words such as
 * `pembangkit` or `kelas` are special only where the lookahead confirms it, and are otherwise read
 * as names.
 */
import { galatBarisTerputus } from "../kekeliruan/baris-terputus.ts";
import { cariMarkupLepas } from "../kekeliruan/markup-lepas.ts";
import { validasiRegex } from "../regex.ts";
import type { Ekspresi, LiteralString, NamaPrivat } from "../simpul.ts";
import { ganti } from "../sunting.ts";
import type { TokenString, TokenTeks } from "../token.ts";
import {
  catatPemakaianPrivat,
  identifierDari,
  parseArrayLiteral,
  parseBaru,
  parsePostfix,
} from "./akses.ts";
import { awalPembangkit, parseFungsiEkspresi } from "./fungsi.ts";
import { apakahKata, type KeadaanParser } from "./keadaan.ts";
import { awalKelasEkspresi, parseInduk, parseKelasEkspresi } from "./kelas.ts";
import { galatDi } from "./kesalahan.ts";
import { parseObjekLiteral } from "./objek.ts";
import { parseHtmlTemplate, parseTemplateLiteral } from "./templat.ts";

/** Reads a literal, a name, a parenthesised expression and the like, with what is chained to it. */
export function parsePrimary(parser: KeadaanParser): Ekspresi {
  const token = parser.tokenSekarang();
  const { baris, kolom } = token;
  switch (token.tipe) {
    case "IDENTIFIER":
      return parseNama(parser, token);
    case "STRING":
      parser.maju();
      return parsePostfix(parser, literalString(token), token);
    case "ANGKA": {
      parser.maju();
      const { nilai } = token;
      // The suffix alone separates the two number kinds and is not kept: `10n` becomes an
      // AngkaBesar with the value "10", `10` an Angka with the value "10".
      return parsePostfix(
        parser,
        nilai.endsWith("n")
          ? { tipe: "AngkaBesar", nilai: nilai.slice(0, -1), baris, kolom }
          : { tipe: "Angka", nilai, baris, kolom },
        token,
      );
    }
    case "LPAREN": {
      parser.maju();
      const ekspresi = parser.parseEkspresi();
      parser.harapkan("RPAREN", "Diharapkan ')' untuk menutup ekspresi");
      // The parentheses get no node of their own; the inner expression is returned with whatever
      // is chained to the group, as in `(a + b).c`.
      return parsePostfix(parser, ekspresi, token);
    }
    case "LBRACKET":
      return parsePostfix(parser, parseArrayLiteral(parser), token);
    case "LBRACE":
      return parsePostfix(parser, parseObjekLiteral(parser), token);
    case "BOOLEAN": {
      parser.maju();
      const nilai = token.nilai === "benar" ? "true" : "false";
      return parsePostfix(parser, { tipe: "Boolean", nilai, baris, kolom }, token);
    }
    case "LITERAL_KOSONG": {
      parser.maju();
      // The value is JavaScript source text. `void 0` gives undefined without relying on a name
      // that a scope could redefine.
      const nilai = token.nilai === "kosong" ? "null" : "void 0";
      return parsePostfix(parser, { tipe: "NilaiKosong", nilai, baris, kolom }, token);
    }
    case "TEMPLATE":
      parser.maju();
      return parsePostfix(parser, parseTemplateLiteral(parser, token), token);
    case "HTML_BLOK":
      parser.maju();
      // Unlike the other template, this one is returned without parsePostfix, so nothing is
      // chained to it here.
      return parseHtmlTemplate(parser, token);
    case "KATA_KUNCI":
      return parseKataKunci(parser, token);
    case "REGEX": {
      parser.maju();
      const { badan, bendera } = token;
      // A non-null result is an error message. Stray markup can be read as a regex, so that
      // explanation is tried first and its position, text and correction win when it is found. The
      // regex token is already consumed, hence the index `posisi - 1`.
      const pesan = validasiRegex(badan, bendera);
      if (pesan !== null) {
        const markup = cariMarkupLepas(parser.tokens, parser.posisi - 1);
        throw galatDi(markup?.letak ?? token, markup?.pesan ?? pesan, markup?.perbaikan);
      }
      return parsePostfix(parser, { tipe: "LiteralRegex", badan, bendera, baris, kolom }, token);
    }
    case "PRIVAT":
      return parseNamaPrivatDalam(parser, token);
    case "SPREAD":
      throw galatDi(
        token,
        "'...' hanya boleh di dalam larik [...a], objek { ...o }, argumen pemanggilan f(...a), atau sebagai parameter sisa terakhir (...r)",
      );
    default:
      throw parser.galatDitemukan("Ekspresi tidak valid");
  }
}

/**
 * `escapeSia` is copied only when the token has it, so nodes of ordinary strings lack the
 * property.
 */
function literalString({ nilai, escapeSia, baris, kolom }: TokenString): LiteralString {
  return escapeSia === undefined
    ? { tipe: "String", nilai, baris, kolom }
    : { tipe: "String", nilai, escapeSia, baris, kolom };
}

/** Reads a plain word: a name, or one of the words that mean something only in their place. */
function parseNama(parser: KeadaanParser, token: TokenTeks): Ekspresi {
  // Each `break` leads to the ordinary name handling at the end, so a word that does not start its
  // special form here is still checked and read as an identifier.
  switch (token.nilai) {
    case "pembangkit":
      if (!awalPembangkit(parser, parser.posisi)) break;
      return parsePostfix(parser, parseFungsiEkspresi(parser), token);
    case "hasilkan":
    case "hasilkan_dari":
      tolakHasilkanLuarPembangkit(parser, token);
      break;
    case "kelas":
      if (!awalKelasEkspresi(parser)) break;
      return parsePostfix(parser, parseKelasEkspresi(parser), token);
    case "induk":
      // `induk` has its special meaning only where a context for it is set.
      if (parser.konteksInduk === null) break;
      return parseInduk(parser);
  }
  parser.validasiNamaNilai(token);
  parser.maju();
  return parsePostfix(parser, identifierDari(token), token);
}

/** Outside a generator `hasilkan` is a name, but a value on the same line shows what was meant. */
function tolakHasilkanLuarPembangkit(parser: KeadaanParser, token: TokenTeks): void {
  if (parser.dalamPembangkit) return;
  // The following token decides. `hasilkan 5` can't be a name followed by something sensible, so
  // it is reported. `hasilkan(5)`, `hasilkan[0]` and `hasilkan + 1` are valid uses of a name and
  // pass, as does `hasilkan dalam x`, where `dalam` is an operator.
  const berikut = parser.tokens[parser.posisi + 1];
  if (berikut.baris !== token.baris) return;
  switch (berikut.tipe) {
    case "IDENTIFIER":
      if (berikut.nilai === "dalam") return;
      break;
    case "ANGKA":
    case "STRING":
    case "REGEX":
    case "BOOLEAN":
    case "LITERAL_KOSONG":
    case "TEMPLATE":
    case "KATA_KUNCI":
      break;
    default:
      return;
  }
  throw galatDi(
    token,
    `'${token.nilai}' hanya sah di dalam badan pembangkit ("pembangkit fungsi nama() { ... }"); fungsi biasa dan fungsi panah bukan pembangkit`,
  );
}

function parseKataKunci(parser: KeadaanParser, token: TokenTeks): Ekspresi {
  switch (token.nilai) {
    case "fungsi":
      return parsePostfix(parser, parseFungsiEkspresi(parser), token);
    case "baru":
      return parseBaru(parser);
    case "asinkron": {
      // `asinkron` must be followed by `fungsi` or by the start of a generator. Both checks look
      // at the next token while the parser stays on `asinkron`, since parseFungsiEkspresi reads
      // from that word on.
      const indeks = parser.posisi + 1;
      if (
        !apakahKata(parser.tokens[indeks], "KATA_KUNCI", "fungsi") &&
        !awalPembangkit(parser, indeks)
      ) {
        throw galatDi(
          token,
          '\'asinkron\' harus diikuti \'fungsi\' atau fungsi panah: tulis "asinkron fungsi(...) { ... }", "asinkron fungsi nama(...) { ... }" atau "asinkron (a) => ..." (fungsi panah hanya boleh di posisi ekspresi penuh, bukan operand operator)',
        );
      }
      return parsePostfix(parser, parseFungsiEkspresi(parser), token);
    }
    default:
      throw parser.galatDitemukan("Ekspresi tidak valid");
  }
}

/** Reads `#x` in `#x dalam objek`, the only place where a private name stands by itself. */
function parseNamaPrivatDalam(parser: KeadaanParser, token: TokenTeks): NamaPrivat {
  const { nilai: nama, baris, kolom } = token;
  if (!apakahKata(parser.tokenBerikutnya(), "IDENTIFIER", "dalam")) {
    const pesan = `Nama privat "${nama}" di posisi ini hanya sah sebagai operan kiri 'dalam' ("${nama} dalam objek"); untuk mengakses anggotanya tulis "objek.${nama}"`;
    // An interrupted line is the preferred explanation. Failing that, the plain message is used
    // inside a class; outside any class, a word like `#fff` is more likely a colour or selector,
    // so the error offers to put it in quotes.
    const terputus = galatBarisTerputus(parser, pesan);
    // Only classes have private names.
    if (terputus || parser.tumpukanKelas.length > 0) throw terputus ?? galatDi(token, pesan);
    const teks = `"${nama}"`;
    throw galatDi(token, `${pesan}. Warna dan pemilih ditulis sebagai teks: ${teks}`, [
      ganti(token, teks),
    ]);
  }
  // Only the name is consumed; `dalam` is left for the caller to read as an operator. The use is
  // recorded like other private uses, and `namaPrivatLepas` counts the names that were read
  // standing alone.
  parser.maju();
  catatPemakaianPrivat(parser, token);
  parser.namaPrivatLepas++;
  return { tipe: "NamaPrivat", nama, baris, kolom };
}
