/** Long work of the console on the thread that it shares with the whole app. */
export class PerintahDihentikan extends Error {
  override readonly name = "PerintahDihentikan";
}

/** Longer than this no command keeps the app from drawing and from taking a tap. */
const GILIRAN_MS = 25;

/** The turn of one command on the thread that it shares with the whole app. */
export class Giliran {
  private readonly signal: AbortSignal;
  private mulai = performance.now();

  constructor(signal: AbortSignal) {
    this.signal = signal;
  }

  /** Between two short pieces of work: lets the app have its turn, and ends a stopped command. */
  async napas(): Promise<void> {
    if (performance.now() - this.mulai >= GILIRAN_MS) {
      await new Promise((lanjut) => setTimeout(lanjut));
      this.mulai = performance.now();
    }
    if (this.signal.aborted) throw new PerintahDihentikan();
  }
}
