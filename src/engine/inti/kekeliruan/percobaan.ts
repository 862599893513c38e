/**
 * Tries a cure before anybody is told of it. Somebody has written
 *
 *     konsol.catat("Harga" 15000);
 *
 * and whoever explains the mistake can only guess: is a "," missing, a "+" or a ";"? So the statement is read once more
 * with each guess in it: one is right where the grammar can go on with it.
 */
import type { Suntingan } from "../../kesalahan.ts";
import type { KeadaanParser } from "../parser/keadaan.ts";
import { KesalahanParser } from "../parser/kesalahan.ts";
import type { Ekspresi, Pernyataan, Posisi } from "../simpul.ts";
import type { Token } from "../token.ts";
import { tokenisasi } from "../tokenizer.ts";
import { type Cuplikan, cuplikanSekitar } from "./cuplikan.ts";
import { apakahPenutupKurung, kurungTerdalam, penutupKurung } from "./dasar.ts";
import { apakahJanggal } from "./janggal.ts";
import { suntingToken, type TokenUbahan } from "./sunting-token.ts";

/**
 * What a cure comes to:
 *
 * - "utuh": the statement can be read.
 * - "baris-berikut": reading fails again, but not before a later line, which may have a mistake of its own.
 * - "lebih-jauh": it fails again on the same line, behind the old mistake.
 * - "gagal": nothing is better than before.
 */
export type HasilPercobaan = "utuh" | "baris-berikut" | "lebih-jauh" | "gagal";

export interface Bacaan {
  hasil: HasilPercobaan;
  /** What was read from the change on, up to the statement that failed. */
  badan: readonly (Pernyataan | Ekspresi)[];
  /** The tokens that were read, which begin with the statement around the change. */
  tokens: readonly Token[];
  /** The index of the first of them that the change has written, or that follows it. */
  diUbah: number;
  /** What follows the statement that could not be read before. */
  berikut?: Token;
}

/** Where reading stopped, and why. The indices are those of the changed tokens. */
interface Perhentian {
  /** It came as far as it was to, to the end of its block or insertion, or to what cannot be read. */
  sebab: "sampai" | "akhir-bagian" | "galat";
  /** Stands where reading stopped. */
  pembaca: KeadaanParser;
  letak: number;
  /** What was read, each with the index of what follows it. */
  dibaca: { simpul: Pernyataan | Ekspresi; akhir: number }[];
}

const TAK_TERBACA: Bacaan = { hasil: "gagal", badan: [], tokens: [], diUbah: 0 };
/** A change too far away to be tried may be right, so it counts if no other one can be read. */
const TAK_DICOBA: Bacaan = { ...TAK_TERBACA, hasil: "lebih-jauh" };

/** Stands before a class member that is read by itself. */
const KEPALA_KELAS = tokenisasi("kelas K turunan K {").slice(0, -1);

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
  perbaikan: readonly Suntingan[],
): number {
  // All of the statement counts, and not only the one within it that has failed.
  while (parser.bagian.awal > awal && parser.bagian.luar) parser.bagian = parser.bagian.luar;
  const { hasil, berikut } = bacaDengan(parser, perbaikan);
  return hasil === "utuh" && berikut ? parser.tokens.indexOf(berikut, parser.posisi) : -1;
}

/** Reads the statement around the mistake once more, with a change in it. */
export function bacaDengan(parser: KeadaanParser, perbaikan: readonly Suntingan[]): Bacaan {
  const cuplikan = cuplikanSekitar(parser, perbaikan);
  if (cuplikan === null) return TAK_DICOBA;
  const ubahan = suntingToken(cuplikan.tokens, cuplikan.perbaikan, cuplikan.galat);
  if (ubahan === null) return TAK_TERBACA;
  const { diUbah, diGalat } = ubahan;
  const galat = parser.tokenSekarang();
  const tokens = [...ubahan.tokens, tokenAkhir(cuplikan.tokens.at(-1) ?? galat)];
  // The rest of the failing line must be sound as well, or the change has only moved the mistake.
  const sampai = Math.max(ubahan.sesudahGalat, ubahan.akhirBaris);
  const perhentian = bacaSampai(parser, tokens, cuplikan.jenis, sampai);
  const { dibaca } = perhentian;
  // What stands in front of the change was there before, and is not judged.
  const diubah = dibaca.filter(({ akhir }) => cuplikan.jenis === "sisipan" || akhir > diUbah);
  const badan = diubah.map(({ simpul }) => simpul);
  if (badan.some(apakahJanggal)) return TAK_TERBACA;
  const diAtas = perbaikan.every((satu) => satu.akhirBaris < galat.baris);
  const hasil = nilaiPerhentian(perhentian, cuplikan, ubahan, galat, diAtas);
  const berikut = tokens[dibaca.find(({ akhir }) => akhir >= diGalat)?.akhir ?? -1];
  const selesai = berikut?.tipe === "EOF" && !cuplikan.terpotong;
  return { hasil, badan, tokens, diUbah, berikut: selesai ? parser.tokens.at(-1) : berikut };
}

