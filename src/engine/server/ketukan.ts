/**
 * A form can arrive twice: somebody taps "Pesan" again before anything happens, or his browser has lost the answer and
 * repeats the request. Whoever wanted one coffee shall get one, so the second request gets the answer of the first.
 *
 * Who has seen the answer, goes back and sends the same form again wants one more coffee. So his browser keeps the time
 * of the last answer that it has shown, in a cookie that comes with each of them: only forms with the same time are the
 * same order. An order usually redirects him, and then it is the next page that shows him the answer.
 */
import type { JawabanHalaman } from "./jawaban.ts";

export interface Terjawab {
  jawaban: JawabanHalaman;
  /** The name by which the visitor is known from now on; null when it stays. */
  sesi: string | null;
}

/** Their answers take up memory. */
const MAKS_DIINGAT = 500;
/** In bytes, with those that came in one piece of memory with it. A larger answer is soon forgotten. */
const MAKS_JAWABAN = 65_536;
const INGATAN_JAWABAN_BESAR_MS = 10_000;
/** A page that answers so has not done what the form asks for, which may be tried again. */
const STATUS_DITOLAK = 400;
/** Stands behind the time of who is on his way to the next page. */
const DIALIHKAN = "-";

export class Ketukan {
  /** The oldest first. */
  private readonly terjawab = new Map<string, Promise<Terjawab>>();

  /**
   * `formulir` stands for the visitor, his last answer, and all that the form sends.
   * `dariSkrip`: a script of the page has sent it, which sees the answer at once and may ask for the same again.
   */
  sekali(formulir: string, dariSkrip: boolean, kerja: () => Promise<Terjawab>): Promise<Terjawab> {
    const dulu = this.terjawab.get(formulir);
    if (dulu) return dulu;
    const kini = kerja();
    this.terjawab.set(formulir, kini);
    const [tertua = ""] = this.terjawab.keys();
    if (this.terjawab.size > MAKS_DIINGAT) this.terjawab.delete(tertua);
    const lupakan = () => this.terjawab.delete(formulir);
    kini.then(({ jawaban }) => {
      const { status, badan = "" } = jawaban;
      const berat = typeof badan === "string" ? badan.length : badan.buffer.byteLength;
      if (dariSkrip || status >= STATUS_DITOLAK) lupakan();
      else if (berat > MAKS_JAWABAN) setTimeout(lupakan, INGATAN_JAWABAN_BESAR_MS).unref();
    }, lupakan);
    return kini;
  }
}

/** When a browser has shown its last answer, by its cookie, in milliseconds since 1970. */
export function jawabanDilihat(kuki = ""): number {
  return Number.parseInt(kuki, 10) || 0;
}

/** Its cookie once it has got this answer to a form. */
export function sesudahFormulir(kuki: string | undefined, { header }: JawabanHalaman): string {
  return header?.location === undefined ? `${Date.now()}` : jawabanDilihat(kuki) + DIALIHKAN;
}

/** Its cookie once it has got the next page; null when that stays as it is. */
export function sesudahHalaman(kuki = ""): string | null {
  return kuki.endsWith(DIALIHKAN) ? `${Date.now()}` : null;
}
