/**
 * A form can arrive twice: somebody taps "Pesan" again before anything happens, or his browser has lost the answer and
 * repeats the request. Whoever wanted one coffee shall get one, so the second request gets the answer of the first.
 *
 * Who has seen the answer, goes back and sends the same form again wants one more coffee. So his browser keeps the time
 * of the last answer that it has shown, in a cookie that comes with each of them: only forms with the same time are the
 * same order. An order usually redirects him, and then it is the next page that shows him the answer. It takes a moment
 * until he sees it, and meanwhile an impatient thumb still finds the form.
 */
import type { JawabanHalaman } from "./jawaban.ts";
import { Rak } from "./rak.ts";

export interface Terjawab {
  jawaban: JawabanHalaman;
  /** The name by which the visitor is known from now on; null when it stays. */
  sesi: string | null;
}

/** A page that answers so has not done what the form asks for, which may be tried again. */
const STATUS_DITOLAK = 400;
/** Stands behind the time of who is on his way to the next page, and in front of the time at which that was sent. */
const DIALIHKAN = "-";
/** Nobody has seen a page sooner, gone back and sent his form again. */
const SEJENAK_MS = 1000;

export class Ketukan {
  /** By form, until it is answered. */
  private readonly berjalan = new Map<string, Promise<Terjawab>>();
  /** JSON text. */
  private readonly terjawab = new Rak();

  /**
   * `formulir` stands for the visitor, his last answer, and all that the form sends.
   * `dariSkrip`: a script of the page has sent it, which sees the answer at once and may ask for the same again.
   */
  async sekali(
    formulir: string,
    dariSkrip: boolean,
    kerja: () => Promise<Terjawab>,
  ): Promise<Terjawab> {
    const berjalan = this.berjalan.get(formulir);
    if (berjalan) return berjalan;
    const dulu = this.terjawab.baca(formulir);
    if (dulu !== null) return JSON.parse(dulu);
    const kini = kerja();
    this.berjalan.set(formulir, kini);
    try {
      const hasil = await kini;
      const { jawaban } = hasil;
      if (!dariSkrip && jawaban.status < STATUS_DITOLAK) {
        const badan = String(jawaban.badan ?? "");
        const diingat: Terjawab = { ...hasil, jawaban: { ...jawaban, badan } };
        this.terjawab.tulis(formulir, JSON.stringify(diingat));
      }
      return hasil;
    } finally {
      this.berjalan.delete(formulir);
    }
  }
}

/** When a browser has shown its last answer, by its cookie, in milliseconds since 1970. */
export function jawabanDilihat(kuki: string | undefined): number {
  const { dilihat, dikirim } = uraikan(kuki);
  return dikirim > 0 && Date.now() - dikirim >= SEJENAK_MS ? dikirim : dilihat;
}

/** Its cookie once it has got this answer to a form. */
export function sesudahFormulir(kuki: string | undefined, { header }: JawabanHalaman): string {
  return header?.location === undefined ? `${Date.now()}` : jawabanDilihat(kuki) + DIALIHKAN;
}

/**
 * Its cookie once it has got the next page; null when that stays as it is. `berformulir`: this is the page that he has
 * sent the form from. Whoever taps "+" there may do so as quickly as he likes.
 */
export function sesudahHalaman(kuki: string | undefined, berformulir: boolean): string | null {
  const { dilihat, dialihkan, dikirim } = uraikan(kuki);
  if (!dialihkan) return null;
  const kini = Date.now();
  return dikirim === 0 && !berformulir ? dilihat + DIALIHKAN + kini : `${kini}`;
}

/** `dikirim`: when the next page was sent to him; 0 while it was not. */
function uraikan(kuki = ""): { dilihat: number; dialihkan: boolean; dikirim: number } {
  const [dilihat, dikirim] = kuki.split(DIALIHKAN);
  return {
    dilihat: Number(dilihat) || 0,
    dialihkan: dikirim !== undefined,
    dikirim: Number(dikirim) || 0,
  };
}
