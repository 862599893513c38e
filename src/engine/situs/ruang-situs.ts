/**
 * The room in which the pages of a built site run: one thread for all visitors, which is replaced when a
 * page holds it and never comes to a tick.
 */
import { once } from "node:events";
import { Worker } from "node:worker_threads";
import { buatBasisData, type KueriBasisData } from "../eksekusi/basis-data.ts";
import type { AmbilJaringan } from "../eksekusi/jaringan-program.ts";
import type { KeluaranKonsol } from "../eksekusi/konsol.ts";
import type { RekamanPermintaan } from "../eksekusi/konteks-http.ts";
import type { GalatProgram, HasilRuang, PesanKueri } from "../eksekusi/pesan.ts";
import { buatPenjawab } from "../eksekusi/ruang.ts";
import { pesanGalat } from "../kesalahan.ts";
import { NASKAH_SITUS } from "./naskah.ts";
import type { IsiSitus, PesanRuangSitus, PesanServer } from "./pesan.ts";

export interface LayananRuang {
  kueri: KueriBasisData;
  ambil: AmbilJaringan;
  keluaran: KeluaranKonsol;
  /** A promise has failed for which no page has waited. */
  saatGagal: (galat: GalatProgram) => void;
}

type Akhir = { selesai: HasilRuang } | { gagal: GalatProgram };

interface Ruang {
  pekerja: Worker;
  /** Who waits for an answer, by its number. */
  menunggu: Map<number, (akhir: Akhir) => void>;
  /** Beats since the room was last heard of. */
  diam: number;
  pernahHidup: boolean;
}

const DETAK_MS = 500;
/** The room is asked for a sign of life at the first beat, and given up at the last one. */
const DETAK_TANYA = 2;
const DETAK_MENYERAH = 10;

export class RuangSitus {
  private readonly isi: IsiSitus;
  private readonly layanan: LayananRuang;
  private ruang: Ruang;
  private nomorTerakhir = 0;

  constructor(isi: IsiSitus, layanan: LayananRuang) {
    this.isi = isi;
    this.layanan = layanan;
    this.ruang = this.buka();
    setInterval(() => this.periksa(), DETAK_MS).unref();
  }

  /** For a site that cannot be reached: its pages would keep the process going. */
  tutup(): void {
    void this.ruang.pekerja.terminate();
  }

  /** Rejects when the pages cannot even begin. */
  async siap(): Promise<void> {
    await once(this.ruang.pekerja, "message");
  }

  /** Never rejects. */
  layani(target: string, permintaan: RekamanPermintaan): Promise<Akhir> {
    const { pekerja, menunggu } = this.ruang;
    return new Promise((lanjut) => {
      const layani = ++this.nomorTerakhir;
      menunggu.set(layani, lanjut);
      pekerja.postMessage({ layani, target, permintaan } satisfies PesanServer);
    });
  }

  private buka(): Ruang {
    const pekerja = new Worker(NASKAH_SITUS, { eval: true, workerData: this.isi });
    const ruang: Ruang = { pekerja, menunggu: new Map(), diam: 0, pernahHidup: false };
    const jawab = buatPenjawab((pesan) => pekerja.postMessage(pesan));
    pekerja.on("message", (pesan: PesanRuangSitus) => {
      ruang.diam = 0;
      ruang.pernahHidup = true;
      if ("hasil" in pesan) this.selesaikan(ruang, pesan.dilayani, { selesai: pesan.hasil });
      else if ("gagal" in pesan) this.selesaikan(ruang, pesan.dilayani, pesan);
      else if ("konsol" in pesan) for (const baris of pesan.konsol) this.layanan.keluaran(...baris);
      else if ("kueri" in pesan) void jawab(pesan.kueri, () => this.tanyakan(pesan));
      else if ("ambil" in pesan)
        void jawab(pesan.ambil, () => this.layanan.ambil(pesan.permintaan));
    });
    pekerja.on("error", (galat) => {
      // One that could not even begin is tried again only when somebody has waited for it.
      if (ruang.pernahHidup) this.ganti(ruang, pesanGalat(galat));
      else this.akhiri(ruang, pesanGalat(galat));
    });
    return ruang;
  }

  /** A handle for each query: its limits are meant for one program. */
  private async tanyakan({ koneksi, jenis, sql, parameter }: PesanKueri): Promise<unknown> {
    return buatBasisData(this.layanan.kueri, "").buka(koneksi)[jenis](sql, parameter);
  }

  private selesaikan({ menunggu }: Ruang, nomor: number | undefined, akhir: Akhir): void {
    if (nomor === undefined) {
      if ("gagal" in akhir) this.layanan.saatGagal(akhir.gagal);
      return;
    }
    menunggu.get(nomor)?.(akhir);
    menunggu.delete(nomor);
  }

  private periksa(): void {
    const { ruang } = this;
    if (ruang.menunggu.size === 0) return;
    ruang.diam++;
    if (ruang.diam === DETAK_TANYA) {
      ruang.pekerja.postMessage({ masihHidup: true } satisfies PesanServer);
    } else if (ruang.diam >= DETAK_MENYERAH) {
      this.ganti(ruang, "Halaman ini tidak berhenti menghitung dan dihentikan");
    }
  }

  /** Nobody knows which page is at fault, so all that were under way end with the room. */
  private ganti(ruang: Ruang, pesan: string): void {
    if (ruang === this.ruang) this.ruang = this.buka();
    this.akhiri(ruang, pesan);
  }

  private akhiri({ pekerja, menunggu }: Ruang, pesan: string): void {
    void pekerja.terminate();
    for (const lanjut of menunggu.values()) lanjut({ gagal: { jenis: "Error", pesan } });
    menunggu.clear();
  }
}
