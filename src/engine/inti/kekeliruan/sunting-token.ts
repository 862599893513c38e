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
}

/** These tokens after a change; null when that would take one apart. */
export function suntingToken(
  tokens: readonly Token[],
  perbaikan: readonly Suntingan[],
): TokenUbahan | null {
  const hasil: Token[] = [];
  let diUbah = -1;
  let k = 0;
  for (const satu of [...perbaikan].sort(banding)) {
    while (k < tokens.length && banding(tokens[k], satu) < 0) hasil.push(tokens[k++]);
    const terakhir = hasil.at(-1);
    const berikut = tokens.slice(k).find((token) => banding(token, ujung(satu)) >= 0);
    const ubahan = denganKata(terakhir, satu, berikut);
    if (ubahan === null) return null;
    if (terakhir && ubahan.kolom < satu.kolom) hasil.pop();
    if (diUbah === -1) diUbah = hasil.length;
    const baru = tokenBaru(ubahan, hasil.at(-1));
    if (baru === null) return null;
    hasil.push(...baru);
    const komentar = satu.teks.trimEnd().endsWith("//");
    const sampai = komentar
      ? { baris: satu.akhirBaris + 1, kolom: 1 }
      : { baris: satu.akhirBaris, kolom: ubahan.akhirKolom };
    while (k < tokens.length && banding(tokens[k], sampai) < 0) k++;
  }
  return { tokens: [...hasil, ...tokens.slice(k)], diUbah, sesudahUbah: hasil.length };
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
