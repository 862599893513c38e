/**
 * Tries a change of the text before anybody is told of it. Whoever names a mistake guesses, and a guess
 * is right where the grammar can go on with it.
 */
import type { Suntingan } from "../../kesalahan.ts";
import type { KeadaanParser } from "../parser/keadaan.ts";
import { KesalahanParser } from "../parser/kesalahan.ts";
import type { Ekspresi, Pernyataan, Posisi } from "../simpul.ts";
import type { TipeToken, Token } from "../token.ts";
import { tokenisasi } from "../tokenizer.ts";
import { cuplikanSekitar } from "./cuplikan.ts";
import { apakahPenutupKurung, kurungTerdalam } from "./dasar.ts";
import { apakahJanggal } from "./janggal.ts";
import { suntingToken } from "./sunting-token.ts";

/** "lebih-jauh": reading gets past the failure, and fails behind it at something else. */
export type HasilPercobaan = "utuh" | "lebih-jauh" | "gagal";

export interface Bacaan {
  hasil: HasilPercobaan;
  /** What was read from the change on, up to the statement that failed. */
  badan: readonly (Pernyataan | Ekspresi)[];
  /** The tokens that were read, which begin with the statement around the change. */
  tokens: readonly Token[];
  /** The index of the first of them that the change has written, or that follows it. */
  diUbah: number;
  /** Reading fails again, but not before the next line. */
  barisBerikut?: boolean;
  /** What follows the statement that could not be read before. */
  berikut?: Token;
}

const TAK_TERBACA: Bacaan = { hasil: "gagal", badan: [], tokens: [], diUbah: 0 };
const TAK_DICOBA: Bacaan = { ...TAK_TERBACA, hasil: "lebih-jauh" };

/** Stands before a class member that is read by itself. */
const KEPALA_KELAS = tokenisasi("kelas K turunan K {").slice(0, -1);

const PEMBUKA: ReadonlyMap<TipeToken, TipeToken> = new Map<TipeToken, TipeToken>([
  ["RPAREN", "LPAREN"],
  ["RBRACKET", "LBRACKET"],
  ["RBRACE", "LBRACE"],
]);

/** What a change makes of the text whose reading has failed at the parser's cursor. */
export function cobaPerbaikan(
  parser: KeadaanParser,
  perbaikan: readonly Suntingan[],
): HasilPercobaan {
  return bacaDengan(parser, perbaikan).hasil;
}

/**
 * The index of the token behind a statement once the mistake at the cursor is mended; -1 where that is unknown. `awal`
 * is the index of its first token. The parser leaves what stands within.
 */
export function lanjutanSesudah(
  parser: KeadaanParser,
  awal: number,
  perbaikan: readonly Suntingan[],
): number {
  while (parser.bagian.awal > awal && parser.bagian.luar) parser.bagian = parser.bagian.luar;
  const { hasil, berikut } = bacaDengan(parser, perbaikan);
  return hasil === "utuh" && berikut ? parser.tokens.indexOf(berikut, parser.posisi) : -1;
}

