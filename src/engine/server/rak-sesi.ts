/**
 * What visitors have saved, within a fixed amount of memory. Anybody can send a thousand forms; those
 * who never come back make room first, so that carts and logins of real visitors stay.
 */

/** All that one visitor has saved, under whatever names. */
export interface Sesi {
  readonly benih: string;
  readonly nama: Set<string>;
  /** He has logged out. */
  berakhir: boolean;
}

export interface Catatan {
  readonly sesi: Sesi;
  /** JSON text. */
  readonly data: string;
  /** Milliseconds since 1970, as the following. */
  sampai: number;
  /** When its visitor was given another name; infinite until then. */
  diganti: number;
}

/** In UTF-16 units, as are the next two. */
const MAKS_BERAT = 16_777_216;
/** That much those who have not come back yet can always keep, or a full site would take no new visitor. */
const BERAT_BARU = MAKS_BERAT / 4;
/** What a record takes besides its data. */
const BERAT_CATATAN = 400;

export class RakSesi {
  private readonly sesi = new Map<string, Sesi>();
  private readonly baru = new Tumpukan();
  private readonly kembali = new Tumpukan();

  /** For a visitor who has come back with this name. */
  cari(nama: string): Catatan | undefined {
    const catatan = this.ambil(nama);
    if (!catatan) return undefined;
    if (catatan.sampai >= Date.now()) {
      this.kembali.taruh(nama, catatan);
      return catatan;
    }
    this.lupakan(nama, catatan);
    return undefined;
  }

  taruh(nama: string, benih: string, data: string, sampai: number): void {
    const sesi = this.sesi.get(benih) ?? { benih, nama: new Set(), berakhir: false };
    this.sesi.set(benih, sesi);
    sesi.nama.add(nama);
    this.baru.taruh(nama, { sesi, data, sampai, diganti: Number.POSITIVE_INFINITY });
    while (this.baru.berat + this.kembali.berat > MAKS_BERAT) {
      const penuh = this.baru.berat > BERAT_BARU ? this.baru : this.kembali;
      this.hapus(penuh.tertua());
    }
  }

  /** Under none of its names anything is found any more. */
  akhiri(benih: string): void {
    const sesi = this.sesi.get(benih);
    if (!sesi) return;
    sesi.berakhir = true;
    for (const nama of sesi.nama) this.hapus(nama);
  }

  private hapus(nama: string): void {
    const catatan = this.ambil(nama);
    if (catatan) this.lupakan(nama, catatan);
  }

  private ambil(nama: string): Catatan | undefined {
    return this.baru.ambil(nama) ?? this.kembali.ambil(nama);
  }

  private lupakan(nama: string, { sesi }: Catatan): void {
    sesi.nama.delete(nama);
    if (sesi.nama.size === 0) this.sesi.delete(sesi.benih);
  }
}

/** Records by their names, those that were not asked for the longest first. */
class Tumpukan {
  berat = 0;
  private readonly isi = new Map<string, Catatan>();

  taruh(nama: string, catatan: Catatan): void {
    this.isi.set(nama, catatan);
    this.berat += BERAT_CATATAN + catatan.data.length;
  }

  ambil(nama: string): Catatan | undefined {
    const catatan = this.isi.get(nama);
    if (catatan && this.isi.delete(nama)) this.berat -= BERAT_CATATAN + catatan.data.length;
    return catatan;
  }

  tertua(): string {
    const [nama = ""] = this.isi.keys();
    return nama;
  }
}
