/**
 * Watches a program's room from outside. A program ends by itself at a tick that comes too late; a
 * search pattern or raw JavaScript may never come to one, and then only silence shows it.
 */
import { type BatasProgram, pesanSegmen, pesanTotal } from "./jam-program.ts";

const DETAK_MS = 100;
/** What a room gets beyond its limits: whoever can end by himself knows more to say. */
const KELONGGARAN_SEGMEN_MS = 500;
const KELONGGARAN_TOTAL_MS = 2000;

export class Penjaga {
  private readonly batas: BatasProgram;
  private readonly saatLewat: (pesan: string) => void;
  /** Counted in beats, not on the clock: none comes while the device sleeps. */
  private diamMs = 0;
  private totalMs = 0;
  private sisaMs = 0;
  private detak: ReturnType<typeof setInterval> | undefined;

  constructor(batas: BatasProgram, saatLewat: (pesan: string) => void) {
    this.batas = batas;
    this.saatLewat = saatLewat;
  }

  /** The room lives; `sisaMs` is left of what the program does at the moment. */
  dengar(sisaMs: number): void {
    this.sisaMs = sisaMs;
    this.diamMs = 0;
    this.detak ??= setInterval(() => this.periksa(), DETAK_MS);
  }

  lepas(): void {
    clearInterval(this.detak);
  }

  private periksa(): void {
    const { batasWaktuMs, batasTotalMs } = this.batas;
    this.diamMs += DETAK_MS;
    this.totalMs += DETAK_MS;
    if (batasWaktuMs > 0 && this.diamMs > this.sisaMs + KELONGGARAN_SEGMEN_MS) {
      this.saatLewat(pesanSegmen(this.batas));
    } else if (batasTotalMs > 0 && this.totalMs > batasTotalMs + KELONGGARAN_TOTAL_MS) {
      this.saatLewat(pesanTotal(this.batas));
    }
  }
}
