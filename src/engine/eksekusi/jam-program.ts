/**
 * The clock and the timers of one run. The tick is called at the start of every loop and function
 * body; it is what stops a program that would go on for ever. Whoever has opened the program's room
 * ends what never comes to a tick.
 */
import {
  bacaFungsi,
  bacaJeda,
  CONTOH_TUNDA,
  CONTOH_ULANGI,
  JEDA_TERPANJANG_MS,
  type Panggilan,
} from "../bahasa/baca-jeda.ts";
import { BatasTercapai, BatasWaktu } from "./batas-tercapai.ts";

export interface BatasProgram {
  /** Milliseconds of one run segment; 0 or less switches the limit off. */
  batasWaktuMs: number;
  /** Milliseconds of the whole run; 0 or less switches the limit off. */
  batasTotalMs: number;
}

/** Of a timer or an interval: both are ended by the same function. */
type Pegangan = ReturnType<typeof setTimeout>;

/** Taken before any program runs, which may put functions of its own in their place. */
const sekarang = Date.now;
const { setTimeout, setInterval, clearTimeout, queueMicrotask } = globalThis;

/**
 * Reading the clock at every tick would slow a tight loop down many times over. Kept small, because
 * the next ticks may each take long.
 */
const JARAK_BACA = 16;

/** So many calls of functions are let pass beyond the limit: the loop that makes them is to be named. */
const TENGGANG_FUNGSI = 100;

/** Between two looks at whether anything is still pending. */
const JEDA_TUNGGU_MS = 10;

export class JamProgram {
  private readonly batas: BatasProgram;
  /** Gets the time whenever a tick has read it, and gives what that tick returns. */
  private readonly saatDetak: (kini: number) => boolean;
  /** Ticks read the clock each time, and not only when it may have gone on. */
  tiapDetak = false;
  /** Called before the program's code runs, for the first time or after it has waited. */
  saatLanjut: () => void = () => {};
  private segmen = sekarang();
  private awal = sekarang();
  private readonly pewaktu = new Map<number, Pegangan>();
  private idTerakhir = 0;
  /** Ticks until the clock is read again: one, unless many come within a millisecond. */
  private detakTanpaJam = 1;
  private jarakBaca = 1;
  private terakhirBaca = 0;
  private tenggangFungsi = TENGGANG_FUNGSI;
  /** Timers and intervals in the table, microtasks not yet run, and answers of the host. */
  private tertunda = 0;
  /** What a callback or a limit has thrown first. The program may have caught it, and has failed all the same. */
  private kegagalan: { galat: unknown } | null = null;
  /** Ends the wait for the program's promise, which may never settle after this. */
  private saatGagal: (galat: unknown) => void = () => {};
  /** From then on every tick throws it. */
  private tercapai: BatasTercapai | null = null;

  constructor(batas: BatasProgram, saatDetak: (kini: number) => boolean = () => false) {
    this.batas = batas;
    this.saatDetak = saatDetak;
  }

  /** The run proper begins: neither clock counts what came before. */
  mulai(): void {
    this.bukaSegmen();
    this.awal = this.segmen;
  }

  /** What is left of the run segment. */
  sisaSegmen(kini: number): number {
    return this.batas.batasWaktuMs - (kini - this.segmen);
  }

  readonly detak = (diFungsi = false): boolean => {
    if (--this.detakTanpaJam > 0) return false;
    if (this.tercapai) throw this.tercapai;
    try {
      return this.periksa(diFungsi);
    } catch (galat) {
      if (galat instanceof BatasTercapai) {
        this.tercapai = galat;
        this.gagalkan(galat);
      }
      throw galat;
    }
  };

  private periksa(diFungsi: boolean): boolean {
    const { batasWaktuMs } = this.batas;
    const kini = sekarang();
    if (kini !== this.terakhirBaca) this.jarakBaca = 1;
    else if (this.jarakBaca < JARAK_BACA) this.jarakBaca *= 2;
    this.terakhirBaca = kini;
    const lewat = batasWaktuMs > 0 && this.sisaSegmen(kini) < 0;
    if (lewat && (!diFungsi || --this.tenggangFungsi < 0)) {
      throw new BatasWaktu(pesanSegmen(this.batas), true);
    }
    this.periksaTotal(kini, "");
    const jawaban = this.saatDetak(kini);
    // Only now: past a limit every tick must throw, or a program that catches errors goes on.
    this.detakTanpaJam = this.tiapDetak || lewat ? 1 : this.jarakBaca;
    return jawaban;
  }

