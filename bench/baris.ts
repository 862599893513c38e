/** One measured ratio. `nilai` may be at most `batas`; `satuan` says of what it is a ratio. */
export type Baris = { nama: string; nilai: number; batas: number; satuan: string };

/** Rounds after which a median no longer moves by more than the machine's own noise. */
const PUTARAN = 15;

/**
 * The median times of several works, in milliseconds. They take turns, so that a busy moment of
 * the machine hits all of them alike; the first rounds only warm up.
 */
export function ukurBergantian(kerja: readonly (() => unknown)[], putaran = PUTARAN): number[] {
  const waktu = kerja.map((): number[] => []);
  for (let i = -3; i < putaran; i++) {
    for (const [k, jalankan] of kerja.entries()) {
      const mulai = performance.now();
      jalankan();
      if (i >= 0) waktu[k].push(performance.now() - mulai);
    }
  }
  return waktu.map((w) => w.sort((a, b) => a - b)[w.length >> 1]);
}
