/** Most works are done by then, also on a slow device. */
const SABAR_MS = 300;

/** Lets a few works run at the same time; the others wait for their turn. */
export class Antrean {
  private readonly bersamaan: number;
  private readonly tambahan: number;
  private readonly menunggu: (() => void)[] = [];
  private berjalan = 0;
  /** Of those that run, so many have done so for long. */
  private lama = 0;

  /** Whoever takes long, most often because it waits itself, holds up nobody until there are `tambahan` of them. */
  constructor(bersamaan: number, tambahan = 0) {
    this.bersamaan = bersamaan;
    this.tambahan = tambahan;
  }

  /** So many wait. */
  get panjang(): number {
    return this.menunggu.length;
  }

  async jalankan<T>(kerja: () => Promise<T>): Promise<T> {
    const giliran = this.masuk();
    if (giliran) await giliran;
    let lama = 0;
    const sabar =
      this.tambahan > 0 &&
      setTimeout(() => {
        lama = 1;
        this.lama++;
        this.panggil();
      }, SABAR_MS);
    try {
      return await kerja();
    } finally {
      if (sabar) clearTimeout(sabar);
      this.lama -= lama;
      this.keluar();
    }
  }

  /** For a work that runs and waits for others of its kind: someone else goes on in its place meanwhile. */
  async beriTempat<T>(selama: () => Promise<T>): Promise<T> {
    this.keluar();
    try {
      return await selama();
    } finally {
      await this.masuk();
    }
  }

  /** Null for who need not wait: his work begins at once. */
  private masuk(): Promise<void> | null {
    if (this.penuh) return new Promise((lanjut) => this.menunggu.push(lanjut));
    this.berjalan++;
    return null;
  }

  private keluar(): void {
    this.berjalan--;
    this.panggil();
  }

  private get penuh(): boolean {
    return this.berjalan - Math.min(this.lama, this.tambahan) >= this.bersamaan;
  }

  private panggil(): void {
    while (!this.penuh) {
      const berikut = this.menunggu.shift();
      if (!berikut) return;
      this.berjalan++;
      berikut();
    }
  }
}
