/** Lets a few works run at the same time; the others wait for their turn. */
export class Antrean {
  private readonly bersamaan: number;
  private readonly menunggu: (() => void)[] = [];
  private berjalan = 0;

  constructor(bersamaan: number) {
    this.bersamaan = bersamaan;
  }

  /** So many wait. */
  get panjang(): number {
    return this.menunggu.length;
  }

  async jalankan<T>(kerja: () => Promise<T>): Promise<T> {
    if (this.berjalan < this.bersamaan) this.berjalan++;
    else await new Promise<void>((lanjut) => this.menunggu.push(lanjut));
    try {
      return await kerja();
    } finally {
      // Whoever has waited longest takes the place.
      const berikut = this.menunggu.shift();
      if (berikut) berikut();
      else this.berjalan--;
    }
  }
}
