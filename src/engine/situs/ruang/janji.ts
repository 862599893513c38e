/**
 * Promises that a page has left behind, and that fail: "data.jalankan(…);" without "tunggu". The pages of a
 * room run at the same time, and its visitor alone shall hear that it has failed. So each promise is marked
 * with the run that has made it, and tells what goes on when its time comes.
 */
import type * as V8 from "node:v8";

const PEMILIK = Symbol("pemilik");

/** Programs can get at the mark, so it is no more than a number. */
interface JanjiBermilik extends Promise<unknown> {
  [PEMILIK]?: number;
}

const { promiseHooks } = process.getBuiltinModule("node:v8") as typeof V8;

export class JanjiHalaman {
  /** The run whose code goes on, or has done so last. */
  private kini: number | undefined;
  private readonly berjalan = new Set<number>();
  /** By run: the reasons by promise, in the order in which they were reported. */
  private readonly penolakan = new Map<number, Map<unknown, unknown>>();

  /** `saatTerlambat` hears of what fails when its page has been answered. */
  constructor(saatTerlambat: (sebab: unknown) => void) {
    promiseHooks.createHook({
      init: (janji: JanjiBermilik) => {
        janji[PEMILIK] = this.kini;
      },
      before: (janji: JanjiBermilik) => {
        this.kini = janji[PEMILIK];
      },
    });
    process.on("unhandledRejection", (sebab, janji: JanjiBermilik) => {
      const nomor = janji[PEMILIK];
      if (nomor === undefined || !this.berjalan.has(nomor)) return saatTerlambat(sebab);
      const milik = this.penolakan.get(nomor) ?? new Map();
      this.penolakan.set(nomor, milik.set(janji, sebab));
    });
    // A page may start several tasks and only then wait for each.
    process.on("rejectionHandled", (janji) => {
      for (const milik of this.penolakan.values()) milik.delete(janji);
    });
  }

  mulai(nomor: number): void {
    this.berjalan.add(nomor);
    this.kini = nomor;
  }

  /** The host calls the code of this run. */
  lanjut(nomor: number): void {
    this.kini = nomor;
  }

  /** Gives the reasons for which the run has failed unnoticed. */
  akhiri(nomor: number): readonly unknown[] {
    this.berjalan.delete(nomor);
    const milik = this.penolakan.get(nomor);
    if (!milik) return [];
    this.penolakan.delete(nomor);
    return [...milik.values()];
  }
}
