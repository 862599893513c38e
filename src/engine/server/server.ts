/** `kwg run`: the site while it is being written. Every request reads the project anew. */
import { createHash } from "node:crypto";
import { existsSync, readFileSync } from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import { basename, extname, join } from "node:path";
import { laporanGalat, laporanPeringatan } from "../cli/galat-kompilator.ts";
import type { Tampilan } from "../cli/tampilan.ts";
import { BATAS_HALAMAN } from "../eksekusi/batas.ts";
import { KesalahanEksekusi } from "../eksekusi/galat-eksekusi.ts";
import { jalankanProgram, type OpsiProgram } from "../eksekusi/program.ts";
import { sediakanRuang } from "../eksekusi/ruang.ts";
import { buatPetaSumberV3, komentarPetaSumber } from "../inti/peta-sumber.ts";
import { buatAmbil } from "../jaringan/ambil.ts";
import type { VariabelProses } from "../konfigurasi/env.ts";
import { BERKAS_RUTE, cariAkarProyek, sebutAkar, TANPA_PROYEK } from "../rute/akar-proyek.ts";
import { folderProgram } from "../rute/berkas-statis.ts";
import { PencocokRute } from "../rute/matcher.ts";
import { parseRuteDariSource, type Rute } from "../rute/parser.ts";
import { saranNamaBerkas, saranRute } from "../rute/saran.ts";
import { periksaTarget } from "../rute/target.ts";
import { Antrean } from "../util/antrean.ts";
import { bacaFileAmanDalamRoot } from "../util/jalur-aman.ts";
import { asalSendiri, hostSendiri } from "./asal.ts";
import { sebutPermintaan, untukCatatan, untukCetakan } from "./catatan.ts";
import { headerSitus } from "./csp.ts";
import { sebabGagal } from "./folder-situs.ts";
import {
  HTML,
  type Jawaban,
  type JawabanHalaman,
  jawabHalaman,
  jawabPesan,
  jawabSalahHost,
  jawabSkrip,
  perluNama,
} from "./jawaban.ts";
import type { SkripHalaman } from "./klien-sajian.ts";
import { buatServer, type Situs, SUDAH_DIJAWAB } from "./layanan.ts";
import { Pantauan } from "./pantauan.ts";
import { dengarkan, HOST_DEFAULT, KesalahanServer, PORT_DEFAULT, sambutan } from "./pendengar.ts";
import type { ServerSitus } from "./penutupan.ts";
import type { PerekamPermintaan } from "./permintaan.ts";
import { bacaSifat, type SifatHalaman } from "./sifat-halaman.ts";
import { type BerkasStatis, cariBerkasStatis } from "./statis.ts";

type OpsiHalaman = Pick<OpsiProgram, "ketat" | "batasWaktuMs" | "batasTotalMs" | "basisDataQuery">;

export interface OpsiServer extends OpsiHalaman {
  cwd: string;
  tampilan: Tampilan;
  env: VariabelProses;
  port?: number;
  host?: string;
}

/** Others wait: each page that runs takes memory of its own. */
const MAKS_BERSAMAAN = 4;
/** Scripts of pages that a browser may still ask for. */
const MAKS_SKRIP = 100;
const FOLDER_SKRIP = "/__kwg/klien/";
const ALAMAT_PERUBAHAN = "/__kwg/perubahan";
const SKRIP_MUAT_ULANG = "/__kwg/muat-ulang.js";
const BERKAS_MUAT_ULANG = join(__dirname, "..", "klien", "muat-ulang.js");

export class ServerKawung {
  private readonly opsi: OpsiServer;

  constructor(opsi: OpsiServer) {
    this.opsi = opsi;
  }

  /** Rejects with a `KesalahanServer` when it cannot listen. */
  async mulai(): Promise<ServerSitus> {
    const { cwd, port = PORT_DEFAULT, host = HOST_DEFAULT, tampilan } = this.opsi;
    const akar = cariAkarProyek(cwd);
    if (akar === null) throw new KesalahanServer(TANPA_PROYEK);
    tampilan.keluar.teks(sebutAkar(akar, cwd));
    const situs = new SitusDitulis(akar, this.opsi);
    const server = buatServer(situs);
    situs.port = await dengarkan(server, port, host, (lain) => `kwg run --port ${lain}`);
    tampilan.keluar.teks([...sambutan(host, situs.port), "Hentikan dengan Ctrl-C."]);
    sediakanRuang();
    return server;
  }
}

