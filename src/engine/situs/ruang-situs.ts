/**
 * The rooms in which the pages of a built site run. A page leaves nothing behind, so any room can take
 * any request: while a page holds one of them, everybody else goes to the others.
 */
import { availableParallelism } from "node:os";
import type { Akhir, IsiSitus } from "./pesan.ts";
import { type LayananRuang, type PermintaanHalaman, Ruang } from "./ruang.ts";

const INTI = availableParallelism();
/** A single room would leave nobody to go to while a page holds it. */
const RUANG_AWAL = 2;
const MAKS_BEBAS = Math.max(RUANG_AWAL, INTI);
/** So many pages can hold rooms, beside those that others need. */
const MAKS_TERTAHAN = 16;
/** Nobody should notice that he was sent to a room that is held. */
const DETAK_MS = 10;
/** After so many silent beats a room loses the requests that have not begun there … */
const DETAK_TARIK = 2;
/** … then, when it has not answered to that, those whose pages wait for it without having done anything … */
const DETAK_PINDAH = 8;
/** … and in the end those that hold it. */
const DETAK_MENYERAH = 500;
/** Requests that wait so long need another room. */
const DETAK_TAMBAH = 6;
/** So long rooms stay that were opened in place of others. */
const DETAK_LUANG = 1000;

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
  /** Rooms that no page holds shall be so many; more when requests had to wait. */
  private perlu = RUANG_AWAL;
  /** Beats in which requests had to wait, and in which there were rooms too many. */
  private terlambat = 0;
  private luang = 0;
  /** Requests that have no room yet. */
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
    this.lengkapi();
    return new Promise((lanjut, tolak) => {
      this.saatSiap = lanjut;
      this.saatGagal = tolak;
    });
  }

  /** `permintaan` is JSON, or empty for a page that does not look at it. Never rejects. */
  layani(target: string, permintaan: string): Promise<Akhir> {
    this.detak ??= setInterval(() => this.periksa(), DETAK_MS);
    return new Promise((lanjut) => this.bagikan({ target, permintaan, lanjut, pindah: 0 }));
  }

  /** For a site that cannot be reached: its rooms would keep the process going. */
  tutup(): void {
    for (const satu of this.ruang.keys()) satu.akhiri("Situs ini ditutup");
  }

  private bagikan(satu: PermintaanHalaman): void {
    const ruang = this.pilih(satu.target);
    if (ruang) {
      ruang.kirim(satu);
      return;
    }
    this.antrean.push(satu);
    if (this.ruang.size === 0) this.lengkapi();
  }

  /**
   * More rooms than cores would only take turns. The last ones are there for when others are held, and
   * the very last one not for the pages that hold them.
   */
  private pilih(target: string): Ruang | undefined {
    let pilihan: Ruang | undefined;
    let terbuka = 0;
    for (const satu of this.ruang.keys()) {
      if (!satu.terbuka || ++terbuka > INTI) continue;
      if (!pilihan || satu.beban < pilihan.beban) pilihan = satu;
    }
    return terbuka === 1 && this.menahan(target) ? undefined : pilihan;
  }

  private menahan(target: string): boolean {
    for (const { penahan } of this.ruang.keys()) if (penahan === target) return true;
    return false;
  }

  /** Those that no page holds. */
  private bebas(): Ruang[] {
    return [...this.ruang.keys()].filter(({ penahan }) => penahan === null);
  }

  /** A few at a time: whoever waits can go on once the first is there, which others would slow down. */
  private lengkapi(): void {
    const bebas = this.bebas();
    const kurang = Math.min(
      this.perlu - bebas.length,
      MAKS_BEBAS + MAKS_TERTAHAN - this.ruang.size,
      RUANG_AWAL - bebas.filter(({ pernahTerbuka }) => !pernahTerbuka).length,
    );
    for (let i = 0; i < kurang; i++) this.buka();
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
    const sisa = [...ruang.tarik(), ...ruang.pindahkan()];
    this.ruang.delete(ruang);
    ruang.akhiri(pesan);
    if (ruang.pernahTerbuka) this.lengkapi();
    for (const satu of sisa) this.bagikan(satu);
    if (this.ruang.size > 0) return;
    // Where no room can begin, nobody is left waiting for one; who comes next lets it be tried again.
    this.saatGagal(new Error(pesan));
    for (const { lanjut } of this.antrean.splice(0)) lanjut({ gagal: { jenis: "Error", pesan } });
  }

  private periksa(): void {
    let sibuk = this.antrean.length > 0;
    let terlambat = false;
    let terbuka = 0;
    let penuh = 0;
    for (const [ruang, awas] of [...this.ruang]) {
      if (!ruang.pernahTerbuka) continue;
      ruang.kirimKelompok();
      const { kemajuan } = ruang;
      const menganggur = ruang.terbuka && ruang.beban === 0;
      sibuk ||= !menganggur;
      const diam = !menganggur && !ruang.terdengar && kemajuan === awas.kemajuan;
      awas.diam = diam ? awas.diam + 1 : 0;
      if (ruang.terbuka) {
        terlambat ||= ruang.belumMulai(awas.dikirim);
        terbuka++;
        if (ruang.belumMulai(ruang.nomorTerakhir)) penuh++;
      }
      awas.kemajuan = kemajuan;
      awas.dikirim = ruang.nomorTerakhir;
      ruang.terdengar = false;
      if (awas.diam >= DETAK_MENYERAH) {
        this.ganti(ruang, "Halaman ini tidak berhenti menghitung dan dihentikan");
      } else if (awas.diam === DETAK_TARIK) {
        for (const satu of ruang.tarik()) this.bagikan(satu);
      } else if (awas.diam === DETAK_PINDAH) {
        for (const satu of ruang.pindahkan()) this.bagikan(satu);
      }
    }
    if (sibuk) this.lengkapi();
    // When requests wait in all of them, the rooms are what keeps the site from being faster.
    terlambat ||= terbuka > 0 && penuh === terbuka;
    this.terlambat = terlambat ? this.terlambat + 1 : 0;
    if (this.terlambat >= DETAK_TAMBAH) this.tambah();
    if (this.kurangi() || sibuk) return;
    clearInterval(this.detak);
    this.detak = undefined;
  }

  /** One after the other: the next may already be enough. */
  private tambah(): void {
    if (this.bebas().some((satu) => !satu.pernahTerbuka)) return;
    this.perlu = Math.min(this.perlu + 1, MAKS_BEBAS);
    this.lengkapi();
  }

  /** Ends rooms that stood in for others, once they are not needed. True while there are such. */
  private kurangi(): boolean {
    const bebas = this.bebas();
    const lebih = bebas.length - this.perlu;
    this.luang = lebih > 0 ? this.luang + 1 : 0;
    if (this.luang < DETAK_LUANG) return lebih > 0;
    const menganggur = bebas.filter(({ terbuka, beban }) => terbuka && beban === 0);
    for (const satu of menganggur.slice(0, lebih)) {
      this.ruang.delete(satu);
      satu.akhiri("");
    }
    return menganggur.length < lebih;
  }
}