export function bacaDengan(parser: KeadaanParser, perbaikan: readonly Suntingan[]): Bacaan {
  const cuplikan = cuplikanSekitar(parser, perbaikan);
  if (cuplikan === null) return TAK_DICOBA;
  const { jenis, terpotong } = cuplikan;
  const ubahan = suntingToken(cuplikan.tokens, cuplikan.perbaikan, cuplikan.galat);
  if (ubahan === null) return TAK_TERBACA;
  const galat = parser.tokenSekarang();
  const tokens = [...ubahan.tokens, tokenAkhir(cuplikan.tokens.at(-1) ?? galat)];
  const kepala = jenis === "anggota" ? KEPALA_KELAS : [];
  const [diUbah, diGalat, sesudah] = [
    ubahan.diUbah + kepala.length,
    ubahan.diGalat + kepala.length,
    ubahan.sesudahGalat + kepala.length,
  ];
  const akhirBaris = Math.max(sesudah, ubahan.akhirBaris + kepala.length);
  const badan: (Pernyataan | Ekspresi)[] = [];
  let berikut: Token | undefined;
  const bacaan = (hasil: HasilPercobaan): Bacaan => ({
    hasil,
    badan,
    tokens,
    diUbah: ubahan.diUbah,
    berikut,
  });
  const pembaca = parser.parserPercobaan([...kepala, ...tokens]);
  /** The index up to which whole statements were read. */
  let terbaca = 0;
  try {
    if (jenis === "sisipan") {
      badan.push(pembaca.parseEkspresi());
      return bacaan(pembaca.apakahSelesai() ? "utuh" : "gagal");
    }
    // What was left over may have been all there was, beside comments and client blocks.
    if (jenis === "program" && pembaca.apakahSelesai()) return bacaan("utuh");
    do {
      pembaca.tingkatAtasBerikut = jenis === "program";
      const simpul = pembaca.parseStatement();
      // What stands in front of the change was there before, as the name that stands for raw JavaScript.
      if (pembaca.posisi > diUbah) {
        if (apakahJanggal(simpul)) return TAK_TERBACA;
        badan.push(simpul);
      }
      if (pembaca.posisi >= diGalat) {
        const selesai = pembaca.apakahSelesai() && !terpotong;
        berikut ??= selesai ? parser.tokens.at(-1) : pembaca.tokenSekarang();
      }
      if (jenis === "blok" && diAkhirBlok(pembaca)) {
        return bacaan(pembaca.posisi >= diGalat ? "utuh" : "gagal");
      }
      terbaca = pembaca.posisi;
    } while (pembaca.posisi < akhirBaris && !pembaca.apakahSelesai());
    // What closes nothing below, or can begin nothing, belongs to a bracket that this change has closed before.
    const sisa = apakahPenutupKurung(pembaca.tokenSekarang()) || pembaca.cek("LBRACE");
    return sisa ? { ...bacaan("lebih-jauh"), barisBerikut: true } : bacaan("utuh");
  } catch (kegagalan) {
    if (!(kegagalan instanceof KesalahanParser)) throw kegagalan;
    if (terpotong && pembaca.apakahSelesai()) return bacaan("utuh");
    // The line above is whole now. What is left over below it is a mistake of its own.
    const barisLain = perbaikan.every((satu) => satu.akhirBaris < galat.baris);
    const diSisa = pembaca.tokenSekarang() === galat && pembaca.posisi === terbaca;
    if (barisLain && diSisa) return { ...bacaan("lebih-jauh"), barisBerikut: true };
    if (kurungBerlebih(pembaca, galat)) return TAK_TERBACA;
    const diAkhir = galat.tipe === "EOF" && jenis !== "sisipan";
    const lebihJauh = diAkhir ? pembaca.posisi >= sesudah : pembaca.posisi > sesudah;
    const barisBerikut = pembaca.tokenSekarang().baris > galat.baris;
    return { ...bacaan(lebihJauh ? "lebih-jauh" : "gagal"), barisBerikut };
  }
}

/** Whether reading stopped at a bracket that nothing opens: the change has left it over. */
function kurungBerlebih(pembaca: KeadaanParser, { baris }: Posisi): boolean {
  const { tipe, baris: barisIni } = pembaca.tokenSekarang();
  const pembuka = PEMBUKA.get(tipe);
  if (!pembuka || barisIni !== baris) return false;
  return pembaca.tokens[kurungTerdalam(pembaca.tokens, pembaca.posisi)]?.tipe !== pembuka;
}

function diAkhirBlok(parser: KeadaanParser): boolean {
  const { nilai } = parser.tokenSekarang();
  return parser.cek("RBRACE") || nilai === "kasus" || nilai === "bawaan";
}

/** The end of the text, behind what is read of it. */
function tokenAkhir({ akhirBaris: baris, akhirKolom: kolom }: Token): Token {
  return { tipe: "EOF", nilai: null, baris, kolom, akhirBaris: baris, akhirKolom: kolom };
}