class SitusDitulis implements Situs {
  port = 0;
  readonly header: Situs["header"];
  private readonly akar: string;
  private readonly opsi: OpsiServer;
  private readonly pantauan: Pantauan;
  /** By their address, the oldest first. */
  private readonly skrip = new Map<string, string>();
  private readonly antrean = new Antrean(MAKS_BERSAMAAN);
  /** What was said about the project as it is now; each visit would say it again. */
  private disebut = { keadaan: 0, peringatan: new Set<string>() };

  constructor(akar: string, opsi: OpsiServer) {
    this.akar = akar;
    this.opsi = opsi;
    this.header = headerSitus(opsi.env);
    this.pantauan = new Pantauan(akar, () =>
      opsi.tampilan.galat.teks([
        `${akar} berisi terlalu banyak folder untuk dipantau: tidak setiap perubahan memuat ulang halaman di browser.`,
      ]),
    );
  }

  dahulukan(permintaan: IncomingMessage, tujuan: ServerResponse, jalur: string): Jawaban | null {
    if (!hostSendiri(permintaan.headers.host, this.port)) {
      return jawabSalahHost(this.port);
    }
    if (jalur === ALAMAT_PERUBAHAN) {
      this.pantauan.dengarkan(permintaan, tujuan);
      return SUDAH_DIJAWAB;
    }
    if (jalur === SKRIP_MUAT_ULANG) return jawabSkrip(readFileSync(BERKAS_MUAT_ULANG, "utf8"));
    const skrip = this.skrip.get(jalur);
    if (skrip !== undefined) return jawabSkrip(skrip);
    this.catat(permintaan, tujuan);
    return asalSendiri(permintaan.method, permintaan.headers)
      ? null
      : jawabPesan(403, "Formulir ini dikirim oleh situs lain");
  }

  rute(): PencocokRute {
    return new PencocokRute(this.daftarRute());
  }

  async jalankan(target: string, rekam: PerekamPermintaan): Promise<JawabanHalaman> {
    periksaTarget(target);
    let sifat: SifatHalaman | undefined;
    let metode: unknown;
    const { akar } = this;
    const { tampilan, ketat, env, basisDataQuery } = this.opsi;
    const { batasWaktuMs = BATAS_HALAMAN.batasWaktuMs } = this.opsi;
    const { batasTotalMs = BATAS_HALAMAN.batasTotalMs } = this.opsi;
    const hasil = await this.antrean.jalankan(() =>
      jalankanProgram(join(akar, target), {
        root: akar,
        ketat,
        env,
        basisDataQuery,
        jaringan: buatAmbil(akar, env),
        batasWaktuMs,
        batasTotalMs,
        permintaan: async (program) => {
          sifat = bacaSifat(program);
          const rekaman = await rekam(sifat.mengubahSesi);
          metode = rekaman.metode;
          return rekaman;
        },
        onKonsol: (jenis, teks) => {
          const galat = jenis === "error" || jenis === "warn";
          tampilan[galat ? "galat" : "keluar"].blok(untukCetakan(teks));
        },
        onPeringatan: (temuan) => this.sebut(laporanPeringatan(temuan, target)),
      }),
    );
    // Not before: while a page is made, nothing else should keep the device busy.
    setImmediate(sediakanRuang);
    const skrip = this.skripHalaman(hasil.klien, target) + this.skripMuatUlang(metode);
    const jawaban = jawabHalaman({ ...hasil, skrip });
    return sifat?.berformulir ? perluNama(jawaban) : jawaban;
  }

  berkas(jalur: string): Promise<BerkasStatis | null> {
    return cariBerkasStatis(this.akar, jalur);
  }

  private daftarRute(): Rute[] {
    return parseRuteDariSource(bacaFileAmanDalamRoot(this.akar, BERKAS_RUTE).isi);
  }

