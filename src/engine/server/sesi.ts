/**
 * The visitors of a site. A visitor is known by a random name in a cookie; only who has saved data
 * takes up room here, so that programs that merely look at the pages push nobody out.
 *
 * Who saves data gets a new name: one that somebody else has slipped him must not let that one in after
 * he has signed in. The answer with the new name can get lost, or a second tap can be on its way, so the
 * old name goes on for a while, and leads to what was saved under it.
 *
 * Two products that are bought from one page before the first answer has arrived both come with the old
 * name. The token of that page, which nobody else has seen, tells that one visitor has sent them: they are
 * worked on one after the other, and the second finds what the first has saved.
 */
import { createHmac, randomBytes, randomUUID, timingSafeEqual } from "node:crypto";
import { KUKI_SESI, type PerubahanSesi } from "../runtime/permintaan-lingkungan.ts";
import { type Catatan, RakSesi } from "./rak-sesi.ts";

export interface Pengunjung {
  /** The name in the cookie; null for who has none yet. */
  nama: string | null;
  /** JSON text of the saved data. */
  data: string | null;
  /** What the token is made of. It stays when the name changes, so that open forms stay valid. */
  benih: string;
  token?: string;
  /** Where the data was found. */
  catatan?: Catatan;
  /** The name and the page's token that he came with. */
  tanda?: string;
  /** His browser does not know yet under which name his data is. */
  tertinggal?: boolean;
}

interface Lanjutan {
  nama: string;
  /** Milliseconds since 1970. */
  sampai: number;
}

const UMUR_DETIK = 24 * 60 * 60;
const UMUR_NAMA_LAMA_MS = 5 * 60_000;
/** A browser that comes with its old name after that time has never got the new one. */
const JAWABAN_HILANG_MS = 30_000;
const MAKS_TAK_TERPAKAI = 100;
const MAKS_LANJUTAN = 4000;
const PANJANG_ACAK = 36;
const POLA_NAMA = /^[\da-f-]{36}$/;

export class DaftarPengunjung {
  private readonly rak = new RakSesi();
  private readonly kunci = randomBytes(32);
  /** Were made for visitors whose pages have not asked for one, and are known to nobody. */
  private readonly takTerpakai: Pengunjung[] = [];
  /** By the name and the token of a form: under which name it was saved. The oldest come first. */
  private readonly lanjutan = new Map<string, Lanjutan>();
  /** By the same: the last form that is worked on. */
  private readonly berjalan = new Map<string, Promise<void>>();

  /** `token` is what a form or a script has sent along. */
  async layani<Hasil>(
    kuki: Readonly<Record<string, string>>,
    token: string | undefined,
    kerja: (pengunjung: Pengunjung) => Promise<Hasil>,
  ): Promise<Hasil> {
    const pengunjung = this.kenali(kuki, token);
    const { tanda } = pengunjung;
    if (tanda === undefined) return kerja(pengunjung);
    const hasil = (this.berjalan.get(tanda) ?? Promise.resolve()).then(() =>
      kerja(this.kenali(kuki, token)),
    );
    const usai = hasil.then(
      () => {},
      () => {},
    );
    this.berjalan.set(tanda, usai);
    await usai;
    if (this.berjalan.get(tanda) === usai) this.berjalan.delete(tanda);
    return hasil;
  }

  kenali(kuki: Readonly<Record<string, string>>, token?: string): Pengunjung {
    const nama = POLA_NAMA.test(kuki[KUKI_SESI] ?? "") ? kuki[KUKI_SESI] : null;
    if (nama === null) {
      return this.takTerpakai.pop() ?? { nama, data: null, benih: randomUUID() };
    }
    const pengunjung = this.cari(nama);
    if (!this.tokenSah(pengunjung, token)) return pengunjung;
    const tanda = `${nama} ${token}`;
    const lanjutan = this.lanjutan.get(tanda);
    const terbaru = lanjutan && lanjutan.sampai >= Date.now() ? this.cari(lanjutan.nama) : null;
    return terbaru?.catatan ? { ...terbaru, tanda, tertinggal: true } : { ...pengunjung, tanda };
  }

  /** Another one for each page that is made, valid as long as the session. */
  token(pengunjung: Pengunjung): string {
    pengunjung.token ??= this.buatToken(pengunjung, randomUUID());
    return pengunjung.token;
  }

  tokenSah(pengunjung: Pengunjung, token: string | undefined): boolean {
    if (pengunjung.nama === null || token === undefined) return false;
    const benar = Buffer.from(this.buatToken(pengunjung, token.slice(0, PANJANG_ACAK)));
    const diterima = Buffer.from(token);
    return diterima.length === benar.length && timingSafeEqual(diterima, benar);
  }

  private buatToken({ benih }: Pengunjung, acak: string): string {
    const segel = createHmac("sha256", this.kunci).update(`${benih} ${acak}`).digest("base64url");
    return acak + segel;
  }

  private cari(nama: string): Pengunjung {
    const catatan = this.rak.cari(nama);
    if (!catatan) return { nama, data: null, benih: nama };
    return { nama, data: catatan.data, benih: catatan.sesi.benih, catatan };
  }

  /** Does what the page has asked for. Gives the cookie to set, or null. */
  terapkan(pengunjung: Pengunjung, { sesi, csrf }: PerubahanSesi, aman: boolean): string | null {
    const { nama, benih, catatan } = pengunjung;
    if (sesi === null) {
      this.rak.akhiri(benih);
      return nama === null ? null : susunKuki("", 0, aman);
    }
    if (sesi !== undefined) return this.simpan(pengunjung, sesi, aman);
    const jawabanHilang = catatan && Date.now() - catatan.diganti > JAWABAN_HILANG_MS;
    if (catatan && (jawabanHilang || pengunjung.tertinggal)) {
      return this.simpan(pengunjung, catatan.data, aman);
    }
    if (nama !== null) return null;
    if (csrf) return susunKuki(benih, UMUR_DETIK, aman);
    if (this.takTerpakai.length < MAKS_TAK_TERPAKAI) this.takTerpakai.push(pengunjung);
    return null;
  }

  private simpan(
    { benih, catatan, tanda }: Pengunjung,
    data: string,
    aman: boolean,
  ): string | null {
    // He has logged out while this page was still being made for him.
    if (catatan?.sesi.berakhir) return null;
    const kini = Date.now();
    if (catatan) {
      catatan.diganti = Math.min(catatan.diganti, kini);
      catatan.sampai = Math.min(catatan.sampai, kini + UMUR_NAMA_LAMA_MS);
    }
    const baru = randomUUID();
    this.rak.taruh(baru, benih, data, kini + UMUR_DETIK * 1000);
    if (tanda !== undefined) this.catatLanjutan(tanda, baru, kini + UMUR_NAMA_LAMA_MS);
    return susunKuki(baru, UMUR_DETIK, aman);
  }

  private catatLanjutan(tanda: string, nama: string, sampai: number): void {
    this.lanjutan.delete(tanda);
    this.lanjutan.set(tanda, { nama, sampai });
    if (this.lanjutan.size <= MAKS_LANJUTAN) return;
    const [tertua = ""] = this.lanjutan.keys();
    this.lanjutan.delete(tertua);
  }
}

function susunKuki(nama: string, umur: number, aman: boolean): string {
  const kuki = `${KUKI_SESI}=${nama}; Path=/; Max-Age=${umur}; SameSite=Lax; HttpOnly`;
  return aman ? `${kuki}; Secure` : kuki;
}
