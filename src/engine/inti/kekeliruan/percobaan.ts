/**
 * Tries a change of the text before anybody is told of it. Whoever names a mistake guesses, and a guess
 * is right where the grammar can go on with it. Only the statement around the failure is read again.
 */
import type { Suntingan } from "../../kesalahan.ts";
import type { Bagian, KeadaanParser } from "../parser/keadaan.ts";
import { KesalahanParser } from "../parser/kesalahan.ts";
import type { Ekspresi, Pernyataan, Posisi } from "../simpul.ts";
import {
  apakahPenutupNilai,
  apakahTokenKata,
  type RentangToken,
  type TipeToken,
  type Token,
} from "../token.ts";
import { KesalahanTokenizer, tokenisasi } from "../tokenizer.ts";
import { kurungTerdalam } from "./dasar.ts";
import { apakahJanggal } from "./janggal.ts";

/** "lebih-jauh": reading gets past the failure, and fails behind it at something else. */
export type HasilPercobaan = "utuh" | "lebih-jauh" | "gagal";

/**
 * In tokens. A longer statement takes too long to be read again, and the guess stands untried; so does one
 * about what stands further above.
 */
const MUNDUR_TERJAUH = 5000;
/** In tokens behind the failure. */
const MAJU_TERJAUH = 300;

/** Stands before a class member that is read by itself. */
const KEPALA_KELAS = tokenisasi("kelas K turunan K {").slice(0, -1);

const PEMBUKA: ReadonlyMap<TipeToken, TipeToken> = new Map<TipeToken, TipeToken>([
  ["RPAREN", "LPAREN"],
  ["RBRACKET", "LBRACKET"],
  ["RBRACE", "LBRACE"],
]);

export interface Bacaan {
  hasil: HasilPercobaan;
  /** What was read, up to the statement that failed. */
  badan: readonly (Pernyataan | Ekspresi)[];
  /** The tokens that were read, which begin with the statement around the change. */
  tokens: readonly Token[];
  /** The index of the first of them that the change has written, or that follows it. */
  diUbah: number;
  /** Reading fails again, but not before the next line. */
  barisBerikut?: boolean;
}

const TAK_TERBACA: Bacaan = { hasil: "gagal", badan: [], tokens: [], diUbah: 0 };
const TAK_DICOBA: Bacaan = { ...TAK_TERBACA, hasil: "lebih-jauh" };

/** What a change makes of the text whose reading has failed at the parser's cursor. */
export function cobaPerbaikan(
  parser: KeadaanParser,
  perbaikan: readonly Suntingan[],
): HasilPercobaan {
  return bacaDengan(parser, perbaikan).hasil;
}

