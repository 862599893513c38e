import { expect } from "vitest";

/** Eight times the input takes a linear work eight times as long, and a quadratic one 64 times. */
const KALI = 8;
const BATAS_RASIO = 3 * KALI;
/** The collector or the compiler spoils a round now and then, and never all of them. */
const PUTARAN = 6;

/**
 * Fails when the time of a work grows faster than its input. `ukuran` is the size of the smaller input:
 * so large that a rescan of it would outweigh everything else.
 */
export function harapkanLinear(ukuran: number, kerja: (ukuran: number) => unknown): void {
  kerja(ukuran);
  let terbaik = Number.POSITIVE_INFINITY;
  for (let i = 0; i < PUTARAN && terbaik > BATAS_RASIO; i++) {
    const kecil = waktuProsesor(() => kerja(ukuran));
    terbaik = Math.min(terbaik, waktuProsesor(() => kerja(KALI * ukuran)) / kecil);
  }
  expect(terbaik, `waktu untuk masukan ${KALI} kali lipat`).toBeLessThan(BATAS_RASIO);
}

/** In microseconds. Other programs on the machine can stretch the time on the wall, but not this one. */
function waktuProsesor(kerja: () => unknown): number {
  const awal = process.cpuUsage();
  kerja();
  const { user, system } = process.cpuUsage(awal);
  return Math.max(1, user + system);
}
