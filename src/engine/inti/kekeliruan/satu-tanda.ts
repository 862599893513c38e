/**
 * What one sign more or less makes of a line that cannot be read. `f(a + b;` may have been `f(a) + b` or
 * `f(a + b)`, and only its author knows. So every sign is tried at every place: a cure is certain when it is
 * the only one, and else the message shows two of them.
 */

import type { Suntingan } from "../../kesalahan.ts";
import { BATAS_GALAT_TOLERAN } from "../parser/blok.ts";
import type { KeadaanParser } from "../parser/keadaan.ts";
import { akhirBarisToken, awalBaris, membukaObjek, mengawaliBaris } from "../tata-letak.ts";
import type { TipeToken, Token } from "../token.ts";
import {
  type CalonTanda,
  dipindah,
  diSemuaTempat,
  tandaHilangAtauLebih,
  tandaTertukar,
} from "./calon-tanda.ts";
import {
  type Kekeliruan,
  kurungTerdalam,
  mengawaliNilai,
  penutupKurung,
  sebaris,
} from "./dasar.ts";
import { kutipanBacaan } from "./kutipan-bacaan.ts";
import { namaAsing, tanpaMakna } from "./makna.ts";
import { type Bacaan, bacaDengan } from "./percobaan.ts";
import { pesanBelumDitutup, pesanPilihan, pesanTanda, TANDA_TOKEN } from "./pesan-tanda.ts";
import { pilihanWajar } from "./pilihan-wajar.ts";
import { menutupParameter } from "./tanda-hilang.ts";

export interface KekeliruanTanda extends Kekeliruan {
  /** The only one that helps. */
  tanda?: string;
  /** It stands above the line that could not be read. */
  diAtas?: boolean;
  /** The bracket of an earlier line that it closes. */
  pembuka?: Token;
  /** That one is too many. */
  lebih?: true;
}

interface Terbaca extends CalonTanda {
  perbaikan: readonly Suntingan[];
  bacaan: Bacaan;
  arti: readonly string[];
  asing: number;
}

/** In tokens that a sign may be missing at. */
const TEMPAT_TERBANYAK = 100;

type PencariCalon = typeof tandaHilangAtauLebih;

/**
 * The sign that is missing at the cursor, or one too many, with its cure; with two readings in its message when
 * there are more. Null when no single sign helps. `dari` is a token on the first line that may be at fault.
 */
export function satuTanda(
  parser: KeadaanParser,
  pesan: string,
  kurang?: TipeToken,
  dari = parser.posisi,
): KekeliruanTanda | null {
  const hasil = denganSatuTanda(parser, pesan, tandaHilangAtauLebih, dari);
  // The grammar has said it already. Where the text ends, the rest may still be to come.
  const cukup =
    (hasil?.tanda === TANDA_TOKEN.get(kurang) && !hasil?.diAtas) || parser.apakahSelesai();
  return hasil?.tanda && !hasil.pembuka && cukup ? { ...hasil, pesan } : hasil;
}

/** As above, when one sign stands in place of another one. */
export function tandaLain(parser: KeadaanParser, pesan: string): KekeliruanTanda | null {
  return denganSatuTanda(parser, pesan, tandaTertukar, parser.posisi);
}

function denganSatuTanda(
  parser: KeadaanParser,
  pesan: string,
  calon: PencariCalon,
  dari: number,
): KekeliruanTanda | null {
  const { tokens, posisi } = parser;
  if (parser.percobaan || parser.sisaPercobaan <= 0) return null;
  if (parser.galat.length >= BATAS_GALAT_TOLERAN) return null;
  const tempat = tempatSebelum(tokens, dari, posisi);
  if (tempat.length > TEMPAT_TERBANYAK) return null;
  const [satu, dua] = semuaTerbaca(parser, calon(tokens, tempat));
  // What is still being typed has no end yet that could be chosen.
  if (!satu || (dua && tokens[posisi].tipe === "EOF")) return null;
  const bacaan = [satu, ...(dua ? [dua] : [])].map((calon) => kutipanBacaan(calon.bacaan));
  const terbaca = bacaan.filter((isi) => /\w/.test(isi)).join(" atau ");
  const contoh = terbaca ? `: ${terbaca}` : "";
  if (dua) {
    const pilihan = pesanPilihan(satu, dua) ?? pesan;
    return { letak: tokens[posisi], pesan: pilihan + contoh };
  }
  const { lebih, perbaikan, tanda, asing } = satu;
  const pembuka = pembukaDiAtas(tokens, satu);
  const diAtas = perbaikan[0].baris < tokens[posisi].baris;
  return {
    letak: lebih || diAtas ? perbaikan[0] : tokens[posisi],
    diAtas,
    pesan: pembuka ? pesanBelumDitutup(pembuka) : pesanTanda(satu) + contoh,
    pembuka,
    // `rupiahharga)`, `data.jal ankan()`: a word that nobody knows may be what is wrong.
    perbaikan:
      (lebihSesudahKata(tokens, satu) || membelahBaris(satu, tokens[posisi])) && asing > 0
        ? undefined
        : perbaikan,
    tanda,
    lebih,
  };
}

