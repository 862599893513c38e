/**
 * Finds the loop that has no end. Past its limit a program goes on for a moment, and its ticks tell which
 * loops still begin new rounds. The outermost of them is the one, those inside it come to their ends.
 */

export interface LetakDetak {
  /** How many calls deep. */
  dalam: number;
  baris: number;
}

const LACAK_MS = 30;
/** On a busy device that time may pass without a single round. */
const MIN_LACAK = 20;

export class PelacakPerulangan<Letak extends LetakDetak> {
  private readonly sampai: number;
  private jumlah = 0;
  private terluar: Letak | null = null;

  constructor(kini: number) {
    this.sampai = kini + LACAK_MS;
  }

  /** To be called by every tick. Returns the loop's place once it is known. */
  catat(kini: number, letak: Letak): Letak | null {
    const { terluar } = this;
    const lebihLuar =
      !terluar ||
      letak.dalam < terluar.dalam ||
      (letak.dalam === terluar.dalam && letak.baris < terluar.baris);
    if (lebihLuar) this.terluar = letak;
    return ++this.jumlah < MIN_LACAK || kini < this.sampai ? null : this.terluar;
  }
}
