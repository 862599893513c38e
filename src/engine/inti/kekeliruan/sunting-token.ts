/** Changes the tokens of a text as an editor would change the text itself, without reading all of it again. */
import type { Suntingan } from "../../kesalahan.ts";
import type { Posisi } from "../simpul.ts";
import { apakahPenutupNilai, apakahTokenKata, type RentangToken, type Token } from "../token.ts";
import { KesalahanTokenizer, tokenisasi } from "../tokenizer.ts";

export interface TokenUbahan {
  tokens: Token[];
  /** The index up to which the tokens are those of the text. */
  diUbah: number;
  /** The index from which on they are so again. */
  sesudahUbah: number;
  /** The index of the token that could not be read, or of what has taken its place. */
  diGalat: number;
  /** The index of the first one behind it that the change has left. */
  sesudahGalat: number;
  /** The index of the first one on a later line. */
  akhirBaris: number;
}

/**
 * These tokens after a change; null when that would take one apart. `galat` is the index of the one that could not be
 * read, and their number if it is the end of the text.
 */
export function suntingToken(
  tokens: readonly Token[],
  perbaikan: readonly Suntingan[],
  galat: number,
): TokenUbahan | null {
  const hasil: Token[] = [];
  const urut = [...perbaikan].sort(banding);
  let diUbah = -1;
  let diGalat = -1;
  let sesudahGalat = -1;
  let akhirBaris = -1;
  let k = 0;
  const salinSampai = (batas: Posisi | null): void => {
    for (; k < tokens.length && (!batas || banding(tokens[k], batas) < 0); k++) {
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
    const berikut = tokens.slice(k).find((token) => banding(token, ujung(satu)) >= 0);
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
    while (k < tokens.length && banding(tokens[k], sampai) < 0) k++;
  }
  const sesudahUbah = hasil.length;
  salinSampai(null);
  if (sesudahGalat === -1) sesudahGalat = hasil.length;
  return {
    tokens: hasil,
    diUbah,
    sesudahUbah,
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

export function ujung({ akhirBaris: baris, akhirKolom: kolom }: RentangToken): Posisi {
  return { baris, kolom };
}

/** Below zero when the first place stands in front of the second. */
export function banding(a: Posisi, b: Posisi): number {
  return a.baris - b.baris || a.kolom - b.kolom;
}
