/**
 * The way of finished pages to the server. Those that are done within a moment travel together, since
 * waking the server costs more than most pages do. Should the next page hold the room before they have
 * left, the server lets them be made once more elsewhere.
 */
import type { Akhir, HalamanDijawab } from "../pesan.ts";
import type { JanjiHalaman } from "./janji.ts";

type Kirim = (dijawab: readonly HalamanDijawab[], badan: ArrayBuffer) => void;

interface HalamanSelesai {
  nomor: number;
  akhir: Akhir;
  /** Its end, should something have failed that it has not waited for. */
  gagalkan: (galat: unknown) => Akhir;
}

const SEKELOMPOK_MS = 1;
const sekarang = Date.now;

export class SaluranJawaban {
  private readonly janji: JanjiHalaman;
  private readonly kirim: Kirim;
  private antrean: HalamanSelesai[] = [];
  private sejak = 0;

  constructor(janji: JanjiHalaman, kirim: Kirim) {
    this.janji = janji;
    this.kirim = kirim;
  }

  taruh(satu: HalamanSelesai, segera: boolean): void {
    if (this.antrean.length === 0) {
      this.sejak = sekarang();
      if (!segera) setImmediate(() => this.kosongkan());
    }
    this.antrean.push(satu);
    if (segera) this.kosongkan();
  }

  /** To be called before a page begins. */
  saatMulai(): void {
    if (this.antrean.length > 0 && sekarang() - this.sejak >= SEKELOMPOK_MS) this.kosongkan();
  }

  private kosongkan(): void {
    if (this.antrean.length === 0) return;
    const badan: string[] = [];
    const dijawab = this.antrean.map(({ nomor, akhir: semula, gagalkan }) => {
      const penolakan = this.janji.akhiri(nomor);
      const akhir = "gagal" in semula || penolakan.length === 0 ? semula : gagalkan(penolakan[0]);
      const teks = "selesai" in akhir ? String(akhir.selesai.badan ?? "") : "";
      if ("selesai" in akhir) akhir.selesai.badan = undefined;
      badan.push(teks);
      return { nomor, akhir, panjang: Buffer.byteLength(teks) };
    });
    this.antrean = [];
    const semua = new ArrayBuffer(dijawab.reduce((jumlah, { panjang }) => jumlah + panjang, 0));
    const tujuan = Buffer.from(semua);
    let awal = 0;
    for (const teks of badan) awal += tujuan.write(teks, awal);
    this.kirim(dijawab, semua);
  }
}
