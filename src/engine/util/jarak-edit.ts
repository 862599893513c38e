// "Did you mean …?": the nearest known name to a misspelled one.

/** Of every three units one may be wrong, but never more than this many. */
const JARAK_TERBESAR = 2;

/** Levenshtein distance, over UTF-16 units. For tests, and for programs that load the engine's modules. */
export function jarakEdit(a: string, b: string): number {
  if (a === b) return 0;
  const baris = Array.from({ length: b.length + 1 }, (_, j) => j);
  for (let i = 1; i <= a.length; i++) {
    let diagonal = i - 1;
    let kiri = i;
    for (let j = 1; j <= b.length; j++) {
      const atas = baris[j] ?? 0;
      const ganti = diagonal + (a.charCodeAt(i - 1) === b.charCodeAt(j - 1) ? 0 : 1);
      baris[j - 1] = kiri;
      kiri = Math.min(atas + 1, kiri + 1, ganti);
      diagonal = atas;
    }
    baris[b.length] = kiri;
  }
  return baris[b.length] ?? 0;
}

/**
 * The nearest candidate that is close enough to the word and not the word itself, or null. One that only
 * has other capitals is the nearest, of equally near ones the first. A swap of neighbours is one mistake.
 */
export function cariSaran(kata: string, kandidat: Iterable<string>): string | null {
  const kecil = kata.toLowerCase();
  let terdekat: string | null = null;
  let dicari = Math.min(JARAK_TERBESAR, Math.floor(kata.length / 3));
  for (const nama of kandidat) {
    if (nama === kata) continue;
    if (kecil !== kata && nama.length === kata.length && nama.toLowerCase() === kecil) return nama;
    if (dicari === 0) continue;
    const jarak = salahKetik(kata, nama, dicari);
    if (jarak > dicari) continue;
    terdekat = nama;
    dicari = jarak - 1;
  }
  return terdekat;
}

/** Whether the nearest candidate is the only one so near, and more than a number tells it from the word. */
export function apakahSaranPasti(kata: string, saran: string, kandidat: Iterable<string>): boolean {
  const tanpaAngka = (nama: string) => nama.replace(/\d+$/, "");
  if (tanpaAngka(kata) === tanpaAngka(saran)) return false;
  if (kata.toLowerCase() === saran.toLowerCase()) return true;
  const jarak = salahKetik(kata, saran, JARAK_TERBESAR);
  return [...kandidat].every(
    (nama) => nama === saran || salahKetik(kata, nama, JARAK_TERBESAR) > jarak,
  );
}

/** How many mistakes make one name of the other. Counts only up to `batas`: what is beyond it is more. */
function salahKetik(a: string, b: string, batas: number): number {
  if (Math.abs(a.length - b.length) > batas) return batas + 1;
  const beda = hurufBeda(a, b, batas);
  return beda === 2 && tertukar(a, b) ? 1 : beda;
}

/** Letters that are wrong, missing or too many, from one place in each name on. */
function hurufBeda(a: string, b: string, batas: number, dariA = 0, dariB = 0): number {
  let i = dariA;
  let j = dariB;
  while (i < a.length && a.charCodeAt(i) === b.charCodeAt(j)) {
    i++;
    j++;
  }
  if (i === a.length && j === b.length) return 0;
  if (batas === 0) return 1;
  return (
    1 +
    Math.min(
      hurufBeda(a, b, batas - 1, i + 1, j + 1),
      hurufBeda(a, b, batas - 1, i + 1, j),
      hurufBeda(a, b, batas - 1, i, j + 1),
    )
  );
}

/** Whether only two neighbours have changed places, which the fingers do in one go. */
function tertukar(a: string, b: string): boolean {
  if (a.length !== b.length) return false;
  let i = 0;
  while (a[i] === b[i]) i++;
  return a[i] === b[i + 1] && a[i + 1] === b[i] && a.slice(i + 2) === b.slice(i + 2);
}