  petunjukRute(metode: string | undefined, jalur: string): string | undefined {
    if (metode !== "GET" && metode !== "POST") return undefined;
    const namaBerkas = saranNamaBerkas(jalur, this.daftarRute());
    if (namaBerkas !== null) return namaBerkas;
    if (extname(jalur) !== "") return this.petunjukBerkas(jalur.slice(1));
    return saranRute(metode, jalur, basename(this.akar));
  }

  jawabGagal(galat: unknown, { method }: IncomingMessage, target = BERKAS_RUTE): Jawaban {
    const laporan = laporanGalat(sebabGagal(galat, this.akar), target);
    const berjalan = galat instanceof KesalahanEksekusi;
    this.opsi.tampilan.galat.blok(berjalan ? untukCatatan(laporan) : laporan);
    const status = (berjalan && galat.statusHttp) || 500;
    const badan = halamanGalat(laporan, this.skripMuatUlang(method));
    return { status, header: { "content-type": HTML }, badan };
  }

  /** Most files that are asked for are missing, such as a photo; others lie where nobody may see them. */
  private petunjukBerkas(rel: string): string | undefined {
    const folder = folderProgram(rel);
    if (folder === null || !existsSync(join(this.akar, rel))) return undefined;
    const petunjuk = `Pengunjung tidak mendapat berkas dari ${folder}/, tempat program. Pindahkan ${basename(rel)} ke folder lain, mis. gambar/.`;
    // Who looks at a page doesn't see what became of its style sheet.
    this.sebut([petunjuk]);
    return petunjuk;
  }

  private sebut(laporan: string[]): void {
    const { keadaan } = this.pantauan;
    if (this.disebut.keadaan !== keadaan) this.disebut = { keadaan, peringatan: new Set() };
    const teks = laporan.join("\n");
    if (this.disebut.peringatan.has(teks)) return;
    this.disebut.peringatan.add(teks);
    this.opsi.tampilan.galat.blok(laporan);
  }

  private catat(permintaan: IncomingMessage, tujuan: ServerResponse): void {
    const mulai = performance.now();
    tujuan.on("finish", () => {
      const ms = Math.round(performance.now() - mulai);
      this.opsi.tampilan.keluar.blok([
        `${sebutPermintaan(permintaan)} ${tujuan.statusCode} · ${ms} ms`,
      ]);
    });
  }

  /** Browsers show the errors of the script by the lines of the page's own file and of its libraries. */
  private skripHalaman(klien: SkripHalaman | undefined, target: string): string {
    if (klien === undefined) return "";
    const barisAwal = klien.peta.findIndex((asal) => asal !== 0);
    const peta = klien.peta.slice(barisAwal).map((asal) => {
      if (typeof asal === "number") return asal || null;
      return { ...asal, berkas: `/${asal.berkas}` };
    });
    const petaSumber = { berkas: "klien.js", sumber: `/${target}`, peta, barisAwal };
    const skrip = `${klien.js}\n${komentarPetaSumber(buatPetaSumberV3(petaSumber))}\n`;
    const nama = createHash("sha256").update(skrip).digest("hex").slice(0, 16);
    const alamat = `${FOLDER_SKRIP}${nama}.js`;
    this.skrip.set(alamat, skrip);
    for (const tertua of this.skrip.keys()) {
      if (this.skrip.size <= MAKS_SKRIP) break;
      this.skrip.delete(tertua);
    }
    return `<script defer src="${alamat}"></script>`;
  }

  /** Not for an answer to a form: loading it anew would send the form again. */
  private skripMuatUlang(metode: unknown): string {
    return metode === "GET"
      ? `<script src="${SKRIP_MUAT_ULANG}" data-keadaan="${this.pantauan.keadaan}"></script>`
      : "";
  }
}

function halamanGalat(laporan: readonly string[], skrip: string): string {
  const teks = laporan.join("\n").replaceAll("&", "&amp;").replaceAll("<", "&lt;");
  return `<!doctype html>
<html lang="id">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Halaman gagal</title>
<style>
  body { margin: 0; padding: 1.5rem; background: #fbfaf7; color: #1c2b2a; }
  pre { font: 0.95rem/1.6 ui-monospace, monospace; white-space: pre-wrap; overflow-wrap: anywhere; }
</style>
<pre>${teks}</pre>
${skrip}
</html>
`;
}
