/**
 * What a room is at, in numbers that the server can read while a page holds the room: which of the
 * requests that were sent there has begun last, and which page has gone on last. What has not begun can
 * be taken back and given to another room, and never runs in two.
 */

const DIMULAI = 0;
const BERJALAN = 1;
const JUMLAH_SEL = 2;
/** In place of the request that has begun last: none may begin. */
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
  readonly sel = new Int32Array(new SharedArrayBuffer(JUMLAH_SEL * Int32Array.BYTES_PER_ELEMENT));

  /** What has not begun will not begin. Gives the number of the request that did so last. */
  tutup(): number {
    return Atomics.exchange(this.sel, DIMULAI, DITUTUP);
  }

  get terakhir(): number {
    return Atomics.load(this.sel, DIMULAI);
  }

  /** The page that holds the room, should one do so. */
  get berjalan(): number {
    return Atomics.load(this.sel, BERJALAN);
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
    if (Atomics.compareExchange(this.sel, DIMULAI, terakhir, nomor) !== terakhir) return false;
    this.terakhir = nomor;
    return true;
  }

  /** This page's code is about to run, for the first time or after it has waited. */
  lanjut(nomor: number): void {
    Atomics.store(this.sel, BERJALAN, nomor);
  }

  /** `nomor` is the last one that was taken back. */
  buka(nomor: number): void {
    this.terakhir = nomor;
    Atomics.store(this.sel, DIMULAI, nomor);
  }
}
