/**
 * Tries a cure before anybody is told of it. Somebody has written
 *
 *     konsol.catat("Harga" 15000);
 *
 * and whoever explains the mistake can only guess: is a "," missing, a "+" or a ";"? So the statement is read once more
 * with each guess in it: one is right where the grammar can go on with it.
 */
import type { Suntingan } from "../../kesalahan.ts";
import type { Bagian, KeadaanParser } from "../parser/keadaan.ts";
import { KesalahanParser } from "../parser/kesalahan.ts";
import type { Ekspresi, Pernyataan, Posisi } from "../simpul.ts";
import { mengawaliBaris } from "../tata-letak.ts";
import type { Token } from "../token.ts";
import { cuplikanSekitar } from "./cuplikan.ts";
import { apakahPenutupKurung, kurungTerdalam, penutupKurung } from "./dasar.ts";
import { apakahJanggal } from "./janggal.ts";
import { suntingToken } from "./sunting-token.ts";

/**
 * What a cure comes to:
 *
 * - "utuh": the statement can be read, but for those on later lines within it that have mistakes of their own.
 * - "lebih-jauh": it fails again, behind the old mistake.
 * - "gagal": nothing is better than before.
 */
export type HasilPercobaan = "utuh" | "lebih-jauh" | "gagal";

export interface Bacaan {
  hasil: HasilPercobaan;
  /** How many mistakes are left on later lines. */
  sisa: number;
  /** What was read from the change on, up to the statement that failed. */
  badan: readonly (Pernyataan | Ekspresi)[];
  /** The tokens that were read, which begin with the statement around the change. */
  tokens: readonly Token[];
  /** The index of the first of them that the change has written, or that follows it. */
  diUbah: number;
  /** What follows the statement that the change has made whole. */
  berikut?: Token;
}

const TAK_TERBACA: Bacaan = { hasil: "gagal", sisa: 0, badan: [], tokens: [], diUbah: 0 };
/** A change too far away to be tried may be right, so it counts if no other one can be read. */
const TAK_DICOBA: Bacaan = { ...TAK_TERBACA, hasil: "lebih-jauh" };

/** What a change makes of the text whose reading has failed at the parser's cursor. */
export function cobaPerbaikan(
  parser: KeadaanParser,
  perbaikan: readonly Suntingan[],
): HasilPercobaan {
  return bacaDengan(parser, perbaikan).hasil;
}

/**
 * Where the next statement begins once the mistake at the cursor is mended, so that the lines below are read as they will
 * be then: the index of its first token, or -1 where that is unknown. The failed statement begins at `awal`.
 */
export function lanjutanSesudah(
  parser: KeadaanParser,
  awal: number,
  perbaikan: readonly Suntingan[] | undefined,
): number {
  if (!perbaikan || parser.percobaan) return -1;
  // All of the statement counts, and not only the one within it that has failed.
  while (parser.bagian.awal > awal && parser.bagian.luar) parser.bagian = parser.bagian.luar;
  const { hasil, sisa, berikut } = bacaDengan(parser, perbaikan);
  return hasil === "utuh" && sisa === 0 && berikut ? parser.tokens.indexOf(berikut, awal) : -1;
}

/** Reads the statement around the mistake once more, with a change in it. */
export function bacaDengan(parser: KeadaanParser, perbaikan: readonly Suntingan[]): Bacaan {
  const cuplikan = cuplikanSekitar(parser, perbaikan);
  if (cuplikan === null) return TAK_DICOBA;
  const ubahan = suntingToken(cuplikan.tokens, cuplikan.perbaikan);
  if (ubahan === null) return TAK_TERBACA;
  const { jenis, terpotong } = cuplikan;
  const { diUbah, sesudahUbah } = ubahan;
  // What follows a part of the text is none of its tokens.
  const akhirTeks = parser.tokens[parser.tokens.length - 1];
  const tokens = [...ubahan.tokens, terpotong ? { ...akhirTeks } : akhirTeks];
  // Behind the change, as many tokens as before follow the one that could not be read.
  const belakang = cuplikan.tokens.slice(cuplikan.galat + 1);
  const sesudahGalat = Math.max(sesudahUbah, ubahan.tokens.length - belakang.length);
  const pembaca = parser.parserPercobaan(tokens);
  // The rest of the first changed line must be sound, or the change has only moved the mistake.
  pembaca.lainDari = sesudahBaris(tokens, Math.min(...perbaikan.map((satu) => satu.akhirBaris)));
  const sampai = Math.max(
    sesudahGalat,
    sesudahBaris(tokens, parser.tokenSekarang().baris, sesudahGalat),
  );
  const { dibaca, gagal } = bacaSampai(pembaca, jenis, sampai);
  // What stands in front of the change was there before, and is not judged.
  const diubah = dibaca.filter(({ akhir }) => akhir > diUbah || jenis === "sisipan");
  const badan = diubah.map(({ simpul }) => simpul);
  if (badan.some(apakahJanggal)) return TAK_TERBACA;
  // All that was taken of a long text may be sound, and only its end is missing.
  const hasil =
    gagal && !(terpotong && pembaca.apakahSelesai())
      ? hasilGagal(pembaca, parser.tokenSekarang(), sesudahGalat)
      : hasilTerbaca(pembaca, jenis, diUbah, sesudahGalat);
  const berikut = tokens[dibaca.find(({ akhir }) => akhir >= sesudahUbah)?.akhir ?? -1];
  return { hasil, sisa: pembaca.galat.length, badan, tokens, diUbah, berikut };
}

