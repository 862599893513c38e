/** A built site as its visitors get it. What goes wrong is for the log and not for them. */
import { existsSync, readFileSync } from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import { join } from "node:path";
import {
  BERKAS_MANIFEST,
  berkasProgram,
  FOLDER_STATIS,
  type HalamanTerbangun,
  type Manifest,
  type RuteTerbangun,
} from "../build/isi-dist.ts";
import { laporanGalat } from "../cli/galat-kompilator.ts";
import type { Tampilan } from "../cli/tampilan.ts";
import { KesalahanEksekusi, petakanGalat } from "../eksekusi/galat-eksekusi.ts";
import type { GalatProgram } from "../eksekusi/pesan.ts";
import type { PetaSumber } from "../eksekusi/tautan.ts";
import { muatEnv, type VariabelProses } from "../konfigurasi/env.ts";
import { jenisBerkasStatis } from "../rute/berkas-statis.ts";
import { PencocokRute } from "../rute/matcher.ts";
import { asalSendiri, hostSendiri, kekeliruanProxy } from "../server/asal.ts";
import { CatatanSitus, sebutPermintaan } from "../server/catatan.ts";
import { headerSitus } from "../server/csp.ts";
import { folderHilang, sebabGagal } from "../server/folder-situs.ts";
import {
  type Jawaban,
  type JawabanHalaman,
  jawabPesan,
  jawabSalahHost,
  jawabSkrip,
  perluNama,
} from "../server/jawaban.ts";
import type { Situs } from "../server/layanan.ts";
import type { PerekamPermintaan } from "../server/permintaan.ts";
import { bacaSifat, type SifatHalaman } from "../server/sifat-halaman.ts";
import { type BerkasStatis, cariBerkasStatis } from "../server/statis.ts";
import type { LayananRuang } from "./ruang.ts";
import { RuangSitus } from "./ruang-situs.ts";

export interface OpsiSitus extends Pick<LayananRuang, "kueri" | "ambil"> {
  /** What `kwg build` has written. */
  folder: string;
  /** Where the site's variables are. */
  milik: string;
  env: VariabelProses;
  tampilan: Tampilan;
}

/**
 * His browser still has what he has typed, while the link to the first page would take it from him. The form itself may
 * be older than the site, and lack a field that its page asks for now.
 */
const CARA_KEMBALI =
  "Ketuk tombol kembali di browser, lalu periksa isian Anda. Tetap gagal? Muat ulang formulirnya.";

export class SitusTerbangun implements Situs {
  readonly header: Situs["header"];
  /** Set while only this device may look at the site. */
  portSetempat: number | null = null;
  readonly memakaiBasisData: boolean;
  private readonly folder: string;
  private readonly tampilan: Tampilan;
  private readonly catatan: CatatanSitus;
  private readonly pencocok: PencocokRute<RuteTerbangun>;
  /** Client scripts by their address. */
  private readonly skrip = new Map<string, string>();
  private readonly peta: PetaSumber = new Map();
  /** By the page's file. */
  private readonly sifat = new Map<string, SifatHalaman>();
  /** What visitors may have as it is. Whoever copies a new site over an old one leaves other files there as well. */
  private readonly statis: ReadonlySet<string>;
  private readonly ruang: RuangSitus;
  private proxyDisebut = false;

  constructor({ folder, milik, env, tampilan, kueri, ambil }: OpsiSitus) {
    this.folder = folder;
    this.tampilan = tampilan;
    this.catatan = new CatatanSitus(tampilan);
    this.header = headerSitus(env);
    const { rute, basisData, statis }: Manifest = this.baca(BERKAS_MANIFEST);
    this.statis = new Set(statis);
    this.memakaiBasisData = basisData;
    this.pencocok = new PencocokRute(rute);
    const halaman = new Map(
      rute.map(({ target }) => [target, this.baca<HalamanTerbangun>(berkasProgram(target))]),
    );
    for (const [target, { program, peta }] of halaman) {
      for (const [sumber, baris] of Object.entries(peta)) this.peta.set(sumber, baris);
      this.sifat.set(target, bacaSifat(program));
    }
    const tagSkrip = new Map<string, string>();
    for (const { target, klien } of rute) {
      if (klien === null) continue;
      this.skrip.set(`/${klien}`, readFileSync(join(folder, klien), "utf8"));
      tagSkrip.set(target, `<script defer src="/${klien}"></script>`);
    }
    const isi = {
      tagSkrip,
      halaman: Array.from(halaman.values(), ({ program }) => program),
      peta: this.peta,
      lingkungan: muatEnv(milik, { env, ketat: false }),
      basisData: basisData ? { milik, program: process.argv[1] } : undefined,
    };
    this.ruang = new RuangSitus(isi, {
      kueri,
      ambil,
      keluaran: (jenis, teks) => this.catatan.cetak(jenis, teks),
      saatGagal: (galat) => this.laporkan(this.petakan(galat, ""), "Janji yang tidak ditunggu"),
    });
  }

