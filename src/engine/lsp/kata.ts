/** What the editor takes for one word: Unicode letters and numbers, "_" and "$". */

const BUKAN_ASCII = /[\p{L}\p{N}]/u;

/** Whether a word character begins at this index; false outside the text. */
export function apakahKarakterKata(teks: string, i: number): boolean {
  return panjangKarakterKata(teks, i) > 0;
}

/** The index behind the run of word characters that begins at an index. */
export function akhirKata(teks: string, mulai: number): number {
  let i = mulai;
  for (let n = panjangKarakterKata(teks, i); n > 0; n = panjangKarakterKata(teks, i)) i += n;
  return i;
}

/** The index at which the run of word characters begins that ends before an index. */
export function awalKata(teks: string, akhir: number): number {
  let i = akhir;
  while (i > 0) {
    const sebelum = i - (apakahEkorPasangan(teks, i - 1) ? 2 : 1);
    if (panjangKarakterKata(teks, sebelum) !== i - sebelum) break;
    i = sebelum;
  }
  return i;
}

/** Whether the second half of a surrogate pair stands at an index. */
function apakahEkorPasangan(teks: string, i: number): boolean {
  return i > 0 && (teks.codePointAt(i - 1) ?? 0) > 0xffff;
}

/** In UTF-16 units; 0 when there is no word character. */
function panjangKarakterKata(teks: string, i: number): number {
  const kode = teks.codePointAt(i);
  if (kode === undefined) return 0;
  if (kode < 128) {
    const huruf = kode | 32;
    const kata =
      (huruf >= 97 && huruf <= 122) || (kode >= 48 && kode <= 57) || kode === 95 || kode === 36;
    return kata ? 1 : 0;
  }
  if (!BUKAN_ASCII.test(String.fromCodePoint(kode))) return 0;
  return kode > 0xffff ? 2 : 1;
}
