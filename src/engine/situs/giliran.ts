/**
 * Which of the requests that a room was sent have begun. A page that holds the room keeps all that came
 * after it from beginning; they can be taken back and given to another room, and none ever runs in two.
 *
 * One shared number says it: the request that has begun last, or that none may begin.
 */

const DITUTUP = -1;

/** The numbers of requests go round; a room never has as many as would let them meet. */
export function nomorBerikut(nomor: number): number {
  const berikut = (nomor + 1) | 0;
  return berikut === DITUTUP ? 0 : berikut;
}

/** Whether `nomor` was given out after `lain`. */
export function sesudah(nomor: number, lain: number): boolean {
  return ((nomor - lain) | 0) > 0;
}

/** On the server's side. */
export class PembagiGiliran {
  readonly sel = new Int32Array(new SharedArrayBuffer(Int32Array.BYTES_PER_ELEMENT));

  /** What has not begun will not begin. Gives the number of the request that did so last. */
  tutup(): number {
    return Atomics.exchange(this.sel, 0, DITUTUP);
  }

  get terakhir(): number {
    return Atomics.load(this.sel, 0);
  }
}

/** On the room's side. */
export class PengambilGiliran {
  private readonly sel: Int32Array;
  private terakhir = 0;

  constructor(sel: Int32Array) {
    this.sel = sel;
  }

  /** False for a request that was taken back. */
  mulai(nomor: number): boolean {
    const { terakhir } = this;
    if (Atomics.compareExchange(this.sel, 0, terakhir, nomor) !== terakhir) return false;
    this.terakhir = nomor;
    return true;
  }

  /** `nomor` is the last one that was taken back. */
  buka(nomor: number): void {
    this.terakhir = nomor;
    Atomics.store(this.sel, 0, nomor);
  }
}
