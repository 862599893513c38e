/**
 * A form can arrive twice: somebody taps "Pesan" again before anything happens, or his browser has lost the answer and
 * repeats the request. Whoever wanted one coffee shall get one, so the second request gets the answer of the first.
 *
 * That holds until he has seen what became of his form. The site learns it when he opens the next page, to which an
 * order usually redirects him. If he then goes back and sends the same form again, he wants one more.
 */
import type { JawabanHalaman } from "./jawaban.ts";

export interface Terjawab {
  jawaban: JawabanHalaman;
  /** The name by which the visitor is known from now on; null when it stays. */
  sesi: string | null;
}

interface Formulir {
  /** Stands for the page that it was sent from, and for all that is filled in. */
  isi: string;
  terjawab: Promise<Terjawab>;
  /** Until then the same form is the same order. In milliseconds since 1970; Infinity until it is answered. */
  sampai: number;
}

/** So long somebody without a connection tries again. */
const MENCOBA_LAGI_MS = 5 * 60_000;
/** So long the next page can be on its way to a phone that still shows the form. */
const DI_JALAN_MS = 5000;
/** Their answers take up memory. */
const MAKS_DIINGAT = 500;
/** A page that answers so has not done what the form asks for, which may be tried again. */
const STATUS_DITOLAK = 400;

export class Ketukan {
  /** The last form of each visitor. */
  private readonly terakhir = new Map<string, Formulir>();

  /** `dariSkrip`: a script of the page has sent it, which sees the answer at once and may ask for the same again. */
  sekali(
    pengunjung: string,
    isi: string,
    dariSkrip: boolean,
    kerja: () => Promise<Terjawab>,
  ): Promise<Terjawab> {
    const dulu = this.terakhir.get(pengunjung);
    if (dulu?.isi === isi && Date.now() < dulu.sampai) return dulu.terjawab;
    const formulir = { isi, terjawab: kerja(), sampai: Infinity };
    this.terakhir.delete(pengunjung);
    this.terakhir.set(pengunjung, formulir);
    const [terlama = ""] = this.terakhir.keys();
    if (this.terakhir.size > MAKS_DIINGAT) this.terakhir.delete(terlama);
    formulir.terjawab.then(
      ({ jawaban }) => {
        const boleh = dariSkrip || jawaban.status >= STATUS_DITOLAK;
        formulir.sampai = boleh ? 0 : Date.now() + MENCOBA_LAGI_MS;
      },
      () => {
        formulir.sampai = 0;
      },
    );
    return formulir.terjawab;
  }

  /** To be called when another page has been made for him. */
  lanjut(pengunjung: string): void {
    const formulir = this.terakhir.get(pengunjung);
    if (!formulir || formulir.sampai === Infinity) return;
    formulir.sampai = Math.min(formulir.sampai, Date.now() + DI_JALAN_MS);
  }
}
