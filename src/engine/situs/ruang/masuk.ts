/** Where the script of a site's room begins: runs its pages, one request after the other. */
import type * as UtasKerja from "node:worker_threads";
import { buatRuntime } from "../../bahasa/runtime-html.ts";
import { sumberRealm } from "../../bahasa/terjemah-galat.ts";
import type { Penggerak } from "../../basisdata/penggerak.ts";
import { penggerakSqlite } from "../../basisdata/sqlite.ts";
import { evaluasi } from "../../eksekusi/evaluasi.ts";
import { bacaGalat } from "../../eksekusi/galat-program.ts";
import { hubungiHost } from "../../eksekusi/hubungan-host.ts";
import { BatasWaktu } from "../../eksekusi/jam-program.ts";
import { buatSaluranKonsol } from "../../eksekusi/keluaran-konsol.ts";
import { buatKonteksServer } from "../../eksekusi/konteks-http.ts";
import { buatLingkungan } from "../../eksekusi/lingkungan.ts";
import { BatasMemori } from "../../eksekusi/memori.ts";
import { pengukurNode } from "../../eksekusi/pengukur-node.ts";
import { KesalahanPemanggilKomponen } from "../../komponen/perender.ts";
import { PengambilGiliran } from "../giliran.ts";
import type { IsiRuang, PesanLayani, PesanRuangSitus, PesanServer } from "../pesan.ts";
import { bekukanBahasa } from "./bekukan.ts";
import { Halaman } from "./halaman.ts";
import { KueriRuang } from "./kueri-ruang.ts";

/** So often the server hears of a page that computes for long. */
const JEDA_KABAR_MS = 500;
const JEDA_UKUR_MS = 50;

const { parentPort, workerData } = process.getBuiltinModule(
  "node:worker_threads",
) as typeof UtasKerja;
const kirim = (pesan: PesanRuangSitus): void => parentPort?.postMessage(pesan);
const { halaman: isiHalaman, lingkungan, basisData, giliran: sel }: IsiRuang = workerData;
const giliran = new PengambilGiliran(sel);
const { host, jawab } = hubungiHost(kirim);
const konsol = buatSaluranKonsol((baris) => kirim({ konsol: baris }));
const kueri = new KueriRuang(basisData?.milik ?? "", muatPenggerak(), host.kueri);
let kabarTerakhir = 0;
const penuh = pengukurNode(process);
let ukurLagi = 0;

evaluasi(sumberRealm(), "terjemah-galat", { nama: [], nilai: [] });
const ruang = {
  lingkungan: buatLingkungan(lingkungan),
  host: () => ({ ambil: host.ambil, kueri: kueri.untukHalaman() }),
  keluaran: konsol.tulis,
  saatDetak(kini: number) {
    if (kini - kabarTerakhir < JEDA_KABAR_MS) return;
    kabarTerakhir = kini;
    kirim({ hidup: true });
  },
  /** Each program would measure at its first tick; what they hold together is measured once in a while. */
  pengukur(batas: number) {
    const kini = Date.now();
    if (kini < ukurLagi) return false;
    ukurLagi = kini + JEDA_UKUR_MS;
    return penuh(batas);
  },
};
const halaman = new Map(isiHalaman.map((isi) => [isi.nama, new Halaman(isi, ruang)]));
bekukanBahasa([
  ...Array.from(halaman.values(), (satu) => satu.contohSekitar()),
  // What programs get to see only while they run.
  buatRuntime().html([""], []),
  BatasWaktu,
  BatasMemori,
  KesalahanPemanggilKomponen,
]);

process.on("unhandledRejection", (galat) => kirim({ gagal: bacaGalat(galat) }));
parentPort?.on("message", (pesan: PesanServer) => {
  if ("layani" in pesan) void layani(pesan);
  else if ("jawaban" in pesan) jawab(pesan);
  else {
    giliran.buka(pesan.buka);
    kirim({ terbuka: true });
  }
});

kirim({ terbuka: true });

function muatPenggerak(): Penggerak | null {
  if (!basisData) return null;
  process.argv[1] = basisData.program;
  try {
    return penggerakSqlite();
  } catch {
    return null;
  }
}

async function layani({
  layani: dilayani,
  target,
  permintaan,
  params,
}: PesanLayani): Promise<void> {
  if (!giliran.mulai(dilayani)) return;
  const http = buatKonteksServer(permintaan, params);
  try {
    const hasil = await halaman.get(target)?.jalankan(http);
    konsol.kosongkan();
    kirim({ dilayani, hasil: hasil ?? {} });
  } catch (galat) {
    konsol.kosongkan();
    kirim({ dilayani, gagal: { ...bacaGalat(galat), statusHttp: http.kenaliGalatBadan(galat) } });
  }
}
