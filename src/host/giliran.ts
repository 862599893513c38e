import { type Bertahap, GILIRAN_MS, HARUS_LANJUT } from "../engine/util/bertahap.ts";

/** Long work of the console on the thread that it shares with the whole app. */
export class PerintahDihentikan extends Error {
  override readonly name = "PerintahDihentikan";
}

/** The turn of one command on the thread that it shares with the whole app. */
export class Giliran {
  private readonly signal: AbortSignal;
  private mulai = performance.now();

  constructor(signal: AbortSignal) {
    this.signal = signal;
  }

  async selesaikan<Hasil>(kerja: Bertahap<Hasil>): Promise<Hasil> {
    for (;;) {
      const { done, value } = kerja.next();
      if (done) return value;
      await this.beriGiliran();
      if (value !== HARUS_LANJUT) this.periksaHenti();
    }
  }

  /** Between two short pieces of work: lets the app have its turn, and ends a stopped command. */
  async napas(): Promise<void> {
    await this.beriGiliran();
    this.periksaHenti();
  }

  private async beriGiliran(): Promise<void> {
    if (performance.now() - this.mulai < GILIRAN_MS) return;
    await new Promise((lanjut) => setTimeout(lanjut));
    this.mulai = performance.now();
  }

  private periksaHenti(): void {
    if (this.signal.aborted) throw new PerintahDihentikan();
  }
}
