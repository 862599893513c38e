/** One of the rooms in which the pages of a built site run: a thread that takes requests in their order. */
import { Worker } from "node:worker_threads";
import type { AmbilJaringan } from "../eksekusi/jaringan-program.ts";
import type { KeluaranKonsol } from "../eksekusi/konsol.ts";
import { KueriBerjalan } from "../eksekusi/kueri-berjalan.ts";
import type { GalatProgram, PesanJaringan, PesanKueri } from "../eksekusi/pesan.ts";
import { susunJawaban } from "../eksekusi/ruang.ts";
import { pesanGalat } from "../kesalahan.ts";
import { nomorBerikut, PembagiGiliran, sesudah } from "./giliran.ts";
import { NASKAH_SITUS } from "./naskah.ts";
import type {
  Akhir,
  IsiRuang,
  IsiSitus,
  PermintaanDikirim,
  PesanRuangSitus,
  PesanServer,
} from "./pesan.ts";

export interface LayananRuang {
  /** Gives the answer of the process that runs queries as it is: JSON text. */
  kueri: (kueri: PesanKueri, signal: AbortSignal) => Promise<string>;
  ambil: AmbilJaringan;
  keluaran: KeluaranKonsol;
  /** A promise has failed for which no page has waited. */
  saatGagal: (galat: GalatProgram) => void;
}

export interface PermintaanHalaman {
  readonly target: string;
  readonly permintaan: string;
  readonly lanjut: (akhir: Akhir) => void;
  /** Its page has done something that must not happen twice. */
  berjejak?: boolean;
  /** So many rooms were held while its page waited there. */
  pindah: number;
  /** Absent for a page that asks for nothing beyond its room. */
  kueri?: KueriBerjalan;
}

interface Peristiwa {
  /** The room takes requests, at its start or again. */
  saatTerbuka: () => void;
  saatMati: (pesan: string) => void;
}

/**
 * For values that pages have just made. Hardly one of them outlives its page, so that more room would
 * only cost memory.
 */
const MEMORI_BARU_MB = 12;
/** In characters: so much is copied in far less time than a room may be silent. */
const MAKS_DI_JALAN = 200_000;
/** Should a page not be known as the one that holds its rooms, it does not get to hold them all. */
const MAKS_PINDAH = 3;

export class Ruang {
  /** Takes requests. */
  terbuka = false;
  /** Has said something; whoever watches the room takes that back. */
  terdengar = false;
  pernahTerbuka = false;
  /** The file of the page that holds the room, empty when it is not known; null while none does. */
  penahan: string | null = null;
  /** Of the requests that were sent here. */
  nomorTerakhir = 0;
  private readonly pekerja: Worker;
  private readonly giliran = new PembagiGiliran();
  /** In the order in which they were sent, until they are answered. */
  private readonly dikirim = new Map<number, PermintaanHalaman>();
  /** Requests that arrive together travel together: the thread wakes up once for all of them. */
  private kelompok: PermintaanDikirim[] = [];
  /** The last request that travelled. */
  private berangkat = 0;
  /** In characters: what has travelled since all before it had begun. */
  private diJalan = 0;

