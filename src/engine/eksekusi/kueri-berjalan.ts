/**
 * The queries of one program that are on their way to the database. A visitor whose order has failed orders again, and
 * must not get everything twice: when a program fails, its queries that have no answer yet are called off.
 */
import type { GalatProgram } from "./pesan.ts";

/** Far longer than it takes to call a query off. The app's way to the device may be interrupted. */
const BATAS_TARIK_MS = 1000;
const MUNGKIN_TERSIMPAN =
  "Perubahan basis data yang berjalan saat itu mungkin tersimpan: periksa isinya sebelum mengulang";

export class KueriBerjalan {
  private readonly penghenti = new AbortController();
  private readonly semua = new Set<Promise<unknown>>();

  /** Whoever runs the queries listens to it, and fails for each that has changed nothing. */
  get signal(): AbortSignal {
    return this.penghenti.signal;
  }

  async ikuti<Hasil>(kueri: Promise<Hasil>): Promise<Hasil> {
    this.semua.add(kueri);
    try {
      return await kueri;
    } finally {
      this.semua.delete(kueri);
    }
  }

  /** Calls them off. Gives the program's error, which also tells of a change that could not be stopped any more. */
  async tarik(gagal: GalatProgram): Promise<GalatProgram> {
    this.penghenti.abort();
    if (this.semua.size === 0 || (await this.semuaDitarik())) return gagal;
    return { ...gagal, pesan: `${gagal.pesan}. ${MUNGKIN_TERSIMPAN}` };
  }

  private semuaDitarik(): Promise<boolean> {
    return new Promise((lanjut) => {
      const batas = setTimeout(lanjut, BATAS_TARIK_MS, false);
      void Promise.allSettled(this.semua).then((hasil) => {
        clearTimeout(batas);
        lanjut(hasil.every(({ status }) => status === "rejected"));
      });
    });
  }
}
