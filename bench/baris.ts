/** One measured ratio. `nilai` may be at most `batas`; `satuan` says of what it is a ratio. */
export type Baris = { nama: string; nilai: number; batas: number; satuan: string };

/** Rounds after which a median no longer moves by more than the machine's own noise. */
const PUTARAN = 15;
/** Rounds of a comparison of growth, after those that only warm up. */
const PUTARAN_RASIO = 31;
const PEMANASAN_RASIO = 5;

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

/**
 * The time of a work as a multiple of another's: the median over rounds that do both, so that a busy
 * moment of the machine hits both alike. Each begins with a clean heap, or one would pay for what the
 * other has left behind.
 */
export function rasioWaktu(kerja: () => unknown, pembanding: () => unknown): number {
  const waktu = (satu: () => unknown): number => {
    globalThis.gc?.();
    const mulai = performance.now();
    satu();
    return performance.now() - mulai;
  };
  const rasio: number[] = [];
  for (let i = -PEMANASAN_RASIO; i < PUTARAN_RASIO; i++) {
    const satu = waktu(pembanding);
    const hasil = waktu(kerja) / satu;
    if (i >= 0) rasio.push(hasil);
  }
  return rasio.sort((a, b) => a - b)[PUTARAN_RASIO >> 1];
}