/** Reads the changed tokens up to an index, if nothing stops it before. */
function bacaSampai(
  parser: KeadaanParser,
  tokens: readonly Token[],
  jenis: Cuplikan["jenis"],
  sampai: number,
): Perhentian {
  const kepala = jenis === "anggota" ? KEPALA_KELAS : [];
  const pembaca = parser.parserPercobaan([...kepala, ...tokens]);
  const letak = () => pembaca.posisi - kepala.length;
  const dibaca: Perhentian["dibaca"] = [];
  const berhenti = (sebab: Perhentian["sebab"]) => ({ sebab, pembaca, letak: letak(), dibaca });
  // The change has removed all that there was, such as a ")" in a text without anything else.
  if (jenis === "program" && pembaca.apakahSelesai()) return berhenti("sampai");
  try {
    do {
      pembaca.tingkatAtasBerikut = jenis === "program";
      const simpul = jenis === "sisipan" ? pembaca.parseEkspresi() : pembaca.parseStatement();
      dibaca.push({ simpul, akhir: letak() });
      if (jenis === "sisipan" || (jenis === "blok" && diAkhirBlok(pembaca))) {
        return berhenti("akhir-bagian");
      }
    } while (letak() < sampai && !pembaca.apakahSelesai());
    return berhenti("sampai");
  } catch (kegagalan) {
    if (!(kegagalan instanceof KesalahanParser)) throw kegagalan;
    return berhenti("galat");
  }
}

/** `galat` is the token that could not be read before, and all changes may stand on lines above it. */
function nilaiPerhentian(
  { sebab, pembaca, letak, dibaca }: Perhentian,
  { jenis, terpotong }: Cuplikan,
  { diUbah, diGalat, sesudahGalat }: TokenUbahan,
  galat: Token,
  diAtas: boolean,
): HasilPercobaan {
  const berhenti = pembaca.tokenSekarang();
  if (sebab === "sampai") {
    // No statement begins with a bracket's end or a "{". It belongs to what the change has ended too early.
    return apakahPenutupKurung(berhenti) || berhenti.tipe === "LBRACE" ? "baris-berikut" : "utuh";
  }
  if (sebab === "akhir-bagian") {
    if (jenis === "sisipan") return pembaca.apakahSelesai() ? "utuh" : "gagal";
    // `Kasus 2:` in small letters ends the statements above it.
    return letak >= (mengawaliKlausa(pembaca) ? diUbah : diGalat) ? "utuh" : "gagal";
  }
  // All that was taken of a long text is sound, and only its end is missing.
  if (terpotong && pembaca.apakahSelesai()) return "utuh";
  // A line above was changed and is whole now. The failing one begins a statement, with a mistake of its own.
  const awal = dibaca.at(-1)?.akhir ?? 0;
  if (diAtas && berhenti === galat && letak === awal) return "baris-berikut";
  if (kurungBerlebih(pembaca, galat)) return "gagal";
  // Nearly every change lets one more sign be read. At the end of the text there is no more than that.
  const diAkhir = galat.tipe === "EOF" && jenis !== "sisipan";
  if (letak < sesudahGalat + (diAkhir ? 0 : 1)) return "gagal";
  const barisLain = berhenti.baris > galat.baris || (!diAkhir && berhenti.tipe === "EOF");
  return barisLain ? "baris-berikut" : "lebih-jauh";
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

/** The end of the text, behind what is read of it. */
function tokenAkhir({ akhirBaris: baris, akhirKolom: kolom }: Token): Token {
  return { tipe: "EOF", nilai: null, baris, kolom, akhirBaris: baris, akhirKolom: kolom };
}
