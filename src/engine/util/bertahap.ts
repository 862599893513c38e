/**
 * Long work in short steps: a generator that yields wherever somebody else may have a turn. In a
 * terminal it simply runs on; inside the app everything shares its thread.
 */
export type Bertahap<Hasil> = Generator<undefined, Hasil>;

export function sekaligus<Hasil>(kerja: Bertahap<Hasil>): Hasil {
  for (;;) {
    const { done, value } = kerja.next();
    if (done) return value;
  }
}
