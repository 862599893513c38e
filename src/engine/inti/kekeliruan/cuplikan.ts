/**
 * What is read again to try a change: the statement around the mistake, and of a long list only the items beside it.
 * So a list of two hundred goods takes no longer than one of three.
 */
import type { Suntingan } from "../../kesalahan.ts";
import type { Bagian, KeadaanParser } from "../parser/keadaan.ts";
import { awalBaris, mengawaliBaris } from "../tata-letak.ts";
import type { Token } from "../token.ts";
import { tokenisasi } from "../tokenizer.ts";
import { akhirKurung, kurungTerdalam } from "./dasar.ts";
import { banding, ujung } from "./sunting-token.ts";

export interface Cuplikan {
  jenis: Bagian["jenis"];
  /** Without one for the end of the text. */
  tokens: readonly Token[];
  /** The index of the token that could not be read. */
  galat: number;
  /** The text goes on behind the last token. */
  terpotong: boolean;
  /** The changes that fall within. */
  perbaikan: readonly Suntingan[];
}

/** Stands before a class member that is read by itself, and above all lines of the text. */
const KEPALA_KELAS = tokenisasi("kelas K turunan K {")
  .slice(0, -1)
  .map((token) => ({ ...token, baris: 0, akhirBaris: 0 }));

/** From one index up to another one. */
type Rentang = readonly [dari: number, sampai: number];

/** In tokens. A longer statement takes too long to be read again. */
const MUNDUR_TERJAUH = 5000;
/** In tokens behind the mistake. */
const MAJU_TERJAUH = 300;
/** In tokens. Fewer are not worth leaving out. */
const ISI_TERPENDEK = 60;

/** Null when a change is too far away from the mistake to be tried. */
export function cuplikanSekitar(
  parser: KeadaanParser,
  perbaikan: readonly Suntingan[],
): Cuplikan | null {
  const { tokens, posisi: galat } = parser;
  const bagian = bagianSekitar(parser, perbaikan);
  const awal = awalSekitar(bagian, parser, perbaikan);
  if (perbaikan.some((satu) => banding(satu, tokens[awal]) < 0)) return null;
  const lain = isiLain(tokens, awal, galat, perbaikan);
  const dibaca: Token[] = bagian.jenis === "anggota" ? [...KEPALA_KELAS] : [];
  let k = awal;
  for (const [dari, sampai] of lain) {
    dibaca.push(...tokens.slice(k, dari));
    k = sampai;
  }
  const akhir = Math.min(tokens.length - 1, Math.max(galat, k) + MAJU_TERJAUH);
  dibaca.push(...tokens.slice(k, akhir));
  const diGalat = tokens[galat].tipe === "EOF" ? dibaca.length : dibaca.indexOf(tokens[galat]);
  if (diGalat > MUNDUR_TERJAUH) return null;
  const terpotong = akhir < tokens.length - 1;
  const terlihat = (satu: Suntingan) =>
    !(terpotong && banding(satu, tokens[akhir]) >= 0) &&
    !lain.some(
      ([dari, sampai]) => banding(satu, tokens[dari]) >= 0 && banding(satu, tokens[sampai]) < 0,
    );
  return {
    jenis: bagian.jenis,
    tokens: dibaca,
    galat: diGalat,
    terpotong,
    perbaikan: perbaikan.filter(terlihat),
  };
}

/** A "}" in front of the statement ends what stands around it. */
function bagianSekitar({ bagian, tokens }: KeadaanParser, perbaikan: readonly Suntingan[]): Bagian {
  const menutup = perbaikan.some(
    (satu) => satu.teks.trimStart().startsWith("}") && banding(satu, tokens[bagian.awal]) <= 0,
  );
  return (menutup && bagian.jenis === "blok" && bagian.luar) || bagian;
}

/** A change before the statement, or of its first token, may join it to the one above. */
function awalSekitar(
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
  // The first one of a block has none above it.
  if (kurungTerdalam(tokens, sebelum) !== kurungTerdalam(tokens, awal)) return awal;
  return posisi - sebelum > MUNDUR_TERJAUH ? awal : sebelum;
}

/**
 * The items of long lists that stand above and below the lines of a mistake and its cure, in their order. Those above
 * have been read, and what is wrong below is a mistake of its own.
 */
function isiLain(
  tokens: readonly Token[],
  awal: number,
  galat: number,
  perbaikan: readonly Suntingan[],
): Rentang[] {
  const hasil: Rentang[] = [];
  const mencari = (pembuka: number) => (i: number) =>
    tokens[i].tipe === "KOMA" && kurungTerdalam(tokens, i) === pembuka;
  let atas = awalBaris(tokens, Math.max(awal, awalBaris(tokens, galat) - 1));
  while (atas > awal && perbaikan.some((satu) => banding(satu, tokens[atas]) < 0)) atas--;
  for (let k = kurungTerdalam(tokens, atas); k >= awal; k = kurungTerdalam(tokens, k)) {
    const koma = mencari(k);
    let sampai = atas - 1;
    while (sampai > k && !koma(sampai)) sampai--;
    if (sampai - k > ISI_TERPENDEK) hasil.unshift([k + 1, sampai + 1]);
    atas = k;
  }
  let bawah = galat + 1;
  while (bawah < tokens.length && !mengawaliBaris(tokens, bawah)) bawah++;
  for (let k = kurungTerdalam(tokens, bawah); k >= awal; k = kurungTerdalam(tokens, k)) {
    const koma = mencari(k);
    const penutup = akhirKurung(tokens, k);
    while (bawah < penutup && !koma(bawah)) bawah++;
    if (penutup - bawah > ISI_TERPENDEK) hasil.push([bawah, penutup]);
    bawah = Math.max(bawah, penutup);
  }
  return hasil;
}