export function bacaDengan(parser: KeadaanParser, perbaikan: readonly Suntingan[]): Bacaan {
  const { tokens, posisi: galat } = parser;
  const bagian = bagianPercobaan(parser, perbaikan);
  const awal = awalPercobaan(bagian, parser, perbaikan);
  const diAtas = perbaikan.some((satu) => banding(satu, tokens[awal]) < 0);
  if (diAtas || galat - awal > MUNDUR_TERJAUH) return TAK_DICOBA;
  const akhir = Math.min(tokens.length - 1, galat + MAJU_TERJAUH);
  const hasil = sunting(tokens, awal, akhir, perbaikan, galat);
  if (hasil === null) return TAK_TERBACA;
  const badan: (Pernyataan | Ekspresi)[] = [];
  const isi = [...hasil.tokens, tokenAkhir(tokens[akhir])];
  const bacaan = (sampai: HasilPercobaan): Bacaan => ({
    hasil: sampai,
    badan,
    tokens: isi,
    diUbah: hasil.diUbah,
  });
  const anggota = bagian.jenis === "anggota" ? KEPALA_KELAS : [];
  const diUbah = hasil.diUbah + anggota.length;
  const diGalat = hasil.diGalat + anggota.length;
  const sesudah = hasil.sesudahGalat + anggota.length;
  const akhirBaris = Math.max(sesudah, hasil.akhirBaris + anggota.length);
  const pembaca = parser.parserPercobaan([...anggota, ...isi]);
  /** The index up to which whole statements were read. */
  let terbaca = 0;
  try {
    if (bagian.jenis === "sisipan") {
      badan.push(pembaca.parseEkspresi());
      return bacaan(pembaca.apakahSelesai() ? "utuh" : "gagal");
    }
    // What was left over may have been all there was, beside comments and client blocks.
    if (bagian.jenis === "program" && pembaca.apakahSelesai()) return bacaan("utuh");
    do {
      pembaca.tingkatAtasBerikut = bagian.jenis === "program";
      const simpul = pembaca.parseStatement();
      // What stands in front of the change was there before, as the name that stands for raw JavaScript.
      if (pembaca.posisi > diUbah && apakahJanggal(simpul)) return TAK_TERBACA;
      badan.push(simpul);
      if (bagian.jenis === "blok" && diAkhirBlok(pembaca)) {
        return bacaan(pembaca.posisi >= diGalat ? "utuh" : "gagal");
      }
      terbaca = pembaca.posisi;
    } while (pembaca.posisi < akhirBaris && !pembaca.apakahSelesai());
    return bacaan("utuh");
  } catch (kegagalan) {
    if (!(kegagalan instanceof KesalahanParser)) throw kegagalan;
    const terpotong = pembaca.apakahSelesai() && akhir < tokens.length - 1;
    if (terpotong) return bacaan("utuh");
    // The line above is whole now. What is left over below it is a mistake of its own.
    const barisLain = perbaikan.every(({ akhirBaris }) => akhirBaris < tokens[galat].baris);
    const diSisa = pembaca.tokenSekarang() === tokens[galat] && pembaca.posisi === terbaca;
    if (barisLain && diSisa) return { ...bacaan("lebih-jauh"), barisBerikut: true };
    if (kurungBerlebih(pembaca, tokens[galat])) return TAK_TERBACA;
    const diAkhir = tokens[galat].tipe === "EOF" && bagian.jenis !== "sisipan";
    const lebihJauh = diAkhir ? pembaca.posisi >= sesudah : pembaca.posisi > sesudah;
    const barisBerikut = pembaca.tokenSekarang().baris > tokens[galat].baris;
    return { ...bacaan(lebihJauh ? "lebih-jauh" : "gagal"), barisBerikut };
  }
}

/** A "}" in front of the statement ends what stands around it. */
function bagianPercobaan(
  { bagian, tokens }: KeadaanParser,
  perbaikan: readonly Suntingan[],
): Bagian {
  const menutup = perbaikan.some(
    (satu) => satu.teks.startsWith("}") && banding(satu, tokens[bagian.awal]) <= 0,
  );
  return (menutup && bagian.jenis === "blok" && bagian.luar) || bagian;
}

