/** Places inside a document model: lines and columns from 1, compared by line, then column. */
import type { Posisi } from "../../inti/simpul.ts";

/** Negative, zero or positive as `a` comes before, at or after `b`. */
export function banding(a: Posisi, b: Posisi): number {
  return a.baris - b.baris || a.kolom - b.kolom;
}

/** The key under which the model's sets and maps hold a position. */
export function kunciPosisi(baris: number, kolom: number): string {
  return `${baris}:${kolom}`;
}

/** How many of a list's items, which are in the order of the text, stand at a position or before it. */
export function jumlahSampai<T>(
  daftar: readonly T[],
  posisi: Posisi,
  letak: (satu: T) => Posisi,
): number {
  let rendah = 0;
  let tinggi = daftar.length;
  while (rendah < tinggi) {
    const tengah = (rendah + tinggi) >> 1;
    if (banding(letak(daftar[tengah]), posisi) <= 0) rendah = tengah + 1;
    else tinggi = tengah;
  }
  return rendah;
}
