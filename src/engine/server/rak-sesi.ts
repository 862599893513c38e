/**
 * What visitors have saved, within a fixed amount of memory. Anybody can send a thousand forms and come
 * back at once, so neither tells a real visitor. When room is needed, those stay who have been coming for
 * the longest time, and most often.
 */

/** All that one visitor has saved, under whatever names, since he came or logged in. */
export interface Sesi {
  readonly nama: Set<string>;
  /** From before he logged in: it cannot end this one, but ends with it. */
  sebelum?: Sesi;
  /** He has logged out. */
  berakhir: boolean;
  /** When he has logged in, and so begun another one, in milliseconds since 1970; 0 until then. */
  ditinggalkan: number;
  /** How often the forms that came for it after that were asked for again. */
  readonly dimintaLagi: Map<string, number>;
  /** In UTF-16 units. */
  berat: number;
  /** Milliseconds since 1970. */
  readonly sejak: number;
  /** Each step takes a visit, and twice as long as the one before. */
  kesetiaan: number;
  kunjungan: number;
}

export interface Isi {
  /** JSON text; null for who has saved nothing yet. */
  data: string | null;
  /** Milliseconds since 1970. */
  sampai: number;
  /** The name before, which goes when its visitor comes with this one. */
  pendahulu?: Catatan;
}

export interface Catatan extends Isi {
  readonly sesi: Sesi;
  /** What was saved by who came with this name, and from where he did. */
  penerus?: { catatan: Catatan; tempat: string };
  /** Its visitor has come with this name, so he knows it. */
  dikenal: boolean;
}

/** In UTF-16 units, as are the following. */
const MAKS_BERAT = 16_777_216;
/** So much is freed at a time: to find out who may stay takes long. */
const BERAT_LEGA = MAKS_BERAT / 8;
/** That much those who came last always keep, or a full site would take no new visitor. */
const BERAT_BARU = MAKS_BERAT / 4;
/** Nobody needs more for himself, under all of his names; who has it goes first. */
const BERAT_WAJAR = MAKS_BERAT / 64;
/** What a record takes besides its data. */
const BERAT_CATATAN = 400;
const LANGKAH_PERTAMA_MS = 30_000;

export class RakSesi {
  /** By name. */
  private readonly isi = new Map<string, Catatan>();
  /** Those who have saved something last come last. */
  private readonly sesi = new Set<Sesi>();
  private berat = 0;

  cari(nama: string): Catatan | undefined {
    const catatan = this.isi.get(nama);
    if (!catatan || catatan.sampai >= Date.now()) return catatan;
    this.hapus(nama, catatan);
    return undefined;
  }

  /** Its visitor has come with this name. */
  sambut(catatan: Catatan): void {
    const { sesi } = catatan;
    catatan.dikenal = true;
    sesi.kunjungan++;
    if (Date.now() - sesi.sejak >= LANGKAH_PERTAMA_MS * 2 ** sesi.kesetiaan) sesi.kesetiaan++;
  }

  /** `nama` is a new one. */
  taruh(nama: string, sesi: Sesi, isi: Isi): Catatan {
    sesi.nama.add(nama);
    const catatan = { ...isi, sesi, dikenal: false };
    this.isi.set(nama, catatan);
    this.muat(catatan);
    return catatan;
  }

  /** What is saved under a name that its visitor keeps. */
  ubah(catatan: Catatan, data: string): void {
    this.timbang(catatan, -1);
    catatan.data = data;
    this.muat(catatan);
  }

  /** For who logs in. */
  gantikan(lama: Sesi): Sesi {
    if (lama.sebelum) this.akhiri(lama.sebelum);
    lama.sebelum = undefined;
    lama.ditinggalkan = Date.now();
    return { ...mulaiSesi(), sebelum: lama };
  }

  /** Under none of his names anything is found any more. */
  akhiri(sesi: Sesi): void {
    sesi.berakhir = true;
    this.lupakan(sesi);
    if (sesi.sebelum) this.akhiri(sesi.sebelum);
  }

  private muat(catatan: Catatan): void {
    const { sesi } = catatan;
    this.sesi.delete(sesi);
    this.sesi.add(sesi);
    this.timbang(catatan, 1);
    if (this.berat > MAKS_BERAT) this.lapangkan();
  }

  private lapangkan(): void {
    for (const nama of this.isi.keys()) this.cari(nama);
    let terbaru = 0;
    const calon = [...this.sesi].reverse().filter(({ berat }) => {
      terbaru += berat;
      return terbaru > BERAT_BARU || berat > BERAT_WAJAR;
    });
    for (const satu of calon.sort(yangPergiDulu)) {
      if (this.berat <= MAKS_BERAT - BERAT_LEGA) return;
      this.lupakan(satu);
    }
  }

  private lupakan({ nama }: Sesi): void {
    for (const satu of nama) {
      const catatan = this.isi.get(satu);
      if (catatan) this.hapus(satu, catatan);
    }
  }

  private hapus(nama: string, catatan: Catatan): void {
    const { sesi } = catatan;
    this.isi.delete(nama);
    this.timbang(catatan, -1);
    sesi.nama.delete(nama);
    if (sesi.nama.size === 0) this.sesi.delete(sesi);
  }

  private timbang({ sesi, data }: Catatan, arah: 1 | -1): void {
    const berat = arah * (BERAT_CATATAN + (data?.length ?? 0));
    sesi.berat += berat;
    this.berat += berat;
  }
}

export function mulaiSesi(): Sesi {
  return {
    nama: new Set(),
    berakhir: false,
    ditinggalkan: 0,
    dimintaLagi: new Map(),
    berat: 0,
    sejak: Date.now(),
    kesetiaan: 0,
    kunjungan: 0,
  };
}

function yangPergiDulu(a: Sesi, b: Sesi): number {
  return (
    Number(b.berat > BERAT_WAJAR) - Number(a.berat > BERAT_WAJAR) ||
    a.kesetiaan - b.kesetiaan ||
    a.kunjungan - b.kunjungan ||
    b.sejak - a.sejak
  );
}
