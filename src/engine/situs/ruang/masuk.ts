/** Where the script of a site's room begins: runs its pages. While one waits, others go on. */
import type * as UtasKerja from "node:worker_threads";
import { sumberRealm } from "../../bahasa/terjemah-galat.ts";
import type { Penggerak } from "../../basisdata/penggerak.ts";
import { penggerakSqlite } from "../../basisdata/sqlite.ts";
import { evaluasi } from "../../eksekusi/evaluasi.ts";
import { bacaGalat } from "../../eksekusi/galat-program.ts";
import { hubungiHost } from "../../eksekusi/hubungan-host.ts";
import { pasangJejak } from "../../eksekusi/jejak.ts";
import { buatSaluranKonsol } from "../../eksekusi/keluaran-konsol.ts";
import { buatKonteksHttp, buatKonteksServer } from "../../eksekusi/konteks-http.ts";
import { buatLingkungan } from "../../eksekusi/lingkungan.ts";
import { tutupPembuatKode } from "../../eksekusi/pembuat-kode.ts";
import { pengukurNode } from "../../eksekusi/pengukur-node.ts";
import { jawabHalaman } from "../../server/jawaban.ts";
import { PengambilGiliran } from "../giliran.ts";
import type { Akhir, IsiRuang, PermintaanDikirim, PesanRuangSitus, PesanServer } from "../pesan.ts";
import { kunciBawaan, pulihkanBawaan } from "./bawaan.ts";
import { Halaman, type Pelayan } from "./halaman.ts";
import { JanjiHalaman } from "./janji.ts";
import { SaluranJawaban } from "./jawaban.ts";
import { KueriRuang } from "./kueri-ruang.ts";

/** So often the server hears of a page that computes for long. */
const JEDA_KABAR_MS = 500;
const JEDA_UKUR_MS = 50;
const TANPA_PERMINTAAN = buatKonteksHttp();

const { parentPort, workerData } = process.getBuiltinModule(
  "node:worker_threads",
) as typeof UtasKerja;
const kirim = (pesan: PesanRuangSitus, pindah?: ArrayBuffer[]): void =>
  parentPort?.postMessage(pesan, pindah);
const {
  halaman: isiHalaman,
  peta,
  tagSkrip,
  lingkungan,
  basisData,
  giliran: sel,
}: IsiRuang = workerData;
const giliran = new PengambilGiliran(sel);
const { host, jawab } = hubungiHost(kirim);
const janji = new JanjiHalaman((galat) => kirim({ gagal: bacaGalat(galat) }));
const jawaban = new SaluranJawaban(janji, (dijawab, badan) => kirim({ dijawab, badan }, [badan]));
const konsol = buatSaluranKonsol((baris) => kirim({ konsol: baris }));
const kueri = new KueriRuang(basisData?.milik ?? "", muatPenggerak());
let kabarTerakhir = 0;
const penuh = pengukurNode(process);
let ukurLagi = 0;

evaluasi(sumberRealm(), "terjemah-galat", { nama: [], nilai: [] });
pasangJejak(peta);
const ruang = {
  lingkungan: buatLingkungan(lingkungan),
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

parentPort?.on("message", (pesan: PesanServer) => {
  // One after the other, each with what follows at once: none waits for the end of a later one.
  if ("layani" in pesan) for (const satu of pesan.layani) setImmediate(layani, satu);
  else if ("jawaban" in pesan) jawab(pesan);
  else setImmediate(buka, pesan.buka);
});

tutupPembuatKode();
kunciBawaan();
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

/** After all that has come before. */
function buka(nomor: number): void {
  giliran.buka(nomor);
  kirim({ terbuka: true });
}

async function layani(satu: PermintaanDikirim): Promise<void> {
  const { nomor, target, permintaan } = satu;
  if (!giliran.mulai(nomor)) return;
  jawaban.saatMulai();
  const tujuan = halaman.get(target);
  const pelayan = buatPelayan(nomor);
  const http = permintaan === "" ? TANPA_PERMINTAAN : buatKonteksServer(permintaan);
  const gagalkan = (galat: unknown): Akhir => {
    const gagal = { ...bacaGalat(galat), statusHttp: http.kenaliGalatBadan(galat) };
    return { gagal };
  };
  let akhir: Akhir;
  try {
    janji.mulai(nomor);
    const { nilai, respons } =
      (await tujuan?.jalankan(http, pelayan).finally(pulihkanBawaan)) ?? {};
    akhir = { selesai: jawabHalaman({ nilai, respons, skrip: tagSkrip.get(target) ?? "" }) };
  } catch (galat) {
    akhir = gagalkan(galat);
  }
  konsol.kosongkan();
  const segera = satu.segera || pelayan.berjejak();
  // What has failed unnoticed is known only then; others are sent later anyway.
  if (segera) await new Promise((lanjut) => setImmediate(lanjut));
  jawaban.taruh({ nomor, akhir, gagalkan }, segera);
}

/** `berjejak` tells whether the page has done something that must not happen twice. */
function buatPelayan(nomor: number): Pelayan & { berjejak: () => boolean } {
  let berjejak = false;
  const saatJejak = () => {
    if (!berjejak) kirim({ jejak: nomor });
    berjejak = true;
  };
  const { ambil, kueri: kueriJauh } = host(nomor);
  return {
    berjejak: () => berjejak,
    host: {
      kueri: kueri.untukHalaman(kueriJauh, saatJejak),
      ambil(permintaan) {
        saatJejak();
        return ambil(permintaan);
      },
    },
    keluaran(jenis, teks) {
      saatJejak();
      konsol.tulis(jenis, teks);
    },
    saatLanjut() {
      giliran.lanjut(nomor);
      janji.lanjut(nomor);
    },
  };
}
