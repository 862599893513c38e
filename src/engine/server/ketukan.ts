/**
 * A form can arrive twice: from a thumb that taps again before anything happens, or from a browser that
 * has lost the answer and repeats its request. Whoever wanted one coffee shall get one, so the second gets
 * the answer of the first.
 */
import type { JawabanHalaman } from "./jawaban.ts";

export interface Terjawab {
  jawaban: JawabanHalaman;
  /** The name by which the visitor is known from now on; null when it stays. */
  sesi: string | null;
}

interface Ingatan {
  terjawab: Terjawab;
  berat: number;
  /** Milliseconds since 1970. */
  sampai: number;
}

/** As long as his session. Until he sees an answer, a visitor means the same order, however long he has no connection. */
const UMUR_MS = 24 * 60 * 60_000;
/** In UTF-16 units, as the next. */
const MAKS_BERAT = 16_777_216;
/** What an answer takes besides its text. */
const BERAT_JAWABAN = 1000;
/** A page that says so has not done what the form asks for, which may be tried again. */
const STATUS_DITOLAK = 400;

export class Ketukan {
  /** By form. */
  private readonly berjalan = new Map<string, Promise<Terjawab>>();
  /** By form, and by what its visitor had seen before. The oldest first. */
  private readonly ingatan = new Map<string, Ingatan>();
  private berat = 0;

  /**
   * `formulir` stands for the visitor, his page, and all that he has filled in. `tahap` changes when he sees an answer,
   * which may be that of another form: one that is still worked on cannot have been answered, whatever it says. Null for
   * who takes no cookies, and so can't show it: what he sends after the answer he may mean once more.
   */
  async sekali(
    formulir: string,
    tahap: string | null,
    kerja: () => Promise<Terjawab>,
  ): Promise<Terjawab> {
    const dulu = this.berjalan.get(formulir);
    if (dulu) return dulu;
    const kunci = `${formulir} ${tahap}`;
    const ingatan = this.ingatan.get(kunci);
    if (ingatan && ingatan.sampai >= Date.now()) return ingatan.terjawab;
    const kini = kerja();
    this.berjalan.set(formulir, kini);
    try {
      const terjawab = await kini;
      const berhasil = terjawab.jawaban.status < STATUS_DITOLAK;
      if (berhasil && tahap !== null) this.ingat(kunci, terjawab);
      return terjawab;
    } finally {
      this.berjalan.delete(formulir);
    }
  }

  private ingat(kunci: string, { jawaban, sesi }: Terjawab): void {
    this.lupakan(kunci);
    const { status, header, perubahan } = jawaban;
    // As a text of its own: what came from a room is part of a larger piece of memory.
    const badan = String(jawaban.badan ?? "");
    const kuki = perubahan?.kuki ?? [];
    const berat = BERAT_JAWABAN + badan.length + kuki.join("").length;
    const terjawab = { jawaban: { status, header, badan, perubahan: { kuki } }, sesi };
    this.ingatan.set(kunci, { terjawab, berat, sampai: Date.now() + UMUR_MS });
    this.berat += berat;
    for (const [tertua, { sampai }] of this.ingatan) {
      if (this.berat <= MAKS_BERAT && sampai >= Date.now()) return;
      this.lupakan(tertua);
    }
  }

  private lupakan(kunci: string): void {
    const ingatan = this.ingatan.get(kunci);
    if (ingatan && this.ingatan.delete(kunci)) this.berat -= ingatan.berat;
  }
}