/** A change before the statement, or of its first token, may join it to the one above. */
function awalPercobaan(
  { awal, sebelum, jenis }: Bagian,
  { posisi, tokens }: KeadaanParser,
  perbaikan: readonly Suntingan[],
): number {
  const diAwal = perbaikan.some(
    (satu) =>
      banding(satu, tokens[awal]) <= 0 ||
      // `atau jika` becomes one word.
      (/^\w/.test(satu.teks) && banding(satu, ujung(tokens[awal])) === 0),
  );
  if (!diAwal || sebelum === -1 || jenis === "anggota") return awal;
  return posisi - sebelum > MUNDUR_TERJAUH ? awal : sebelum;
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

interface TeksUbahan {
  tokens: Token[];
  /** The index up to which the tokens are those of the text. */
  diUbah: number;
  /** The index of the token that could not be read, or of what has taken its place. */
  diGalat: number;
  /** The index of the first one behind it that the change has left. */
  sesudahGalat: number;
  /** The index of the first one on a later line. */
  akhirBaris: number;
}

/** A stretch of the text after a change; null when that would take a token apart. */
function sunting(
  tokens: readonly Token[],
  awal: number,
  akhir: number,
  perbaikan: readonly Suntingan[],
  galat: number,
): TeksUbahan | null {
  const hasil: Token[] = [];
  const urut = [...perbaikan].sort(banding);
  let diUbah = -1;
  let diGalat = -1;
  let sesudahGalat = -1;
  let akhirBaris = -1;
  let k = awal;
  const salinSampai = (batas: Posisi | null): void => {
    for (; k < akhir && (!batas || banding(tokens[k], batas) < 0); k++) {
      if (k >= galat && diGalat === -1) diGalat = hasil.length;
      if (k > galat && sesudahGalat === -1) sesudahGalat = hasil.length;
      if (k > galat && akhirBaris === -1 && tokens[k].baris > tokens[galat].baris) {
        akhirBaris = hasil.length;
      }
      hasil.push(tokens[k]);
    }
  };
  for (const satu of urut) {
    salinSampai(satu);
    const terakhir = hasil.at(-1);
    const berikut = tokens.slice(k, akhir).find((token) => banding(token, ujung(satu)) >= 0);
    const ubahan = denganKata(terakhir, satu, berikut);
    if (ubahan === null) return null;
    if (terakhir && ubahan.kolom < satu.kolom) hasil.pop();
    if (diUbah === -1) diUbah = hasil.length;
    const baru = tokenBaru(ubahan, hasil.at(-1));
    if (baru === null) return null;
    if (k >= galat && diGalat === -1 && baru.length > 0) diGalat = hasil.length;
    hasil.push(...baru);
    const komentar = satu.teks.trimEnd().endsWith("//");
    const sampai = komentar
      ? { baris: satu.akhirBaris + 1, kolom: 1 }
      : { baris: satu.akhirBaris, kolom: ubahan.akhirKolom };
    while (k < akhir && banding(tokens[k], sampai) < 0) k++;
  }
  salinSampai(null);
  if (sesudahGalat === -1) sesudahGalat = hasil.length;
  return {
    tokens: hasil,
    diUbah,
    diGalat: diGalat === -1 ? sesudahGalat : diGalat,
    sesudahGalat,
    akhirBaris: akhirBaris === -1 ? hasil.length : akhirBaris,
  };
}

/**
 * A change with the words that it takes apart or joins: a "(" within `catatnama`, a "_" between `nama` and
 * `saya`. Null where it would take apart something else.
 */
function denganKata(kiri: Token | undefined, satu: Suntingan, kanan?: Token): Suntingan | null {
  let { kolom, akhirKolom, teks } = satu;
  const jarak = kiri ? banding(ujung(kiri), satu) : -1;
  const diKanan = kanan?.baris === satu.akhirBaris && kanan.kolom === akhirKolom;
  // `jum lah` without its blank
  const menyambung = /^\w/.test(teks) || (teks === "" && diKanan && apakahTokenKata(kanan));
  if (kiri && (jarak > 0 || (jarak === 0 && menyambung && apakahTokenKata(kiri)))) {
    if (!apakahTokenKata(kiri) || (jarak > 0 && kolom !== akhirKolom)) return null;
    const di = kolom - kiri.kolom;
    teks = kiri.nilai.slice(0, di) + teks + kiri.nilai.slice(di);
    kolom = kiri.kolom;
  }
  if (diKanan && /\w$/.test(teks) && apakahTokenKata(kanan)) {
    teks += kanan.nilai;
    akhirKolom = kanan.akhirKolom;
  }
  return { ...satu, kolom, akhirKolom, teks };
}

/** What a change writes, at its place in the text. Behind a value a "/" divides. */
function tokenBaru(
  { baris, kolom: awal, teks }: Suntingan,
  sebelum: Token | undefined,
): Token[] | null {
  const nilai = sebelum && apakahPenutupNilai(sebelum.tipe) ? "0 " : "";
  const kolom = awal - nilai.length;
  try {
    return tokenisasi(nilai + teks)
      .slice(nilai ? 1 : 0, -1)
      .map((token) => ({
        ...token,
        baris: baris + token.baris - 1,
        kolom: kolom + token.kolom - 1,
        akhirBaris: baris + token.akhirBaris - 1,
        akhirKolom: kolom + token.akhirKolom - 1,
      }));
  } catch (galat) {
    if (galat instanceof KesalahanTokenizer) return null;
    throw galat;
  }
}

function tokenAkhir({ baris, kolom }: Posisi): Token {
  return { tipe: "EOF", nilai: null, baris, kolom, akhirBaris: baris, akhirKolom: kolom };
}

function ujung({ akhirBaris: baris, akhirKolom: kolom }: RentangToken): Posisi {
  return { baris, kolom };
}

function banding(a: Posisi, b: Posisi): number {
  return a.baris - b.baris || a.kolom - b.kolom;
}
