/**
 * Memory has a limit like time. A forgotten step beside `daftar.tambah(…)` would fill a phone long
 * before the time is up, and the browser or Node.js would end with it. Where the host can measure the
 * program's memory, it is measured; in a browser what a loop may let grow is weighed.
 */
import { berat } from "./berat.ts";
import { letakDiStack } from "./evaluasi.ts";

const BATAS_MB = 256;
const BATAS = BATAS_MB * 1024 * 1024;
const JEDA_UKUR_MS = 50;
/** Weighing takes at most so small a part of the time. */
const BAGIAN_WAKTU = 5;
/**
 * So long a program past its limit goes on, and its ticks tell which loops still begin new rounds. The
 * outermost of them is the one that has no end, those inside it come to theirs.
 */
const LACAK_MS = 30;
/** On a busy device that time may pass without a single round. */
const MIN_LACAK = 20;

const sekarang = Date.now;

export class BatasMemori extends Error {
  override readonly name = "BatasMemori";
}

/** Tells whether the program holds more than so many bytes. */
export type PengukurMemori = (batas: number) => boolean;

export class PenjagaMemori {
  private readonly penuh: PengukurMemori | undefined;
  /** The names of the program's sources in stacks. */
  private readonly sumber: ReadonlySet<string>;
  private ukurLagi = sekarang() + JEDA_UKUR_MS;
  private lacakSampai = 0;
  private jumlahLacak = 0;
  private terluar: { stack: string; dalam: number; baris: number } | null = null;
  private habis: BatasMemori | null = null;

  constructor(sumber: ReadonlySet<string>, penuh?: PengukurMemori) {
    this.sumber = sumber;
    this.penuh = penuh;
  }

  /** Every tick counts now. */
  get melacak(): boolean {
    return this.lacakSampai > 0;
  }

  /** To be called by ticks. Returns whether `timbang` is to get the variables around. */
  periksa(kini: number): boolean {
    if (this.melacak) this.lacak(kini);
    if (kini < this.ukurLagi || this.melacak) return false;
    if (!this.penuh) return true;
    this.ukurLagi = kini + JEDA_UKUR_MS;
    if (this.penuh(BATAS)) this.mulaiLacak(kini);
    return false;
  }

  readonly timbang = (nilai: readonly unknown[], ...lain: readonly (() => unknown)[]): void => {
    const mulai = sekarang();
    const dilihat = new Set<unknown>();
    let jumlah = 0;
    for (const baca of [...nilai.map((satu) => () => satu), ...lain]) {
      try {
        jumlah += berat(baca(), dilihat);
      } catch {
        // A variable that has no value yet, or an object that lets nobody look at it.
      }
    }
    const kini = sekarang();
    this.ukurLagi = kini + Math.max(JEDA_UKUR_MS, (kini - mulai) * BAGIAN_WAKTU);
    if (jumlah > BATAS) this.mulaiLacak(kini);
  };

  private mulaiLacak(kini: number): void {
    this.lacakSampai = kini + LACAK_MS;
  }

  private lacak(kini: number): void {
    if (this.habis) throw this.habis;
    const { stack = "" } = new Error();
    const letak = letakDiStack(stack).filter(({ nama }) => this.sumber.has(nama));
    const [{ baris } = { baris: 0 }] = letak;
    const { terluar } = this;
    const lebihLuar =
      !terluar ||
      letak.length < terluar.dalam ||
      (letak.length === terluar.dalam && baris < terluar.baris);
    if (lebihLuar) this.terluar = { stack, dalam: letak.length, baris };
    if (++this.jumlahLacak < MIN_LACAK || kini < this.lacakSampai) return;
    this.habis = new BatasMemori(
      `Melewati batas memori ${BATAS_MB} MB: perulangan ini terus menambah data. Apakah syaratnya pernah salah, atau "i += 1;" lupa ditulis?`,
    );
    this.habis.stack = this.terluar?.stack;
    throw this.habis;
  }
}
