// What is said where reading has failed: the mistake that people make there, and not the sign that the grammar missed.
//
// The way of a mistake: the parser reads by the grammar alone. Where that fails, `token-asing.ts` is asked for the
// error. If the lines show that one of them ends too early, `baris-terputus.ts` explains that one. Else this module
// looks for what has a name of its own, such as words of other languages (`pencari/`, with the words in
// `bahasa/sebutan.ts`), and for the one sign that is missing, too many, or another one (`satu-tanda.ts`).
// `percobaan.ts` reads the statement again with each cure before anybody is told of it, and `makna.ts` leaves out what
// can be read and nobody means. Behind a mistake that can be mended, the parser goes on as if it were.
//
// Who can't be offered a certain cure is still told what is missing, with the two readings that he can choose from. A
// cure moves, adds or removes signs and words of the language, and writes nothing anew that the user wrote. The editor
// offers it if it makes the whole text better (`lsp/aksi.ts`). What reads but means something else is found by the
// rules in `analisis/`.
//
// `tests/engine/pemula/obat.test.ts` makes every mistake at every place of sound programs, and
// `tests/engine/lsp/ketik.test.ts` measures that a half-typed line accuses no other one.

import { BATAS_GALAT_TOLERAN } from "../parser/blok.ts";
import type { KeadaanParser } from "../parser/keadaan.ts";
import { galatDi, type KesalahanParser } from "../parser/kesalahan.ts";
import type { TipeToken } from "../token.ts";
import { dideklarasikan, type Kekeliruan, type Pencari } from "./dasar.ts";
import { kataGanda } from "./pencari/kata.ts";
import { BEBERAPA_TANDA, KATA } from "./pencari/semua.ts";
import { cobaPerbaikan } from "./percobaan.ts";
import { satuTanda, tandaLain } from "./satu-tanda.ts";

/**
 * The error at the cursor, whose token cannot stand there. `pesan` says what the grammar expects, and is all that can
 * be said when no mistake is known that leads there; `kurang` is its kind, if only one would do.
 */
export function galatKekeliruan(
  parser: KeadaanParser,
  pesan: string,
  kurang?: TipeToken,
): KesalahanParser {
  const disini = parser.tokenSekarang();
  // Of more errors than are shown, nobody reads why.
  if (parser.percobaan || parser.galat.length >= BATAS_GALAT_TOLERAN) return galatDi(disini, pesan);
  const keliru = cariKekeliruan(parser, pesan, kurang);
  if (!keliru) return galatDi(disini, pesan);
  const teks = keliru.tambahan ? [pesan, keliru.pesan].filter(Boolean).join(". ") : keliru.pesan;
  return galatDi(keliru.letak, teks, keliru.perbaikan);
}

function cariKekeliruan(
  parser: KeadaanParser,
  pesan: string,
  kurang: TipeToken | undefined,
): Kekeliruan | null {
  const cari = (pencari: readonly Pencari[]) =>
    pilihPerbaikan(parser, semuaKekeliruan(pencari, parser, kurang));
  const ganda = cari([kataGanda]);
  if (ganda) {
    const tanda = satuTanda(parser, pesan, kurang);
    // `saring(x x > 5000)`
    const pertama = parser.tokens[parser.posisi - 2]?.tipe === "LPAREN";
    if (pertama && tanda?.tanda === "=>") return tanda;
    // `konsol.catat(harga harga)`: between two variables, a sign may be missing as well.
    const { tokens, posisi } = parser;
    const variabel = dideklarasikan(tokens, String(tokens[posisi - 1].nilai));
    return tanda && variabel ? { ...ganda, perbaikan: undefined } : ganda;
  }
  const bernama = cari(KATA);
  if (bernama) return bernama;
  return satuTanda(parser, pesan, kurang) ?? cari(BEBERAPA_TANDA) ?? tandaLain(parser, pesan);
}

/** The first of several explanations with which the text can be read, or at least read further. */
function pilihPerbaikan(parser: KeadaanParser, calon: Iterable<Kekeliruan>): Kekeliruan | null {
  let setengah: Kekeliruan | null = null;
  for (const keliru of calon) {
    // Without a cure it only explains.
    if (!keliru.perbaikan) return setengah ?? keliru;
    const hasil = cobaPerbaikan(parser, keliru.perbaikan);
    if (hasil === "utuh") return keliru;
    if (hasil !== "gagal") setengah ??= keliru;
  }
  return setengah;
}

function* semuaKekeliruan(
  pencari: readonly Pencari[],
  { tokens, posisi }: KeadaanParser,
  kurang: TipeToken | undefined,
): Generator<Kekeliruan> {
  for (const cari of pencari) {
    const keliru = cari(tokens, posisi, kurang);
    if (keliru && "pesan" in keliru) yield keliru;
    else if (keliru) yield* keliru;
  }
}
