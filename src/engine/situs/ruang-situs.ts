/**
 * The rooms in which the pages of a built site run. A page leaves nothing behind, so any room can take
 * any request: while a page holds one of them, everybody else goes to the others.
 */
import { availableParallelism } from "node:os";
import type { RekamanPermintaan } from "../eksekusi/konteks-http.ts";
import type { IsiSitus } from "./pesan.ts";
import { type Akhir, type LayananRuang, type PermintaanHalaman, Ruang } from "./ruang.ts";

const INTI = availableParallelism();
/** A single room would leave nobody to go to while a page holds it. */
const RUANG_AWAL = 2;
const MAKS_RUANG = Math.max(RUANG_AWAL, INTI);
/** Nobody should notice that he was sent to a room that is held. */
const DETAK_MS = 20;
/** After so many silent beats a room loses the requests that have not begun there … */
const DETAK_TARIK = 2;
/** … and in the end those that have. */
const DETAK_MENYERAH = 250;

interface Pengawasan {
  /** Beats since the room was last heard of, or went on. */
  diam: number;
  /** The request that had begun last, and the last one that was sent, at the beat before. */
  kemajuan: number;
  dikirim: number;
}

export class RuangSitus {
  private readonly isi: IsiSitus;
  private readonly layanan: LayananRuang;
  private readonly ruang = new Map<Ruang, Pengawasan>();
  /** Requests for which no room is open. */
  private antrean: PermintaanHalaman[] = [];
  private detak: ReturnType<typeof setInterval> | undefined;
  private saatSiap: () => void = () => {};
  private saatGagal: (sebab: Error) => void = () => {};

  constructor(isi: IsiSitus, layanan: LayananRuang) {
    this.isi = isi;
    this.layanan = layanan;
  }

  /** Rejects when the pages cannot even begin. */
  siap(): Promise<void> {
    for (let i = 0; i < RUANG_AWAL; i++) this.buka();
    return new Promise((lanjut, tolak) => {
      this.saatSiap = lanjut;
      this.saatGagal = tolak;
    });
  }

  /** Never rejects. */
  layani(target: string, permintaan: RekamanPermintaan): Promise<Akhir> {
    this.detak ??= setInterval(() => this.periksa(), DETAK_MS);
    const { params, ...lain } = permintaan;
    const isi = { target, permintaan: JSON.stringify(lain), params: JSON.stringify(params ?? {}) };
    return new Promise((lanjut) => this.bagikan({ ...isi, lanjut }));
  }

  /** For a site that cannot be reached: its rooms would keep the process going. */
  tutup(): void {
    for (const satu of this.ruang.keys()) satu.akhiri("Situs ini ditutup");
  }

  private bagikan(satu: PermintaanHalaman): void {
    const ruang = this.pilih();
    if (ruang) ruang.kirim(satu);
    else this.antrean.push(satu);
  }

  /** More rooms than cores would only take turns. The last ones are there for when others are held. */
  private pilih(): Ruang | undefined {
    let pilihan: Ruang | undefined;
    let terbuka = 0;
    for (const satu of this.ruang.keys()) {
      if (!satu.terbuka) continue;
      if (!pilihan || satu.beban < pilihan.beban) pilihan = satu;
      if (++terbuka === INTI) break;
    }
    return pilihan;
  }

  private buka(): void {
    const ruang = new Ruang(this.isi, this.layanan, {
      saatTerbuka: () => {
        this.saatSiap();
        for (const satu of this.antrean.splice(0)) this.bagikan(satu);
      },
      saatMati: (pesan) => this.ganti(ruang, pesan),
    });
    this.ruang.set(ruang, { diam: 0, kemajuan: 0, dikirim: 0 });
  }

  private ganti(ruang: Ruang, pesan: string): void {
    const ditarik = ruang.tarik();
    this.ruang.delete(ruang);
    ruang.akhiri(pesan);
    if (ruang.pernahTerbuka) this.buka();
    for (const satu of ditarik) this.bagikan(satu);
    if (this.ruang.size > 0) return;
    // Where no room can begin, nobody is left waiting for one; who comes next lets it be tried again.
    this.saatGagal(new Error(pesan));
    for (const { lanjut } of this.antrean.splice(0)) lanjut({ gagal: { jenis: "Error", pesan } });
  }

  private periksa(): void {
    let sibuk = this.antrean.length > 0;
    let terlambat = sibuk;
    for (const [ruang, awas] of [...this.ruang]) {
      if (!ruang.pernahTerbuka) continue;
      const { kemajuan } = ruang;
      const menganggur = ruang.terbuka && ruang.beban === 0;
      sibuk ||= !menganggur;
      const diam = !menganggur && !ruang.terdengar && kemajuan === awas.kemajuan;
      awas.diam = diam ? awas.diam + 1 : 0;
      terlambat ||= ruang.terbuka && ruang.belumMulai(awas.dikirim);
      awas.kemajuan = kemajuan;
      awas.dikirim = ruang.nomorTerakhir;
      ruang.terdengar = false;
      if (awas.diam >= DETAK_MENYERAH) {
        this.ganti(ruang, "Halaman ini tidak berhenti menghitung dan dihentikan");
      } else if (awas.diam === DETAK_TARIK) {
        for (const satu of ruang.tarik()) this.bagikan(satu);
      }
    }
    if (terlambat) this.tambah();
    if (sibuk) return;
    clearInterval(this.detak);
    this.detak = undefined;
  }

  /** One after the other: the next may already be enough. */
  private tambah(): void {
    const semua = [...this.ruang.keys()];
    if (semua.length < MAKS_RUANG && semua.every((satu) => satu.pernahTerbuka)) this.buka();
  }
}
