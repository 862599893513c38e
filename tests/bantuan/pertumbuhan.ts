import { expect } from "vitest";

/** Sixteen times the input takes a linear work 16 times as long, and a quadratic one 256 times. */
const KALI = 16;
const BATAS_RASIO = 4 * KALI;
/** A short work is repeated until it outweighs what the collector and the compiler take meanwhile. */
const CUKUP_US = 4000;
/** They spoil a round now and then, and never all of them. */
const PUTARAN = 6;

/**
 * Fails when the time of a work grows faster than its input. `ukuran` is the size of the smaller input:
 * so large that a rescan of it would outweigh everything else. V8 keeps strings and lists from 128 KB on
 * apart, which costs many times as much: works on one long text stay below that with both inputs.
 */
export function harapkanLinear(ukuran: number, kerja: (ukuran: number) => unknown): void {
  kerja(ukuran);
  let ulang = 1;
  while (waktuProsesor(() => kerja(ukuran), ulang) < CUKUP_US) ulang *= 2;
  let terbaik = Number.POSITIVE_INFINITY;
  for (let i = 0; i < PUTARAN && terbaik >= BATAS_RASIO; i++) {
    const kecil = waktuProsesor(() => kerja(ukuran), ulang);
    terbaik = Math.min(terbaik, waktuProsesor(() => kerja(KALI * ukuran), ulang) / kecil);
  }
  expect(terbaik, `waktu untuk masukan ${KALI} kali lipat`).toBeLessThan(BATAS_RASIO);
}

/** In microseconds. Other programs on the machine can stretch the time on the wall, but not this one. */
function waktuProsesor(kerja: () => unknown, ulang: number): number {
  const awal = process.cpuUsage();
  for (let i = 0; i < ulang; i++) kerja();
  const { user, system } = process.cpuUsage(awal);
  return Math.max(1, user + system);
}