  /** The timer functions that the program sees. */
  fungsiPewaktu() {
    const tunda = (panggilan: unknown, lama: unknown = 0, ...argumen: unknown[]): number => {
      const fn = bacaFungsi(panggilan, CONTOH_TUNDA);
      const jeda = bacaJeda(lama);
      const id = this.daftarkan(
        setTimeout(() => {
          this.pewaktu.delete(id);
          this.panggil(fn, argumen);
          this.tertunda--;
        }, jeda),
      );
      return id;
    };
    const ulangi = (panggilan: unknown, lama: unknown = 0, ...argumen: unknown[]): number => {
      const fn = bacaFungsi(panggilan, CONTOH_ULANGI);
      const jeda = bacaJeda(lama);
      return this.daftarkan(setInterval(() => this.panggil(fn, argumen), Math.max(1, jeda)));
    };
    const batalkan = (id: unknown): void => {
      if (typeof id !== "number" || !this.pewaktu.has(id)) return;
      clearTimeout(this.pewaktu.get(id));
      this.pewaktu.delete(id);
      this.tertunda--;
    };
    return {
      setTimeout: tunda,
      setInterval: ulangi,
      setImmediate: (fn: unknown, ...argumen: unknown[]) => tunda(fn, 0, ...argumen),
      clearTimeout: batalkan,
      clearInterval: batalkan,
      clearImmediate: batalkan,
      queueMicrotask: (panggilan: unknown): void => {
        const fn = bacaFungsi(panggilan, "antre_mikrotugas(() => { … })");
        this.tertunda++;
        queueMicrotask(() => {
          this.panggil(fn, []);
          this.tertunda--;
        });
      },
    };
  }

  /** Something that the run has begun goes on, or has failed without being noticed. */
  get belumSelesai(): boolean {
    return this.tertunda > 0 || this.kegagalan !== null;
  }

  /** For a room that outlives the run: stops its timers, and at its next tick whatever still runs. */
  akhiri(): void {
    for (const pegangan of this.pewaktu.values()) clearTimeout(pegangan);
    this.pewaktu.clear();
    this.awal = Number.NEGATIVE_INFINITY;
    this.detakTanpaJam = 1;
  }

  /** The run does not end before the host has answered; time spent waiting is no run segment. */
  async nantikan<T>(jawaban: T): Promise<Awaited<T>> {
    this.tertunda++;
    try {
      return await jawaban;
    } finally {
      this.bukaSegmen();
      this.tertunda--;
    }
  }

  /**
   * Waits for a promise of the program, but no longer than the run may take and only until a
   * callback fails.
   */
  async tungguNilai(janji: PromiseLike<unknown>): Promise<unknown> {
    const { batasTotalMs } = this.batas;
    let lepas = () => {};
    const penghenti = new Promise<never>((_, tolak) => {
      this.saatGagal = tolak;
      if (this.kegagalan) tolak(this.kegagalan.galat);
      // Without a limit too: a host that has no timer left would end the program as if it were done.
      const sisa =
        batasTotalMs > 0 ? batasTotalMs - (sekarang() - this.awal) : Number.POSITIVE_INFINITY;
      const pegangan = setTimeout(
        () => tolak(new BatasWaktu(pesanTotal(this.batas))),
        Math.min(Math.max(0, sisa), JEDA_TERPANJANG_MS),
      );
      lepas = () => clearTimeout(pegangan);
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
      const jeda = this.tertunda > 0 ? JEDA_TUNGGU_MS : 0;
      await new Promise((lanjut) => setTimeout(lanjut, jeda));
      this.periksaTotal(sekarang(), this.tertunda > 0 ? " (masih ada timer aktif)" : "");
      if (this.kegagalan) throw this.kegagalan.galat;
      sepi = this.tertunda > 0 ? 0 : sepi + 1;
    }
  }

  private daftarkan(pegangan: Pegangan): number {
    const id = ++this.idTerakhir;
    this.tertunda++;
    this.pewaktu.set(id, pegangan);
    return id;
  }

  private bukaSegmen(): void {
    this.segmen = sekarang();
    this.tenggangFungsi = TENGGANG_FUNGSI;
    this.saatLanjut();
  }

  private panggil(fn: Panggilan, argumen: readonly unknown[]): void {
    this.bukaSegmen();
    try {
      fn(...argumen);
    } catch (galat) {
      this.gagalkan(galat);
    }
  }

  private gagalkan(galat: unknown): void {
    this.kegagalan ??= { galat };
    this.saatGagal(galat);
  }

  private periksaTotal(kini: number, catatan: string): void {
    const { batasTotalMs } = this.batas;
    if (batasTotalMs > 0 && kini - this.awal > batasTotalMs) {
      throw new BatasWaktu(pesanTotal(this.batas) + catatan);
    }
  }
}

export function pesanSegmen({ batasWaktuMs }: BatasProgram): string {
  return `Melewati batas waktu eksekusi ${batasWaktuMs} ms (perulangan atau rekursi tak berujung?)`;
}

export function pesanTotal({ batasTotalMs }: BatasProgram): string {
  return `Melewati batas waktu total ${batasTotalMs} ms`;
}
