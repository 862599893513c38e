/**
 * The clock and the timers of one run. The tick is called at the start of every loop and function
 * body; it is what stops a program that would go on for ever.
 */

export class BatasWaktu extends Error {
  override readonly name = "BatasWaktu";
}

export class Dihentikan extends Error {
  override readonly name = "Dihentikan";
  constructor() {
    super("Dihentikan oleh pengguna");
  }
}

export interface BatasProgram {
  /** Milliseconds of one run segment; 0 or less switches the limit off. */
  batasWaktuMs: number;
  /** Milliseconds of the whole run; 0 or less switches the limit off. */
  batasTotalMs: number;
  signal?: AbortSignal;
}

type Panggilan = (...argumen: unknown[]) => unknown;

interface Pewaktu {
  jenis: "t" | "i";
  pegangan: ReturnType<typeof setTimeout>;
}

/** Taken before any program runs: a program may put a function of its own in its place. */
const sekarang = Date.now;

/**
 * Reading the clock at every tick would slow a tight loop down many times over. Kept small, because
 * the next ticks may each take long.
 */
const JARAK_BACA = 16;

/** Between two looks at whether anything is still pending. */
const JEDA_TUNGGU_MS = 10;

/** Hosts run a timer with a longer delay at once. */
const JEDA_TERPANJANG_MS = 2_147_483_647;

export class JamProgram {
  private readonly batas: BatasProgram;
  private segmen = sekarang();
  private awal = sekarang();
  private henti = false;
  private readonly pewaktu = new Map<number, Pewaktu>();
  private idTerakhir = 0;
  /** Ticks until the clock is read again: one, unless many come within a millisecond. */
  private detakTanpaJam = 1;
  private jarakBaca = 1;
  private terakhirBaca = 0;
  /** Timers and intervals in the table, microtasks not yet run, and answers of the host. */
  private tertunda = 0;
  private galatPanggilan: { galat: unknown } | null = null;
  /** Ends the wait for the program's promise, which may never settle after this. */
  private saatGalatPanggilan: (galat: unknown) => void = () => {};

  constructor(batas: BatasProgram) {
    this.batas = batas;
  }

  /** The run proper begins: neither clock counts what came before. */
  mulai(): void {
    this.segmen = sekarang();
    this.awal = this.segmen;
  }

  readonly detak = (): void => {
    const { batasWaktuMs, signal } = this.batas;
    if (this.henti || signal?.aborted) throw new Dihentikan();
    if (--this.detakTanpaJam > 0) return;
    const kini = sekarang();
    if (kini !== this.terakhirBaca) this.jarakBaca = 1;
    else if (this.jarakBaca < JARAK_BACA) this.jarakBaca *= 2;
    this.terakhirBaca = kini;
    if (batasWaktuMs > 0 && kini - this.segmen > batasWaktuMs) {
      throw new BatasWaktu(
        `Melewati batas waktu eksekusi ${batasWaktuMs} ms (perulangan atau rekursi tak berujung?)`,
      );
    }
    this.periksaTotal(kini, "");
    // Only now: past a limit every tick must throw, or a program that catches errors goes on.
    this.detakTanpaJam = this.jarakBaca;
  };

  /** The timer functions that the program sees. */
  fungsiPewaktu() {
    const setTimeout = (fn: unknown, jeda = 0, ...argumen: unknown[]): number => {
      if (!adalahFungsi(fn)) throw new TypeError("setTimeout: argumen pertama harus fungsi");
      const id = this.daftarkan("t", () =>
        globalThis.setTimeout(() => {
          this.pewaktu.delete(id);
          this.panggil(fn, argumen);
          this.tertunda--;
        }, jeda),
      );
      return id;
    };
    const setInterval = (fn: unknown, jeda = 0, ...argumen: unknown[]): number => {
      if (!adalahFungsi(fn)) throw new TypeError("setInterval: argumen pertama harus fungsi");
      return this.daftarkan("i", () =>
        globalThis.setInterval(() => this.panggil(fn, argumen), Math.max(1, jeda)),
      );
    };
    const batalkan = (id: unknown): void => {
      const entri = typeof id === "number" ? this.pewaktu.get(id) : undefined;
      if (typeof id !== "number" || !entri) return;
      hentikan(entri);
      this.pewaktu.delete(id);
      this.tertunda--;
    };
    return {
      setTimeout,
      setInterval,
      setImmediate: (fn: unknown, ...argumen: unknown[]) => setTimeout(fn, 0, ...argumen),
      clearTimeout: batalkan,
      clearInterval: batalkan,
      clearImmediate: batalkan,
      queueMicrotask: (fn: unknown): void => {
        if (!adalahFungsi(fn)) throw new TypeError("queueMicrotask: argumen harus fungsi");
        this.tertunda++;
        globalThis.queueMicrotask(() => {
          this.panggil(fn, []);
          this.tertunda--;
        });
      },
    };
  }

