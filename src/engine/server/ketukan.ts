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
  pengunjung: string;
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
  /** By visitor and contents, the oldest first. */
  private readonly formulir = new Map<string, Formulir>();

  /**
   * `isi` stands for the page that the form was sent from, and for all that is filled in. `dariSkrip`: a script of the
   * page has sent it, which sees the answer at once and may ask for the same again.
   */
  sekali(
    pengunjung: string,
    isi: string,
    dariSkrip: boolean,
    kerja: () => Promise<Terjawab>,
  ): Promise<Terjawab> {
    const kunci = `${pengunjung} ${isi}`;
    const dulu = this.formulir.get(kunci);
    if (dulu && Date.now() < dulu.sampai) return dulu.terjawab;
    const kini = { pengunjung, terjawab: kerja(), sampai: Infinity };
    this.formulir.delete(kunci);
    this.formulir.set(kunci, kini);
    const [tertua = ""] = this.formulir.keys();
    if (this.formulir.size > MAKS_DIINGAT) this.formulir.delete(tertua);
    kini.terjawab.then(
      ({ jawaban }) => {
        const bolehLagi = dariSkrip || jawaban.status >= STATUS_DITOLAK;
        kini.sampai = bolehLagi ? 0 : Date.now() + MENCOBA_LAGI_MS;
      },
      () => {
        kini.sampai = 0;
      },
    );
    return kini.terjawab;
  }

  /** To be called when another page has been made for him. */
  lanjut(pengunjung: string): void {
    const sampai = Date.now() + DI_JALAN_MS;
    for (const satu of this.formulir.values()) {
      const dijawab = satu.sampai < Infinity;
      if (satu.pengunjung === pengunjung && dijawab) satu.sampai = Math.min(satu.sampai, sampai);
    }
  }
}
