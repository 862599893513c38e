// "Did you mean …?": the nearest known name to a misspelled one.

import { IndeksEjaan, PANJANG_TERLAYANI } from "./indeks-ejaan.ts";

/** The names to choose from, with what rules out most of them at a glance. */
interface Kandidat {
  nama: string[];
  ciri: Int32Array;
  /** By their lower case; made when it is first asked for. */
  kecil?: Map<string, string>;
  pencarian: number;
  indeks?: IndeksEjaan;
}

/** Of every three units one may be wrong, but never more than this many. */
const JARAK_TERBESAR = 2;
/** Making the index costs about as much as this many searches without it. */
const PENCARIAN_TANPA_INDEKS = 300;

/** A collection is prepared once and searched for every unknown name, so it must not change. */
const kandidatDisiapkan = new WeakMap<object, Kandidat>();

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
  const daftar = siapkan(kandidat);
  const samaHuruf = berhurufSama(kata, daftar);
  if (samaHuruf !== null) return samaHuruf;
  const batas = Math.min(JARAK_TERBESAR, Math.floor(kata.length / 3));
  if (batas < 1) return null;
  if (kata.length <= PANJANG_TERLAYANI && ++daftar.pencarian > PENCARIAN_TANPA_INDEKS) {
    daftar.indeks ??= new IndeksEjaan(daftar.nama);
    return cariDiIndeks(kata, batas, daftar.nama, daftar.indeks);
  }
  return cariBerurutan(kata, batas, daftar);
}

/** Whether the nearest candidate is the only one so near, and more than a number tells it from the word. */
export function apakahSaranPasti(kata: string, saran: string, kandidat: Iterable<string>): boolean {
  const tanpaAngka = (nama: string) => nama.replace(/\d+$/, "");
  if (tanpaAngka(kata) === tanpaAngka(saran)) return false;
  if (kata.toLowerCase() === saran.toLowerCase()) return true;
  const jarak = jarakPendek(kata, saran, JARAK_TERBESAR);
  return siapkan(kandidat).nama.every(
    (nama) => nama === saran || jarakPendek(kata, nama, JARAK_TERBESAR) > jarak,
  );
}

function berhurufSama(kata: string, daftar: Kandidat): string | null {
  if (kata === kata.toLowerCase()) return null;
  daftar.kecil ??= new Map([...daftar.nama].reverse().map((nama) => [nama.toLowerCase(), nama]));
  const nama = daftar.kecil.get(kata.toLowerCase());
  return nama === undefined || nama === kata ? null : nama;
}

function siapkan(kandidat: Iterable<string>): Kandidat {
  let daftar = kandidatDisiapkan.get(kandidat);
  if (!daftar) {
    const nama = [...kandidat];
    daftar = { nama, ciri: Int32Array.from(nama, ciriNama), pencarian: 0 };
    kandidatDisiapkan.set(kandidat, daftar);
  }
  return daftar;
}

function cariDiIndeks(
  kata: string,
  batas: number,
  nama: readonly string[],
  indeks: IndeksEjaan,
): string | null {
  for (let jarak = 1; jarak <= batas; jarak++) {
    const nomor = indeks.cari(kata, jarak, (n) => jarakPendek(kata, nama[n], jarak) === jarak);
    if (nomor !== -1) return nama[nomor];
  }
  return null;
}

/** Looks at every name, most of them only by their `ciri`. */
function cariBerurutan(kata: string, batas: number, { nama, ciri }: Kandidat): string | null {
  const ciriKata = ciriNama(kata);
  let terdekat: string | null = null;
  let dicari = batas;
  for (let i = 0; i < nama.length && dicari > 0; i++) {
    // One edit changes the number of at most two characters.
    if (jumlahBit(ciri[i] ^ ciriKata) > 2 * dicari) continue;
    const jarak = jarakPendek(kata, nama[i], dicari);
    if (jarak === 0 || jarak > dicari) continue;
    terdekat = nama[i];
    dicari = jarak - 1;
  }
  return terdekat;
}

/** One bit for each character (modulo 32): whether it occurs an odd number of times. */
function ciriNama(nama: string): number {
  let ciri = 0;
  for (let i = 0; i < nama.length; i++) ciri ^= 1 << (nama.charCodeAt(i) & 31);
  return ciri;
}

function jumlahBit(bilangan: number): number {
  let n = bilangan - ((bilangan >>> 1) & 0x55555555);
  n = (n & 0x33333333) + ((n >>> 2) & 0x33333333);
  return Math.imul((n + (n >>> 4)) & 0x0f0f0f0f, 0x01010101) >>> 24;
}

/** Whether two neighbours have changed places, which the fingers do in one go. */
function tertukar(a: string, b: string, i: number): boolean {
  return a.charCodeAt(i) === b.charCodeAt(i + 1) && a.charCodeAt(i + 1) === b.charCodeAt(i);
}

/**
 * The edit distance when it is at most `batas` (1 or 2), else 3. Compares the texts a few times at
 * most, where the full distance compares every unit with every other.
 */
function jarakPendek(a: string, b: string, batas: number): number {
  if (a.length < b.length) return jarakPendek(b, a, batas);
  const selisih = a.length - b.length;
  if (selisih > batas) return 3;
  let awal = 0;
  let akhir = b.length;
  while (awal < akhir && a.charCodeAt(awal) === b.charCodeAt(awal)) awal++;
  while (akhir > awal && a.charCodeAt(akhir - 1 + selisih) === b.charCodeAt(akhir - 1)) akhir--;

  const sisa = akhir - awal;
  if (sisa === 0) return selisih;
  if (sisa === 1 && selisih === 0) return 1;
  if (sisa === 2 && selisih === 0 && tertukar(a, b, awal)) return 1;
  if (batas === 1) return 3;
  // What is left begins and ends with a difference. One edit goes to each end, so the rest must be
  // equal, shifted by what the edits delete or insert.
  const lanjut = awal + 1;
  const sama =
    selisih === 2
      ? potonganSama(a, lanjut, b, awal, sisa)
      : selisih === 1
        ? potonganSama(a, lanjut, b, lanjut, sisa - 1) || potonganSama(a, lanjut, b, awal, sisa - 1)
        : potonganSama(a, lanjut, b, lanjut, sisa - 2) ||
          potonganSama(a, lanjut, b, awal, sisa - 1) ||
          potonganSama(a, awal, b, lanjut, sisa - 1);
  return sama ? 2 : 3;
}

function potonganSama(
  a: string,
  awalA: number,
  b: string,
  awalB: number,
  panjang: number,
): boolean {
  for (let i = 0; i < panjang; i++) {
    if (a.charCodeAt(awalA + i) !== b.charCodeAt(awalB + i)) return false;
  }
  return true;
}