  constructor(isi: IsiSitus, layanan: LayananRuang, { saatTerbuka, saatMati }: Peristiwa) {
    const workerData: IsiRuang = { ...isi, giliran: this.giliran.sel };
    this.pekerja = new Worker(NASKAH_SITUS, {
      eval: true,
      workerData,
      resourceLimits: { maxYoungGenerationSizeMb: MEMORI_BARU_MB },
    });
    this.pekerja.on("message", (pesan: PesanRuangSitus) => {
      this.terdengar = true;
      if ("dijawab" in pesan) {
        let awal = 0;
        for (const { nomor, akhir, panjang } of pesan.dijawab) {
          if ("selesai" in akhir) akhir.selesai.badan = Buffer.from(pesan.badan, awal, panjang);
          awal += panjang;
          this.selesaikan(nomor, akhir);
        }
      } else if ("kueri" in pesan) {
        void this.jawab(pesan, pesan.kueri, (satu) => {
          satu.kueri ??= new KueriBerjalan();
          return satu.kueri.ikuti(layanan.kueri(pesan, satu.kueri.signal));
        });
      } else if ("ambil" in pesan) {
        void this.jawab(pesan, pesan.ambil, () => layanan.ambil(pesan.permintaan));
      } else if ("jejak" in pesan) {
        const satu = this.dikirim.get(pesan.jejak);
        if (satu) satu.berjejak = true;
      } else if ("konsol" in pesan) {
        for (const baris of pesan.konsol) layanan.keluaran(...baris);
      } else if ("gagal" in pesan) {
        layanan.saatGagal(pesan.gagal);
      } else if ("terbuka" in pesan) {
        this.terbuka = true;
        this.pernahTerbuka = true;
        this.penahan = null;
        saatTerbuka();
      }
      this.kirimKelompok();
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
    const nomor = nomorBerikut(this.nomorTerakhir);
    this.nomorTerakhir = nomor;
    this.dikirim.set(nomor, satu);
    const { target, permintaan, pindah } = satu;
    this.kelompok.push({ nomor, target, permintaan, segera: pindah > 0 });
    if (this.kelompok.length === 1) setImmediate(() => this.kirimKelompok());
  }

  /** Gives the requests that have not begun. The room opens again when it comes to hear of it. */
  tarik(): PermintaanHalaman[] {
    if (!this.terbuka) return [];
    this.terbuka = false;
    const terakhir = this.giliran.tutup();
    this.kelompok = [];
    this.katakan({ buka: this.nomorTerakhir });
    return this.lepas((nomor) => sesudah(nomor, terakhir));
  }

  /**
   * A page holds the room. Gives the requests whose pages wait for it, as far as they can begin anew
   * elsewhere: what they still do here, once they can, reaches nobody but the log.
   */
  pindahkan(): PermintaanHalaman[] {
    const { berjalan } = this.giliran;
    this.penahan = this.dikirim.get(berjalan)?.target ?? "";
    const pindah = this.lepas(
      (nomor, satu) => nomor !== berjalan && !satu.berjejak && satu.pindah < MAKS_PINDAH,
    );
    for (const satu of pindah) satu.pindah++;
    return pindah;
  }

  /** All that are still under way end with the room. */
  akhiri(pesan: string): void {
    void this.pekerja.terminate();
    for (const nomor of [...this.dikirim.keys()]) {
      this.selesaikan(nomor, { gagal: { jenis: "Error", pesan } });
    }
  }

  private lepas(pilih: (nomor: number, satu: PermintaanHalaman) => boolean): PermintaanHalaman[] {
    const dilepas = [...this.dikirim].filter(([nomor, satu]) => pilih(nomor, satu));
    for (const [nomor] of dilepas) this.dikirim.delete(nomor);
    return dilepas.map(([, satu]) => satu);
  }

  /**
   * What has not begun may have to go to another room, and would be copied once more: so behind large requests the next
   * ones leave when those have begun.
   */
  kirimKelompok(): void {
    if (!this.belumMulai(this.berangkat)) this.diJalan = 0;
    let jumlah = 0;
    while (jumlah < this.kelompok.length && this.diJalan < MAKS_DI_JALAN) {
      this.diJalan += this.kelompok[jumlah++].permintaan.length;
    }
    if (jumlah === 0) return;
    const layani = this.kelompok.splice(0, jumlah);
    this.berangkat = layani[jumlah - 1].nomor;
    this.katakan({ layani });
  }

  private katakan(pesan: PesanServer): void {
    this.pekerja.postMessage(pesan);
  }

  /** A page that has its end, or was begun anew elsewhere, gets no answer any more: it would go on by it. */
  private async jawab(
    { dari = 0 }: PesanKueri | PesanJaringan,
    jawaban: number,
    kerja: (satu: PermintaanHalaman) => Promise<unknown>,
  ): Promise<void> {
    const satu = this.dikirim.get(dari);
    const pesan = satu && (await susunJawaban(jawaban, () => kerja(satu)));
    this.katakan(pesan && this.dikirim.has(dari) ? pesan : { jawaban });
  }

  private selesaikan(nomor: number, akhir: Akhir): void {
    const satu = this.dikirim.get(nomor);
    this.dikirim.delete(nomor);
    if (satu?.kueri && "gagal" in akhir) {
      void satu.kueri.tarik(akhir.gagal).then((gagal) => satu.lanjut({ gagal }));
    } else satu?.lanjut(akhir);
  }
}
