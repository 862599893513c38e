/**
 * A page of a built site. Its code is made once and runs anew for every request, with surroundings that
 * nobody else has: what a program declares is gone with its answer.
 */
import { buatRuntime } from "../../bahasa/runtime-html.ts";
import { BATAS_HALAMAN } from "../../eksekusi/batas.ts";
import { buatLingkup, bungkusKode, namaDiStack } from "../../eksekusi/evaluasi.ts";
import type { KeluaranKonsol } from "../../eksekusi/konsol.ts";
import { buatKonteksHttp } from "../../eksekusi/konteks-http.ts";
import { type PengukurMemori, PenjagaMemori } from "../../eksekusi/memori.ts";
import { buatFungsi, type FungsiJadi } from "../../eksekusi/pembuat-kode.ts";
import type { HasilRuang } from "../../eksekusi/pesan.ts";
import {
  adalahJanji,
  bacaHasil,
  buatJam,
  type Host,
  type Sekitar,
  susunSekitar,
} from "../../eksekusi/sekitar-program.ts";
import type { IsiProgram } from "../../eksekusi/tautan.ts";
import type { PermintaanLingkungan } from "../../runtime/permintaan-lingkungan.ts";

export interface MilikRuang {
  /** The site's variables as programs see them. */
  lingkungan: object;
  /** Called at least every few milliseconds while a program computes. */
  saatDetak: (kini: number) => void;
  pengukur: PengukurMemori;
}

/** What the room does for one run of a page. */
export interface Pelayan {
  host: Host;
  keluaran: KeluaranKonsol;
  /** The page's code is about to run, for the first time or after it has waited. */
  saatLanjut: () => void;
}

const diam = () => {};
const TANPA_PELAYAN: Pelayan = {
  host: { kueri: diam, ambil: () => Promise.reject(new Error()) },
  keluaran: diam,
  saatLanjut: diam,
};

/** Taken before any program runs. */
const { nextTick } = process;

/** Raw JavaScript can also write a name with escapes. */
const BERCABANG = /async|Promise|then|\\u/;

export class Halaman {
  private readonly isi: IsiProgram;
  private readonly ruang: MilikRuang;
  /** The names of the page's sources in stacks. */
  private readonly sumber: ReadonlySet<string>;
  private readonly nilaiTetap: readonly unknown[];
  /** Where the surroundings of a request stand among the values. */
  private readonly letak: [nama: string, indeks: number][];
  private readonly program: FungsiJadi;
  private readonly pustaka: FungsiJadi[];
  /** It can go on without waiting for what it has begun, and most pages cannot. */
  private readonly bercabang: boolean;

  constructor(isi: IsiProgram, ruang: MilikRuang) {
    this.isi = isi;
    this.ruang = ruang;
    this.sumber = new Set([isi.nama, ...isi.pustaka.map(({ rel }) => rel)].map(namaDiStack));
    const contoh = this.susun(this.sekitar(buatKonteksHttp(), TANPA_PELAYAN));
    const { nama, nilai } = buatLingkup(contoh);
    const buat = (kode: string, sumber: string) => buatFungsi(bungkusKode(kode, sumber), nama);
    this.nilaiTetap = nilai;
    this.letak = Object.keys(contoh).map((satu) => [satu, nama.indexOf(satu)]);
    this.program = buat(isi.kode, isi.nama);
    const semuaKode = [isi.kode, ...isi.pustaka.map(({ skrip }) => skrip)];
    this.bercabang = semuaKode.some((kode) => BERCABANG.test(kode));
    this.pustaka = isi.pustaka.map(({ rel, skrip }) => buat(`(function(){ ${skrip}\n})()`, rel));
  }

  async jalankan(http: PermintaanLingkungan, pelayan: Pelayan): Promise<HasilRuang> {
    const sekitar = this.sekitar(http, pelayan);
    const { jam } = sekitar;
    const nilaiSekitar = this.susun(sekitar);
    const nilai = [...this.nilaiTetap];
    for (const [nama, indeks] of this.letak) nilai[indeks] = nilaiSekitar[nama];
    try {
      for (const pustaka of this.pustaka) pustaka(...nilai);
      jam.mulai();
      let hasil = this.program(...nilai);
      if (adalahJanji(hasil)) hasil = await jam.tungguNilai(hasil);
      if (this.bercabang) await sejauhDapat();
      if (jam.belumSelesai) await jam.tungguSelesai();
      return bacaHasil(hasil, sekitar, false);
    } finally {
      jam.akhiri();
    }
  }

  private sekitar(http: PermintaanLingkungan, pelayan: Pelayan): Sekitar {
    const { saatDetak, pengukur } = this.ruang;
    const { host, keluaran, saatLanjut } = pelayan;
    const memori = new PenjagaMemori(this.sumber, pengukur);
    const jam = buatJam(BATAS_HALAMAN, memori, saatDetak);
    jam.saatLanjut = saatLanjut;
    return { jam, memori, http, html: buatRuntime(), keluaran, host };
  }

  private susun(sekitar: Sekitar): Record<string, unknown> {
    return susunSekitar(this.isi.komponen, this.ruang.lingkungan, sekitar);
  }
}

/** All that goes on by itself has then got as far as it can without the host. */
async function sejauhDapat(): Promise<void> {
  await null;
  await new Promise<void>((lanjut) => nextTick(lanjut));
}
