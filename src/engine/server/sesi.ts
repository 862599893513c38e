/**
 * The visitors of a site. A visitor is known by a random name in a cookie; only who has saved data
 * takes up room here, so that programs that merely look at the pages push nobody out.
 *
 * Who saves data gets a new name: one that somebody else has slipped him must not let that one in after
 * he has signed in. The answer with the new name can get lost, or a second tap can be on its way, so the
 * old name goes on for a while, and leads to what was saved under it.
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
}

const UMUR_DETIK = 24 * 60 * 60;
const UMUR_NAMA_LAMA_MS = 5 * 60_000;
/** A browser that comes with its old name after that time has never got the new one. */
const JAWABAN_HILANG_MS = 30_000;
const MAKS_TAK_TERPAKAI = 100;
const POLA_NAMA = /^[\da-f-]{36}$/;

export class DaftarPengunjung {
  private readonly rak = new RakSesi();
  private readonly kunci = randomBytes(32);
  /** Were made for visitors whose pages have not asked for one, and are known to nobody. */
  private readonly takTerpakai: Pengunjung[] = [];

  kenali(kuki: Readonly<Record<string, string>>): Pengunjung {
    const nama = POLA_NAMA.test(kuki[KUKI_SESI] ?? "") ? kuki[KUKI_SESI] : null;
    const catatan = nama === null ? undefined : this.rak.cari(nama);
    if (nama === null) {
      return this.takTerpakai.pop() ?? { nama, data: null, benih: randomUUID() };
    }
    if (!catatan) return { nama, data: null, benih: nama };
    return { nama, data: catatan.data, benih: catatan.sesi.benih, catatan };
  }

  token(pengunjung: Pengunjung): string {
    pengunjung.token ??= createHmac("sha256", this.kunci)
      .update(pengunjung.benih)
      .digest("base64url");
    return pengunjung.token;
  }

  tokenSah(pengunjung: Pengunjung, token: string | undefined): boolean {
    if (pengunjung.nama === null || token === undefined) return false;
    const [diterima, benar] = [Buffer.from(token), Buffer.from(this.token(pengunjung))];
    return diterima.length === benar.length && timingSafeEqual(diterima, benar);
  }

  /** Does what the page has asked for. Gives the cookie to set, or null. */
  terapkan(pengunjung: Pengunjung, { sesi, csrf }: PerubahanSesi, aman: boolean): string | null {
    const { nama, benih, catatan } = pengunjung;
    if (sesi === null) {
      this.rak.akhiri(benih);
      return nama === null ? null : susunKuki("", 0, aman);
    }
    if (sesi !== undefined) return this.simpan(pengunjung, sesi, aman);
    if (catatan && Date.now() - catatan.diganti > JAWABAN_HILANG_MS) {
      return this.simpan(pengunjung, catatan.data, aman);
    }
    if (nama !== null) return null;
    if (csrf) return susunKuki(benih, UMUR_DETIK, aman);
    if (this.takTerpakai.length < MAKS_TAK_TERPAKAI) this.takTerpakai.push(pengunjung);
    return null;
  }

  private simpan({ benih, catatan }: Pengunjung, data: string, aman: boolean): string | null {
    // He has logged out while this page was still being made for him.
    if (catatan?.sesi.berakhir) return null;
    const kini = Date.now();
    if (catatan) {
      catatan.diganti = Math.min(catatan.diganti, kini);
      catatan.sampai = Math.min(catatan.sampai, kini + UMUR_NAMA_LAMA_MS);
    }
    const baru = randomUUID();
    this.rak.taruh(baru, benih, data, kini + UMUR_DETIK * 1000);
    return susunKuki(baru, UMUR_DETIK, aman);
  }
}

function susunKuki(nama: string, umur: number, aman: boolean): string {
  const kuki = `${KUKI_SESI}=${nama}; Path=/; Max-Age=${umur}; SameSite=Lax; HttpOnly`;
  return aman ? `${kuki}; Secure` : kuki;
}
