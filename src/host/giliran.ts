/** Long work of the console on the thread that it shares with the whole app. */
import { type Bertahap, bergiliran, Jeda } from "../engine/util/bertahap.ts";

export class PerintahDihentikan extends Error {
  override readonly name = "PerintahDihentikan";
}

/** The turn of one command. */
export class Giliran {
  private readonly signal: AbortSignal;
  private readonly jeda = new Jeda();

  constructor(signal: AbortSignal) {
    this.signal = signal;
  }

  selesaikan<Hasil>(kerja: Bertahap<Hasil>): Promise<Hasil> {
    return bergiliran(kerja, () => this.periksaHenti(), this.jeda);
  }

  /** Between two short pieces of work: lets the app have its turn, and ends a stopped command. */
  async napas(): Promise<void> {
    await this.jeda.ambil();
    this.periksaHenti();
  }

  private periksaHenti(): void {
    if (this.signal.aborted) throw new PerintahDihentikan();
  }
}
