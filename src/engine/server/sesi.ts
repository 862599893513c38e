/**
 * The visitors of a site. A visitor is known by a random name in a cookie; only who has saved data
 * takes up room here, so that programs that merely look at the pages push nobody out.
 */
import { createHmac, randomBytes, randomUUID, timingSafeEqual } from "node:crypto";
import { KUKI_SESI, type PerubahanSesi } from "../runtime/permintaan-lingkungan.ts";

interface Catatan {
  /** JSON text. */
  data: string;
  benih: string;
  berakhir: number;
}

export interface Pengunjung {
  /** The name in the cookie; null for who has none yet. */
  nama: string | null;
  /** JSON text of the saved data. */
  data: string | null;
  /** What the token is made of. It stays when the name changes, so that open forms stay valid. */
  benih: string;
}

const MAKS_SESI = 1000;
const UMUR_DETIK = 24 * 60 * 60;
const POLA_NAMA = /^[\da-f-]{36}$/;

export class DaftarPengunjung {
  /** By name; the oldest comes first, and ends first. */
  private readonly catatan = new Map<string, Catatan>();
  private readonly kunci = randomBytes(32);

  kenali(kuki: Readonly<Record<string, string>>): Pengunjung {
    const nama = POLA_NAMA.test(kuki[KUKI_SESI] ?? "") ? kuki[KUKI_SESI] : null;
    const catatan = nama === null ? undefined : this.catatan.get(nama);
    if (!catatan || catatan.berakhir < Date.now()) {
      return { nama, data: null, benih: nama ?? randomUUID() };
    }
    return { nama, data: catatan.data, benih: catatan.benih };
  }

  token({ benih }: Pengunjung): string {
    return createHmac("sha256", this.kunci).update(benih).digest("base64url");
  }

  tokenSah(pengunjung: Pengunjung, token: string | undefined): boolean {
    if (pengunjung.nama === null || token === undefined) return false;
    const [diterima, benar] = [Buffer.from(token), Buffer.from(this.token(pengunjung))];
    return diterima.length === benar.length && timingSafeEqual(diterima, benar);
  }

  /**
   * Does what the page has asked for. Gives the cookie to set, or null. Who saves data gets a new name:
   * one that somebody else has slipped him must not let that one in after he has signed in.
   */
  terapkan(pengunjung: Pengunjung, { sesi, csrf }: PerubahanSesi, aman: boolean): string | null {
    const { nama, data, benih } = pengunjung;
    if (sesi === undefined)
      return csrf && nama === null ? susunKuki(benih, UMUR_DETIK, aman) : null;
    if (nama !== null) this.catatan.delete(nama);
    if (sesi === null) return nama === null ? null : susunKuki("", 0, aman);
    const baru = randomUUID();
    this.catatan.set(baru, {
      data: sesi,
      benih: data !== null || csrf ? benih : randomUUID(),
      berakhir: Date.now() + UMUR_DETIK * 1000,
    });
    for (const tertua of this.catatan.keys()) {
      if (this.catatan.size <= MAKS_SESI) break;
      this.catatan.delete(tertua);
    }
    return susunKuki(baru, UMUR_DETIK, aman);
  }
}

function susunKuki(nama: string, umur: number, aman: boolean): string {
  const kuki = `${KUKI_SESI}=${nama}; Path=/; Max-Age=${umur}; SameSite=Lax; HttpOnly`;
  return aman ? `${kuki}; Secure` : kuki;
}
