/** One of the rooms in which the pages of a built site run: a thread that takes requests in their order. */
import { Worker } from "node:worker_threads";
import type { AmbilJaringan } from "../eksekusi/jaringan-program.ts";
import type { KeluaranKonsol } from "../eksekusi/konsol.ts";
import type { GalatProgram, HasilRuang, PesanKueri } from "../eksekusi/pesan.ts";
import { buatPenjawab } from "../eksekusi/ruang.ts";
import { pesanGalat } from "../kesalahan.ts";
import { nomorBerikut, PembagiGiliran, sesudah } from "./giliran.ts";
import { NASKAH_SITUS } from "./naskah.ts";
import type { IsiRuang, IsiSitus, PesanRuangSitus, PesanServer } from "./pesan.ts";

export interface LayananRuang {
  /** Gives the answer of the process that runs queries as it is: JSON text. */
  kueri: (kueri: PesanKueri) => Promise<string>;
  ambil: AmbilJaringan;
  keluaran: KeluaranKonsol;
  /** A promise has failed for which no page has waited. */
  saatGagal: (galat: GalatProgram) => void;
}

export type Akhir = { selesai: HasilRuang } | { gagal: GalatProgram };

export interface PermintaanHalaman {
  target: string;
  permintaan: string;
  params: string;
  lanjut: (akhir: Akhir) => void;
}

interface Peristiwa {
  /** The room takes requests, at its start or again. */
  saatTerbuka: () => void;
  saatMati: (pesan: string) => void;
}

export class Ruang {
  /** Takes requests. */
  terbuka = false;
  /** Has said something; whoever watches the room takes that back. */
  terdengar = false;
  pernahTerbuka = false;
  /** Of the requests that were sent here. */
  nomorTerakhir = 0;
  private readonly pekerja: Worker;
  private readonly giliran = new PembagiGiliran();
  /** In the order in which they were sent, until they are answered. */
  private readonly dikirim = new Map<number, PermintaanHalaman>();
  private readonly layanan: LayananRuang;

  constructor(isi: IsiSitus, layanan: LayananRuang, { saatTerbuka, saatMati }: Peristiwa) {
    this.layanan = layanan;
    const workerData: IsiRuang = { ...isi, giliran: this.giliran.sel };
    this.pekerja = new Worker(NASKAH_SITUS, { eval: true, workerData });
    const jawab = buatPenjawab((pesan) => this.pekerja.postMessage(pesan));
    this.pekerja.on("message", (pesan: PesanRuangSitus) => {
      this.terdengar = true;
      if ("hasil" in pesan) this.selesaikan(pesan.dilayani, { selesai: pesan.hasil });
      else if ("gagal" in pesan) this.selesaikan(pesan.dilayani, pesan);
      else if ("konsol" in pesan) for (const baris of pesan.konsol) layanan.keluaran(...baris);
      else if ("kueri" in pesan) void jawab(pesan.kueri, () => layanan.kueri(pesan));
      else if ("ambil" in pesan) void jawab(pesan.ambil, () => layanan.ambil(pesan.permintaan));
      else if ("terbuka" in pesan) {
        this.terbuka = true;
        this.pernahTerbuka = true;
        saatTerbuka();
      }
    });
    this.pekerja.on("error", (galat) => saatMati(pesanGalat(galat)));
  }

  get beban(): number {
    return this.dikirim.size;
  }

  /** Changes with each request that begins. */
  get kemajuan(): number {
    return this.giliran.terakhir;
  }

  belumMulai(nomor: number): boolean {
    return sesudah(nomor, this.giliran.terakhir);
  }

  kirim(satu: PermintaanHalaman): void {
    const layani = nomorBerikut(this.nomorTerakhir);
    this.nomorTerakhir = layani;
    this.dikirim.set(layani, satu);
    const { target, permintaan, params } = satu;
    this.katakan({ layani, target, permintaan, params });
  }

  /** Gives the requests that have not begun. The room opens again when it comes to hear of it. */
  tarik(): PermintaanHalaman[] {
    if (!this.terbuka) return [];
    this.terbuka = false;
    const terakhir = this.giliran.tutup();
    this.katakan({ buka: this.nomorTerakhir });
    const ditarik = [...this.dikirim].filter(([nomor]) => sesudah(nomor, terakhir));
    for (const [nomor] of ditarik) this.dikirim.delete(nomor);
    return ditarik.map(([, satu]) => satu);
  }

  /** Nobody knows which page is at fault, so all that are under way end with the room. */
  akhiri(pesan: string): void {
    void this.pekerja.terminate();
    for (const { lanjut } of this.dikirim.values()) lanjut({ gagal: { jenis: "Error", pesan } });
    this.dikirim.clear();
  }

  private katakan(pesan: PesanServer): void {
    this.pekerja.postMessage(pesan);
  }

  private selesaikan(nomor: number | undefined, akhir: Akhir): void {
    if (nomor === undefined) {
      if ("gagal" in akhir) this.layanan.saatGagal(akhir.gagal);
      return;
    }
    this.dikirim.get(nomor)?.lanjut(akhir);
    this.dikirim.delete(nomor);
  }
}
