/**
 * The way of finished pages to the server. Those that are done within a moment travel together, since
 * waking the server costs more than most pages do. Should the next page hold the room before they have
 * left, the server lets them be made once more elsewhere.
 */
import type { Akhir, HalamanDijawab } from "../pesan.ts";

type Kirim = (dijawab: readonly HalamanDijawab[], badan: ArrayBuffer) => void;

const SEKELOMPOK_MS = 1;
const sekarang = Date.now;

export class SaluranJawaban {
  private readonly kirim: Kirim;
  private antrean: HalamanDijawab[] = [];
  /** The body of each. */
  private badan: string[] = [];
  private sejak = 0;

  constructor(kirim: Kirim) {
    this.kirim = kirim;
  }

  taruh(nomor: number, akhir: Akhir, segera: boolean): void {
    let badan = "";
    if ("selesai" in akhir) {
      badan = String(akhir.selesai.badan ?? "");
      akhir.selesai.badan = undefined;
    }
    if (this.antrean.length === 0) {
      this.sejak = sekarang();
      if (!segera) setImmediate(() => this.kosongkan());
    }
    this.antrean.push({ nomor, akhir, panjang: Buffer.byteLength(badan) });
    this.badan.push(badan);
    if (segera) this.kosongkan();
  }

  /** To be called before a page begins. */
  saatMulai(): void {
    if (this.antrean.length > 0 && sekarang() - this.sejak > SEKELOMPOK_MS) this.kosongkan();
  }

  private kosongkan(): void {
    const { antrean, badan } = this;
    if (antrean.length === 0) return;
    this.antrean = [];
    this.badan = [];
    const semua = new ArrayBuffer(antrean.reduce((jumlah, { panjang }) => jumlah + panjang, 0));
    const tujuan = Buffer.from(semua);
    let awal = 0;
    for (const teks of badan) awal += tujuan.write(teks, awal);
    this.kirim(antrean, semua);
  }
}