  /** The run has ended: nothing that it still does counts. */
  get berakhir(): boolean {
    return this.henti;
  }

  /** The run does not end before the host has answered; time spent waiting is no run segment. */
  async nantikan(jawaban: unknown): Promise<unknown> {
    this.tertunda++;
    try {
      return await jawaban;
    } finally {
      this.segmen = sekarang();
      this.tertunda--;
    }
  }

  /**
   * Waits for a promise of the program, but no longer than the run may take and only until a
   * callback fails.
   */
  async tungguNilai(janji: PromiseLike<unknown>): Promise<unknown> {
    const { signal, batasTotalMs } = this.batas;
    let lepas = () => {};
    const penghenti = new Promise<never>((_, tolak) => {
      const hentikanSaja = () => tolak(new Dihentikan());
      if (signal?.aborted) hentikanSaja();
      signal?.addEventListener("abort", hentikanSaja, { once: true });
      this.saatGalatPanggilan = tolak;
      // Without a limit too: a host that has no timer left would end the program as if it were done.
      const sisa =
        batasTotalMs > 0 ? batasTotalMs - (sekarang() - this.awal) : Number.POSITIVE_INFINITY;
      const pegangan = globalThis.setTimeout(
        () => tolak(this.galatTotal("")),
        Math.min(Math.max(0, sisa), JEDA_TERPANJANG_MS),
      );
      lepas = () => {
        signal?.removeEventListener("abort", hentikanSaja);
        globalThis.clearTimeout(pegangan);
      };
    });
    try {
      return await Promise.race([janji, penghenti]);
    } finally {
      lepas();
    }
  }

  /** Returns when nothing is pending any more, or throws what a callback threw. */
  async tungguSelesai(): Promise<void> {
    for (let sepi = 0; sepi < 2; ) {
      await this.jeda(this.tertunda > 0 ? JEDA_TUNGGU_MS : 0);
      this.periksaTotal(sekarang(), this.tertunda > 0 ? " (masih ada timer aktif)" : "");
      if (this.galatPanggilan) throw this.galatPanggilan.galat;
      sepi = this.tertunda > 0 ? 0 : sepi + 1;
    }
  }

  /** Whatever of the program still runs after this stops at its next tick. */
  akhiri(): void {
    this.henti = true;
    for (const entri of this.pewaktu.values()) hentikan(entri);
    this.pewaktu.clear();
    this.tertunda = 0;
  }

  private jeda(ms: number): Promise<void> {
    const { signal } = this.batas;
    return new Promise((lanjut, tolak) => {
      const hentikanSaja = () => {
        globalThis.clearTimeout(pegangan);
        tolak(new Dihentikan());
      };
      const pegangan = globalThis.setTimeout(() => {
        signal?.removeEventListener("abort", hentikanSaja);
        lanjut();
      }, ms);
      if (signal?.aborted) hentikanSaja();
      else signal?.addEventListener("abort", hentikanSaja, { once: true });
    });
  }

  private daftarkan(jenis: Pewaktu["jenis"], mulai: () => Pewaktu["pegangan"]): number {
    const id = ++this.idTerakhir;
    this.tertunda++;
    this.pewaktu.set(id, { jenis, pegangan: mulai() });
    return id;
  }

  private panggil(fn: Panggilan, argumen: readonly unknown[]): void {
    this.segmen = sekarang();
    try {
      fn(...argumen);
    } catch (galat) {
      this.galatPanggilan ??= { galat };
      this.saatGalatPanggilan(galat);
    }
  }

  private periksaTotal(kini: number, catatan: string): void {
    const { batasTotalMs } = this.batas;
    if (batasTotalMs > 0 && kini - this.awal > batasTotalMs) throw this.galatTotal(catatan);
  }

  private galatTotal(catatan: string): BatasWaktu {
    return new BatasWaktu(`Melewati batas waktu total ${this.batas.batasTotalMs} ms${catatan}`);
  }
}

function adalahFungsi(nilai: unknown): nilai is Panggilan {
  return typeof nilai === "function";
}

function hentikan({ jenis, pegangan }: Pewaktu): void {
  if (jenis === "t") globalThis.clearTimeout(pegangan);
  else globalThis.clearInterval(pegangan);
}
