/**
 * Memory has a limit like time. A forgotten step beside `daftar.tambah(…)` would fill a phone long
 * before the time is up, and the browser or Node.js would end with it. Where the host can measure the
 * program's memory, it is measured; in a browser what a loop may let grow is weighed.
 */
import { BatasMemori } from "./batas-tercapai.ts";
import { beratVariabel } from "./berat.ts";
import { letakDiStack } from "./evaluasi.ts";
import { type LetakDetak, PelacakPerulangan } from "./pelacak.ts";

const BATAS_MB = 256;
const BATAS = BATAS_MB * 1024 * 1024;
const JEDA_UKUR_MS = 50;
/** Weighing takes at most so small a part of the time. */
const BAGIAN_WAKTU = 5;

const sekarang = Date.now;

/** Tells whether the program holds more than so many bytes. */
export type PengukurMemori = (batas: number) => boolean;

export class PenjagaMemori {
  private readonly penuh: PengukurMemori | undefined;
  /** The names of the program's sources in stacks. */
  private readonly sumber: ReadonlySet<string>;
  private ukurLagi = sekarang() + JEDA_UKUR_MS;
  private pelacak: PelacakPerulangan<LetakDetak & { stack: string }> | null = null;

  constructor(sumber: ReadonlySet<string>, penuh?: PengukurMemori) {
    this.sumber = sumber;
    this.penuh = penuh;
  }

  /** Every tick counts now. */
  get melacak(): boolean {
    return this.pelacak !== null;
  }

  /** To be called by ticks. Returns whether `timbang` is to get the variables around. */
  periksa(kini: number): boolean {
    if (this.pelacak) this.lacak(kini, this.pelacak);
    if (kini < this.ukurLagi || this.pelacak) return false;
    if (!this.penuh) return true;
    this.ukurLagi = kini + JEDA_UKUR_MS;
    if (this.penuh(BATAS)) this.mulaiLacak(kini);
    return false;
  }

  readonly timbang = (nilai: readonly unknown[], ...lain: readonly (() => unknown)[]): void => {
    const mulai = sekarang();
    const jumlah = beratVariabel(nilai, lain);
    const kini = sekarang();
    this.ukurLagi = kini + Math.max(JEDA_UKUR_MS, (kini - mulai) * BAGIAN_WAKTU);
    if (jumlah > BATAS) this.mulaiLacak(kini);
  };

  private mulaiLacak(kini: number): void {
    this.pelacak = new PelacakPerulangan(kini);
  }

  private lacak(kini: number, pelacak: PelacakPerulangan<LetakDetak & { stack: string }>): void {
    const { stack = "" } = new Error();
    const letak = letakDiStack(stack).filter(({ nama }) => this.sumber.has(nama));
    const [{ baris } = { baris: 0 }] = letak;
    const terluar = pelacak.catat(kini, { stack, dalam: letak.length, baris });
    if (!terluar) return;
    const habis = new BatasMemori(
      `Melewati batas memori ${BATAS_MB} MB: perulangan ini terus menambah data. Apakah syaratnya pernah salah, atau "i += 1;" lupa ditulis?`,
    );
    habis.stack = terluar.stack;
    throw habis;
  }
}
