/**
 * Generated JavaScript carries the Kawung line of each statement as a comment at the start of the
 * statement's first line. Once a program's text is complete, the comments come out again and leave
 * a line map, by which an error in the running JavaScript is traced back to its Kawung line.
 */
import { type Bertahap, sekaligus } from "../util/bertahap.ts";

/**
 * `kode` has as many lines as `peta` has entries; `peta[i]` is the Kawung line (from 1) of generated line
 * i + 1. Lines are those that a JavaScript engine counts: a text or raw code may hold a line end that is
 * none for Kawung.
 */
export type KodeBerpeta = { kode: string; peta: number[] };

const AWAL_PENANDA = "/*@kwg-baris:";
const AKHIR_PENANDA = "*/";
const BARIS_PER_LANGKAH = 1000;
/** What ends a line for a JavaScript engine besides a line feed. */
const AKHIR_BARIS_LAIN = /\r(?!\n)|[\u2028\u2029]/g;

export function penanda(baris: number): string {
  return AWAL_PENANDA + baris + AKHIR_PENANDA;
}

export function ekstrakPetaBaris(kode: string): KodeBerpeta {
  return sekaligus(petaBarisBertahap(kode));
}

/** One marker is taken from the start of each line; one that stands elsewhere is an ordinary comment. */
export function* petaBarisBertahap(kode: string): Bertahap<KodeBerpeta> {
  const peta: number[] = [];
  let bersih = "";
  let baris = 1;
  /** Where the text that is not copied yet begins: unmarked lines are copied together. */
  let sisa = 0;
  let awal = 0;
  const adaAkhirLain = kode.search(AKHIR_BARIS_LAIN) >= 0;
  for (;;) {
    const akhir = akhirPenanda(kode, awal);
    if (akhir > 0) {
      baris = Number(kode.slice(awal + AWAL_PENANDA.length, akhir - AKHIR_PENANDA.length));
      bersih += kode.slice(sisa, awal);
      sisa = akhir;
    }
    peta.push(baris);
    if (peta.length % BARIS_PER_LANGKAH === 0) yield;
    const lf = kode.indexOf("\n", awal);
    if (adaAkhirLain) {
      const isi = kode.slice(awal, lf < 0 ? kode.length : lf + 1);
      for (const _ of isi.matchAll(AKHIR_BARIS_LAIN)) peta.push(baris);
    }
    if (lf < 0) return { kode: bersih + kode.slice(sisa), peta };
    awal = lf + 1;
  }
}

/**
 * The Kawung line of a generated line (from 1); lines outside the map count as its first or last.
 * For tests, and for programs that load the engine's modules.
 */
export function cariBarisIndo(peta: readonly number[], baris: number): number | null {
  if (peta.length === 0 || !Number.isInteger(baris)) return null;
  return peta[Math.min(Math.max(baris - 1, 0), peta.length - 1)] ?? null;
}

/** The index after the marker that begins at `awal`, or -1 when none does. */
function akhirPenanda(kode: string, awal: number): number {
  if (!kode.startsWith(AWAL_PENANDA, awal)) return -1;
  const angka = awal + AWAL_PENANDA.length;
  let i = angka;
  while (kode.charCodeAt(i) >= 48 && kode.charCodeAt(i) <= 57) i++;
  return i > angka && kode.startsWith(AKHIR_PENANDA, i) ? i + AKHIR_PENANDA.length : -1;
}
