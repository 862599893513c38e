/**
 * The visitors of a site. A visitor is known by a random name in a cookie; only who has saved something takes up room
 * here. The name stays until he logs in: from then on he has another one, so that whoever has slipped him the first is
 * not let in with him. The first keeps what it held. So he still has his cart when he logs in on the train, and the
 * answer doesn't reach him.
 *
 * Pages that may change what is saved take turns, so that each adds to what the one before has left.
 */
import { createHmac, randomUUID, timingSafeEqual } from "node:crypto";
import type { PemakaianSesi } from "../runtime/permintaan-lingkungan.ts";
import { GiliranSesi } from "./giliran-sesi.ts";
import type { JawabanHalaman } from "./jawaban.ts";
import { Ketukan, type Terjawab } from "./ketukan.ts";
import { RakSesi } from "./rak-sesi.ts";

/** What shows who has sent a request, and what for. */
export interface Kedatangan {
  /** The name in his cookie. */
  nama?: string;
  /** Stands for all that a form contains; absent for other requests. */
  formulir?: string;
  /** It contains a password. */
  rahasia?: boolean;
}

export interface Pengunjung {
  /** The name in the cookie; null for who has none yet. */
  nama: string | null;
  /** Every name of his begins with it. His tokens are made of it, so that open forms outlive a login and restarts. */
  benih: string;
  /** JSON text of the saved data. */
  data: string | null;
}

/** `mengubah`: the page may change what is saved, and waits until the ones before it have done so. */
export type PembukaSesi = (mengubah: boolean) => Promise<Pengunjung>;

const PANJANG_BENIH = 36;
const PANJANG_ACAK = 36;
const POLA_NAMA = /^(?:[\da-f-]{36}){1,2}$/;

export class DaftarPengunjung {
  private readonly rak = new RakSesi();
  private readonly ketukan = new Ketukan();
  private readonly giliran = new GiliranSesi();

  async layani(
    { nama: dibawa = "", formulir, rahasia }: Kedatangan,
    kerja: (buka: PembukaSesi) => Promise<JawabanHalaman>,
  ): Promise<Terjawab> {
    const nama = POLA_NAMA.test(dibawa) ? dibawa : null;
    const benih = nama?.slice(0, PANJANG_BENIH) ?? randomUUID();
    const jawab = async () => {
      let usai = () => {};
      try {
        const jawaban = await kerja(async (mengubah) => {
          if (mengubah) usai = await this.giliran.ambil(benih);
          return { nama, benih, data: nama && this.rak.baca(nama) };
        });
        return { jawaban, sesi: this.terapkan(nama, benih, jawaban.perubahan, rahasia) };
      } finally {
        usai();
      }
    };
    if (nama === null || formulir === undefined) return jawab();
    return this.ketukan.sekali(`${benih} ${formulir}`, jawab);
  }

  /** Does what the page has asked for. Gives the name that the visitor gets, or null. */
  private terapkan(
    nama: string | null,
    benih: string,
    { sesi, csrf }: PemakaianSesi = {},
    rahasia = false,
  ): string | null {
    const baru = rahasia && sesi ? benih + randomUUID() : (nama ?? benih);
    if (sesi) this.rak.tulis(baru, sesi);
    else if (sesi === null) this.rak.hapus(baru);
    return baru !== nama && (sesi || csrf) ? baru : null;
  }
}

/** Another one for each page that is made, valid as long as its visitor has a name. */
export function buatToken(
  { benih }: Pick<Pengunjung, "benih">,
  acak: string = randomUUID(),
): string {
  return acak + createHmac("sha256", benih).update(acak).digest("base64url");
}

export function tokenSah(pengunjung: Pengunjung, token: string | undefined): boolean {
  if (pengunjung.nama === null || token === undefined) return false;
  const benar = Buffer.from(buatToken(pengunjung, token.slice(0, PANJANG_ACAK)));
  const diterima = Buffer.from(token);
  return diterima.length === benar.length && timingSafeEqual(diterima, benar);
}
