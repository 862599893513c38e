/** Places inside a document model: lines and columns from 1, compared by line, then column. */
import type { Posisi } from "../inti/simpul.ts";

/** Negative, zero or positive as `a` comes before, at or after `b`. */
export function banding(a: Posisi, b: Posisi): number {
  return a.baris - b.baris || a.kolom - b.kolom;
}

/** The key under which the model's sets and maps hold a position. */
export function kunciPosisi(baris: number, kolom: number): string {
  return `${baris}:${kolom}`;
}
