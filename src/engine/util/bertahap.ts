/**
 * Long work in short steps: a generator that yields wherever somebody else may have a turn. In a
 * terminal it simply runs on; inside the app everything shares its thread.
 */
export type Bertahap<Hasil> = Generator<Akhir, Hasil>;

/** How a step ends. Behind a promise the work goes on as soon as that has settled. */
type Akhir = Promise<void> | undefined;

/** Longer than this no work keeps others waiting, unless it says how long. */
const GILIRAN_MS = 16;
/** What others need in the app: time for an event, for what comes of it, and for a frame. */
const JEDA_MS = 4;

/**
 * All steps at once. Some functions that do this for others, such as `praProses` for `praProsesBertahap`,
 * are there for tests and for programs that load the engine's modules.
 */
export function sekaligus<Hasil>(kerja: Bertahap<Hasil>): Hasil {
  for (;;) {
    const { done, value } = kerja.next();
    if (done) return value;
  }
}

/**
 * Whatever else is due runs between the steps. Where the work may end, `saatJeda` can throw. `jeda` counts
 * from what the caller has already done in this turn.
 */
export async function bergiliran<Hasil>(
  kerja: Bertahap<Hasil>,
  saatJeda = () => {},
  jeda = new Jeda(),
): Promise<Hasil> {
  try {
    for (;;) {
      const { done, value } = kerja.next();
      if (done) return value;
      if (value instanceof Promise) {
        await value;
        continue;
      }
      await jeda.ambil();
      saatJeda();
    }
  } finally {
    // Work that is given up on the way tidies up, and leaves no lock and no file behind.
    kerja.return(undefined as never);
  }
}

/** Waits for a promise in the middle of work that is done in steps. */
export function* ditunggu<Hasil>(janji: Promise<Hasil>): Bertahap<Hasil> {
  let ambil = (): Hasil => {
    throw new Error("Langkah yang menunggu diambil sekaligus.");
  };
  yield janji.then(
    (hasil) => {
      ambil = () => hasil;
    },
    (galat: unknown) => {
      ambil = () => {
        throw galat;
      };
    },
  );
  return ambil();
}

/** Between two pieces of work: gives others their turn when it has been ours for long. */
export class Jeda {
  private readonly giliranMs: number;
  private mulai: number;

  constructor(giliranMs = GILIRAN_MS, mulai = performance.now()) {
    this.giliranMs = giliranMs;
    this.mulai = mulai;
  }

  get perlu(): boolean {
    return performance.now() - this.mulai >= this.giliranMs;
  }

  async ambil(): Promise<void> {
    if (!this.perlu) return;
    await new Promise<void>((lanjut) => {
      // On Node.js all that is due has its turn at once.
      if ("setImmediate" in globalThis) setImmediate(lanjut);
      else setTimeout(lanjut, JEDA_MS);
    });
    this.mulai = performance.now();
  }
}
