/** Lets a few works run at the same time; the others wait for their turn. */
export class Antrean {
  private bebas: number;
  private readonly menunggu: (() => void)[] = [];

  constructor(bersamaan: number) {
    this.bebas = bersamaan;
  }

  /** So many wait. */
  get panjang(): number {
    return this.menunggu.length;
  }

  async jalankan<T>(kerja: () => Promise<T>): Promise<T> {
    if (this.bebas > 0) this.bebas--;
    else await new Promise<void>((lanjut) => this.menunggu.push(lanjut));
    try {
      return await kerja();
    } finally {
      const berikut = this.menunggu.shift();
      if (berikut) berikut();
      else this.bebas++;
    }
  }
}