  siap(): Promise<void> {
    return this.ruang.siap();
  }

  tutup(): void {
    this.ruang.tutup();
  }

  dahulukan(permintaan: IncomingMessage, _tujuan: ServerResponse, jalur: string): Jawaban | null {
    const { headers, method } = permintaan;
    if (this.portSetempat !== null && !hostSendiri(headers.host, this.portSetempat)) {
      return jawabSalahHost(this.portSetempat);
    }
    const skrip = this.skrip.get(jalur);
    if (skrip !== undefined) return jawabSkrip(skrip, "public, max-age=31536000, immutable");
    if (asalSendiri(method, headers)) return null;
    const keliru = this.proxyDisebut ? null : kekeliruanProxy(headers);
    if (keliru !== null) {
      this.proxyDisebut = true;
      this.tampilan.galat.teks([keliru]);
    }
    return jawabPesan(403, "Formulir ini dikirim oleh situs lain");
  }

  rute(): PencocokRute<RuteTerbangun> {
    return this.pencocok;
  }

  async jalankan(target: string, rekam: PerekamPermintaan): Promise<JawabanHalaman> {
    const sifat = this.sifat.get(target);
    const permintaan = sifat?.melihatPermintaan
      ? JSON.stringify(await rekam(sifat.mengubahSesi))
      : "";
    const jawaban = await this.jalankanDiRuang(target, permintaan);
    return sifat?.berformulir ? perluNama(jawaban) : jawaban;
  }

  jalankanSeragam(target: string): Promise<JawabanHalaman> | null {
    const sifat = this.sifat.get(target);
    const seragam = sifat && !sifat.melihatPermintaan && !sifat.berformulir;
    return seragam ? this.jalankanDiRuang(target, "") : null;
  }

  async berkas(jalur: string): Promise<BerkasStatis | null> {
    let dibangun = false;
    const berkas = await cariBerkasStatis(join(this.folder, FOLDER_STATIS), jalur, (rel) => {
      dibangun = this.statis.has(rel);
      return dibangun ? jenisBerkasStatis(rel) : null;
    });
    if (!berkas && dibangun && !existsSync(this.folder)) throw folderHilang(this.folder);
    return berkas;
  }

  jawabGagal(galat: unknown, permintaan: IncomingMessage, target = ""): Jawaban {
    // Also what the visitor can mend: the page may read his number in the wrong way.
    this.laporkan(galat, sebutPermintaan(permintaan), target);
    const petunjuk = permintaan.method === "POST" ? CARA_KEMBALI : undefined;
    if (galat instanceof KesalahanEksekusi && galat.statusHttp) {
      // What else there is to say is for the site's author, who finds it in the log.
      const [untukPengunjung] = galat.teks.split("\n", 1);
      return jawabPesan(galat.statusHttp, untukPengunjung, "/", petunjuk);
    }
    return jawabPesan(500, "Halaman ini gagal", "/", petunjuk);
  }

  private async jalankanDiRuang(target: string, permintaan: string): Promise<JawabanHalaman> {
    const akhir = await this.ruang.layani(target, permintaan);
    if ("gagal" in akhir) throw this.petakan(akhir.gagal, target);
    return akhir.selesai;
  }

  private petakan(galat: GalatProgram, target: string): KesalahanEksekusi {
    return petakanGalat(galat, this.peta, target);
  }

  private laporkan(galat: unknown, saat: string, target = ""): void {
    this.catatan.galat(saat, laporanGalat(sebabGagal(galat, this.folder), target));
  }

  private baca<Isi>(rel: string): Isi {
    return JSON.parse(readFileSync(join(this.folder, rel), "utf8"));
  }
}