/** The index of the first token below a line. */
function sesudahBaris(tokens: readonly Token[], baris: number, dari = 0): number {
  const di = tokens.findIndex((token, i) => i >= dari && token.baris > baris);
  return di === -1 ? tokens.length : di;
}

/** Reads up to an index or the end of the block: what stands there, each with the index of what follows it. */
function bacaSampai(pembaca: KeadaanParser, jenis: Bagian["jenis"], sampai: number) {
  const dibaca: { simpul: Pernyataan | Ekspresi; akhir: number }[] = [];
  try {
    while (!pembaca.apakahSelesai()) {
      pembaca.tingkatAtasBerikut = jenis === "program";
      const simpul = jenis === "sisipan" ? pembaca.parseEkspresi() : pembaca.parseStatement();
      dibaca.push({ simpul, akhir: pembaca.posisi });
      if (pembaca.posisi >= sampai || jenis === "sisipan") break;
      if (jenis === "blok" && diAkhirBlok(pembaca)) break;
    }
    return { dibaca, gagal: false };
  } catch (kegagalan) {
    if (!(kegagalan instanceof KesalahanParser)) throw kegagalan;
    return { dibaca, gagal: true };
  }
}

/** What it means that all could be read up to the cursor. */
function hasilTerbaca(
  pembaca: KeadaanParser,
  jenis: Bagian["jenis"],
  diUbah: number,
  sesudahGalat: number,
): HasilPercobaan {
  if (jenis === "sisipan") return pembaca.apakahSelesai() ? "utuh" : "gagal";
  if (jenis === "blok" && diAkhirBlok(pembaca)) {
    // `Kasus 2:` in small letters ends the statements above it.
    return pembaca.posisi >= (mengawaliKlausa(pembaca) ? diUbah : sesudahGalat - 1)
      ? "utuh"
      : "gagal";
  }
  // No statement begins with a bracket's end or a "{". It belongs to what the change has ended too early.
  const sisa = apakahPenutupKurung(pembaca.tokenSekarang()) || pembaca.cek("LBRACE");
  return sisa ? "lebih-jauh" : "utuh";
}

/** What it means that reading fails at the cursor, where it has failed at `galat` before. */
function hasilGagal(pembaca: KeadaanParser, galat: Token, sesudahGalat: number): HasilPercobaan {
  if (kurungBerlebih(pembaca, galat)) return "gagal";
  // Nearly every change lets one more sign be read. Where the text or its line ends, there may be none.
  const diAkhir = pembaca.apakahSelesai() || mengawaliBaris(pembaca.tokens, pembaca.posisi);
  return pembaca.posisi < sesudahGalat + (diAkhir ? 0 : 1) ? "gagal" : "lebih-jauh";
}

/** Whether reading stopped at a bracket that nothing opens: the change has left it over. */
function kurungBerlebih({ tokens, posisi }: KeadaanParser, { baris }: Posisi): boolean {
  if (!apakahPenutupKurung(tokens[posisi]) || tokens[posisi].baris !== baris) return false;
  return penutupKurung(tokens, kurungTerdalam(tokens, posisi)) === -1;
}

function diAkhirBlok(parser: KeadaanParser): boolean {
  return parser.cek("RBRACE") || mengawaliKlausa(parser);
}

function mengawaliKlausa(parser: KeadaanParser): boolean {
  const { nilai } = parser.tokenSekarang();
  return nilai === "kasus" || nilai === "bawaan";
}
