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

/** So long after the answer the visitor may still see the form. What he sends later he means once more. */
const BELUM_TERLIHAT_MS = 5000;
/** Their answers take up memory, in which also the carts of all visitors are. */
const MAKS_DIINGAT = 500;
/** A page that says so has not done what the form asks for, which may be tried again. */
const STATUS_DITOLAK = 400;

export class Ketukan {
  private readonly jawaban = new Map<string, Promise<Terjawab>>();

  /** `formulir` stands for the visitor, his page, and all that he has filled in. */
  sekali(formulir: string, kerja: () => Promise<Terjawab>): Promise<Terjawab> {
    const dulu = this.jawaban.get(formulir);
    if (dulu) return dulu;
    const kini = kerja();
    this.jawaban.set(formulir, kini);
    const [tertua = ""] = this.jawaban.keys();
    if (this.jawaban.size > MAKS_DIINGAT) this.jawaban.delete(tertua);
    const lupakan = () => this.jawaban.delete(formulir);
    kini.then(({ jawaban }) => {
      if (jawaban.status >= STATUS_DITOLAK) lupakan();
      else setTimeout(lupakan, BELUM_TERLIHAT_MS).unref();
    }, lupakan);
    return kini;
  }
}