/** The bracket of an earlier line whose end is missing. */
function pembukaDiAtas(
  tokens: readonly Token[],
  { di, tanda, lebih, asli }: CalonTanda,
): Token | undefined {
  const pembuka = tokens[kurungTerdalam(tokens, di)];
  const penutup = !lebih && !asli && /^[\]}]/.test(tanda);
  return penutup && pembuka?.baris < tokens[di - 1].akhirBaris ? pembuka : undefined;
}

/** Whether it is the end of a bracket that is too many, close behind a word. */
function lebihSesudahKata(tokens: readonly Token[], { di, tanda, lebih }: CalonTanda): boolean {
  return lebih === true && tanda === ")" && tokens[di - 1].tipe === "IDENTIFIER";
}

/** Whether a ";" makes two statements of one line. */
function membelahBaris({ suntingan, tanda }: CalonTanda, galat: Token): boolean {
  return tanda === ";" && galat.baris === suntingan.baris && mengawaliNilai(galat);
}

/**
 * The tokens of the failing line up to the failure, the nearest first, and those of the lines whose brackets are open
 * there: what stands behind the failure cannot be its reason.
 */
function tempatSebelum(tokens: readonly Token[], dari: number, galat: number): number[] {
  let awal = awalBaris(tokens, dari);
  if (awal === galat && awal > 0) awal = awalBaris(tokens, awal - 1);
  const hasil: number[] = [];
  // Only what follows the brackets tells that they held parameters: `(harga, i) {`.
  const penutup = penutupKurung(tokens, kurungTerdalam(tokens, galat));
  if (menutupParameter(tokens, penutup)) hasil.push(penutup + 1);
  if (galat + 1 < tokens.length && mengawaliBaris(tokens, galat + 1)) hasil.push(galat + 1);
  for (let k = galat; k >= awal; k--) hasil.push(k);
  // More are never tried, and of a very long line the beginning is not looked for.
  const berikut = () => (hasil.length > TEMPAT_TERBANYAK ? -1 : kurungTerdalam(tokens, awal));
  for (let k = berikut(); k !== -1; k = berikut()) {
    // A block was opened for more than this line.
    if (tokens[k].tipe === "LBRACE" && !membukaObjek(tokens, k) && tokens[k - 1]?.nilai !== "=>")
      break;
    awal = awalBaris(tokens, k);
    for (let i = akhirBarisToken(tokens, k) + 1; i >= awal; i--) hasil.push(i);
  }
  return hasil;
}

/** What can be read with one of these changes and makes sense, by what it says. */
function semuaTerbaca(parser: KeadaanParser, calon: Iterable<CalonTanda>): readonly Terbaca[] {
  const { tokens } = parser;
  const hasil: Terbaca[] = [];
  for (const satu of calon) {
    if (membelahAnggota(parser, satu)) continue;
    let perbaikan = [satu.suntingan];
    let bacaan = bacaDengan(parser, perbaikan);
    parser.sisaPercobaan -= bacaan.tokens.length;
    if (bacaan.hasil !== "utuh") {
      const semua = dipindah(tokens, satu) ?? diSemuaTempat(tokens, satu);
      const lagi = semua.length > 0 ? bacaDengan(parser, semua) : bacaan;
      if (lagi.hasil === "utuh") [perbaikan, bacaan] = [semua, lagi];
    }
    if (bacaan.hasil !== "utuh") continue;
    const arti = artiDari(bacaan);
    const terulang = hasil.some((lain) => sama(lain.arti, arti));
    if (terulang || tanpaMakna(tokens, bacaan)) continue;
    hasil.push({ ...satu, perbaikan, bacaan, arti, asing: namaAsing(tokens, bacaan).size });
    // No third one would change the answer.
    if (hasil.filter((lain) => lain.bacaan.sisa === 0 && lain.asing === 0).length > 1) break;
  }
  const sisa = Math.min(...hasil.map(({ bacaan }) => bacaan.sisa));
  const terbaik = hasil.filter(({ bacaan }) => bacaan.sisa === sisa);
  // A word that the program does not have is most likely part of another one.
  const asing = Math.min(...terbaik.map((satu) => satu.asing));
  return pilihanWajar(
    tokens,
    terbaik.filter((satu) => satu.asing === asing),
  );
}

/** `int stok = 0;` in a class: nobody writes two members on one line, or one name as the value of another. */
function membelahAnggota(
  { tokens, bagian, posisi }: KeadaanParser,
  { di, tanda, asli }: CalonTanda,
): boolean {
  if (bagian.jenis !== "anggota" || di <= bagian.awal || di > posisi || asli) return false;
  const nama = tanda === "=" && tokens[di].tipe === "IDENTIFIER";
  return (tanda === ";" || nama) && sebaris(tokens[di - 1], tokens[di]);
}

/** What each statement says, wherever it stands. */
function artiDari({ badan }: Bacaan): readonly string[] {
  return badan.map((satu) =>
    JSON.stringify(satu, (kunci, nilai) => (/baris|kolom/i.test(kunci) ? undefined : nilai)),
  );
}

/** One may have been read further than the other. */
function sama(satu: readonly string[], lain: readonly string[]): boolean {
  return satu.every((isi, k) => k >= lain.length || isi === lain[k]);
}
