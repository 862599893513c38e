/**
 * Long work in short steps: a generator that yields wherever somebody else may have a turn. In a
 * terminal it simply runs on; inside the app everything shares its thread.
 */
export type Bertahap<Hasil> = Generator<typeof HARUS_LANJUT | undefined, Hasil>;

/** A step that ends with this may not be the last one: what the work has begun would stay half done. */
export const HARUS_LANJUT = "harus lanjut";

/** Longer than this no work keeps others waiting. */
export const GILIRAN_MS = 16;

export function sekaligus<Hasil>(kerja: Bertahap<Hasil>): Hasil {
  for (;;) {
    const { done, value } = kerja.next();
    if (done) return value;
  }
}

/** For work that somebody waits for anyhow: whatever else is due runs between the steps. */
export async function bergiliran<Hasil>(kerja: Bertahap<Hasil>): Promise<Hasil> {
  for (let mulai = performance.now(); ; ) {
    const { done, value } = kerja.next();
    if (done) return value;
    if (performance.now() - mulai < GILIRAN_MS) continue;
    await new Promise((lanjut) => setTimeout(lanjut));
    mulai = performance.now();
  }
}
