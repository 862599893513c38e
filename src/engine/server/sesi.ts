/**
 * Who visits a site, and what it remembers of him: his cart, or that he has logged in.
 *
 * His cookie holds a random name, and under this name the site keeps what his pages save. When he logs in, he gets a new
 * name. So somebody who has had his phone before, and has noted the old name, is not logged in with him. What was saved
 * under the old name stays there: if the answer to his login gets lost on the train, he still has his cart.
 *
 * - He taps "Kopi" and "Teh" at once: pages that save something take turns, and he finds both in his cart.
 * - He taps "Pesan" twice: the second tap gets the answer of the first, and he has ordered once (`ketukan.ts`).
 * - Another site has him send a form without his knowing: it lacks the token that a program puts into its own forms, so
 *   `permintaan.csrfSah` is false.
 */
import { createHmac, randomUUID, timingSafeEqual } from "node:crypto";
import type { PemakaianSesi } from "../runtime/permintaan-lingkungan.ts";
import { GiliranSesi } from "./giliran-sesi.ts";
import type { JawabanHalaman } from "./jawaban.ts";
import { Ketukan, type Terjawab } from "./ketukan.ts";
import { Rak } from "./rak.ts";

/** What a request shows of who has sent it, and what for. */
export interface Kedatangan {
  /** The name in his cookie. */
  nama?: string;
  /** Stands for all that a form contains; absent for other requests. */
  formulir?: string;
  /** When he has seen the last answer to a form. Who sends the same form after the next one wants the same once more. */
  dilihat?: number;
  /** A script of the page has sent the form. It gets the answer at once, and may then send the same again. */
  dariSkrip?: boolean;
  /** It contains a password: he logs in, if the page then saves something. */
  rahasia?: boolean;
}

export interface Pengunjung {
  /** The name in the cookie; null for who has none yet. */
  nama: string | null;
  /** Every name of his begins with it. His tokens are made of it, so that open forms outlive a login and restarts. */
  benih: string;
  /** JSON text of what was saved under this name. */
  data: string | null;
}

/** `mengubah`: the page may save something, and waits until the ones before it have done so. */
export type PembukaSesi = (mengubah: boolean) => Promise<Pengunjung>;

const PANJANG_BENIH = 36;
const PANJANG_ACAK = 36;
/** A name is one or two random parts: the second came with a login. */
const POLA_NAMA = /^(?:[\da-f-]{36}){1,2}$/;

export class DaftarPengunjung {
  private readonly rak = new Rak();
  private readonly ketukan = new Ketukan();
  private readonly giliran = new GiliranSesi();

  /** `kerja` makes the page. It calls `buka` if the page wants to know who has come. */
  async layani(
    { nama: dibawa = "", formulir, dilihat = 0, dariSkrip = false, rahasia = false }: Kedatangan,
    kerja: (buka: PembukaSesi) => Promise<JawabanHalaman>,
  ): Promise<Terjawab> {
    const nama = POLA_NAMA.test(dibawa) ? dibawa : null;
    const benih = nama?.slice(0, PANJANG_BENIH) ?? randomUUID();
    const jawab = async () => {
      let akhiriGiliran = () => {};
      try {
        const jawaban = await kerja(async (mengubah) => {
          if (mengubah) akhiriGiliran = await this.giliran.ambil(benih);
          return { nama, benih, data: nama && this.rak.baca(nama) };
        });
        return { jawaban, sesi: this.terapkan(nama, benih, rahasia, jawaban.perubahan) };
      } finally {
        akhiriGiliran();
      }
    };
    // Who takes no cookies can't be known again.
    if (nama === null || formulir === undefined) return jawab();
    return this.ketukan.sekali(`${nama} ${dilihat} ${formulir}`, dariSkrip, jawab);
  }

  /**
   * Saves what the page wants to keep, or forgets it where that is null. Gives the name that the visitor gets by it, or
   * null when his own stays. He needs one also for a token (`csrf`).
   */
  private terapkan(
    nama: string | null,
    benih: string,
    rahasia: boolean,
    { sesi, csrf }: PemakaianSesi = {},
  ): string | null {
    const masuk = rahasia && !!sesi;
    const kini = masuk ? benih + randomUUID() : (nama ?? benih);
    if (sesi) this.rak.tulis(kini, sesi);
    else if (sesi === null) this.rak.hapus(kini);
    return kini !== nama && (sesi || csrf) ? kini : null;
  }
}

/** For the forms of one page. The next page gets another one; this one is valid as long as its visitor has a name. */
export function buatToken(
  { benih }: Pick<Pengunjung, "benih">,
  acak: string = randomUUID(),
): string {
  return acak + createHmac("sha256", benih).update(acak).digest("base64url");
}

/** Whether the site has given the token to this visitor. */
export function tokenSah(pengunjung: Pengunjung, token: string | undefined): boolean {
  if (pengunjung.nama === null || token === undefined) return false;
  const benar = Buffer.from(buatToken(pengunjung, token.slice(0, PANJANG_ACAK)));
  const diterima = Buffer.from(token);
  return diterima.length === benar.length && timingSafeEqual(diterima, benar);
}
