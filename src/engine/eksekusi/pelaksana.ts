/**
 * A program's room: runs one program with its console, timers, environment, request and database in
 * scope, and tells the host what becomes of it. The room ends with the program, so whatever the
 * program does to it reaches nobody else.
 */

import { buatRuntime } from "../bahasa/runtime-html.ts";
import { sumberRealm } from "../bahasa/terjemah-galat.ts";
import { NAMA_DETAK } from "../kompilasi/detak.ts";
import { buatLingkup, evaluasi, namaDiStack } from "./evaluasi.ts";
import { bacaGalat } from "./galat-program.ts";
import { hubungiHost } from "./hubungan-host.ts";
import { JamProgram } from "./jam-program.ts";
import { pasangJejak } from "./jejak.ts";
import { buatSaluranKonsol } from "./keluaran-konsol.ts";
import { buatKonteksHttp } from "./konteks-http.ts";
import { buatLingkungan } from "./lingkungan.ts";
import { type PengukurMemori, PenjagaMemori } from "./memori.ts";
import { catatPenolakan } from "./penolakan.ts";
import type { HasilRuang, PesanHost, PesanRuang, ProgramTertaut } from "./pesan.ts";
import {
  adalahJanji,
  bacaHasil,
  buatJam,
  type Host,
  type Sekitar,
  susunSekitar,
} from "./sekitar-program.ts";

type Kirim = (pesan: PesanRuang) => void;

/** So often the room is heard of, whatever the program does, unless it never comes to a tick. */
const JEDA_KABAR_MS = 100;

/** Taken before any program runs. */
const { setInterval } = globalThis;

/** Makes markup so often that the browser compiles what does it. */
const PEMANASAN: ProgramTertaut = {
  nama: "pemanasan",
  kode: `(function() {
    let hasil;
    for (let i = 0; i < 1200; i++) {
      ${NAMA_DETAK}();
      hasil = __kwg.html(["<p id=", ">", "</p>"], ["a" + i, [i % 8 && hasil]], ["atribut", "teks"]);
    }
  })()`,
  peta: new Map(),
  pustaka: [],
  komponen: [],
  lingkungan: { nilai: {}, deklarasi: [], rahasia: [] },
  batasWaktuMs: 0,
  batasTotalMs: 0,
};

/** Gives the way in for the host's messages. */
export function siapkanRuang(kirim: Kirim, pengukur?: PengukurMemori): (pesan: PesanHost) => void {
  const penolakan = catatPenolakan();
  evaluasi(sumberRealm(), "terjemah-galat", { nama: [], nilai: [] });
  const { host, jawab } = hubungiHost(kirim);
  return (pesan) => {
    if ("jalankan" in pesan) void jalankan(pesan.jalankan, kirim, host(), penolakan, pengukur);
    else jawab(pesan);
  };
}

/**
 * For a room that waits for its program. Scripts are slow the first times, and whoever edits a page
 * would wait for that at each change.
 */
export async function panaskan(): Promise<void> {
  const diam = async () => {};
  const sekitar = {
    jam: new JamProgram(PEMANASAN),
    memori: new PenjagaMemori(new Set()),
    http: buatKonteksHttp(),
    html: buatRuntime(),
    keluaran: diam,
    host: { kueri: diam },
  };
  await evaluasiProgram(PEMANASAN, sekitar, new Map());
}

async function jalankan(
  program: ProgramTertaut,
  kirim: Kirim,
  { kueri, ambil }: Required<Host>,
  penolakan: ReadonlyMap<unknown, unknown>,
  pengukur: PengukurMemori | undefined,
): Promise<void> {
  pasangJejak(program.peta);
  const http = buatKonteksHttp(program.permintaan);
  const konsol = buatSaluranKonsol((baris) => kirim({ konsol: baris }), program.terbaca);
  const sumber = [program.nama, ...program.pustaka.map(({ rel }) => rel)];
  const memori = new PenjagaMemori(new Set(sumber.map(namaDiStack)), pengukur);
  let kabarTerakhir = Date.now();
  const jam = buatJam(program, memori, (kini) => {
    if (kini - kabarTerakhir < JEDA_KABAR_MS) return;
    kabarTerakhir = kini;
    konsol.kosongkan();
    kirim({ hidup: jam.sisaSegmen(kini), di: new Error().stack });
  });
  const kabari = () => kirim({ hidup: program.batasWaktuMs });
  kabari();
  setInterval(kabari, JEDA_KABAR_MS);
  try {
    const host = program.berjaringan ? { kueri, ambil } : { kueri };
    const sekitar = { jam, memori, http, html: buatRuntime(), keluaran: konsol.tulis, host };
    const selesai = await evaluasiProgram(program, sekitar, penolakan);
    konsol.kosongkan();
    kirim({ selesai });
  } catch (galat) {
    konsol.kosongkan();
    kirim({ gagal: { ...bacaGalat(galat), statusHttp: http.kenaliGalatBadan(galat) } });
  }
}

async function evaluasiProgram(
  program: ProgramTertaut,
  sekitar: Sekitar,
  penolakan: ReadonlyMap<unknown, unknown>,
): Promise<HasilRuang> {
  const { jam } = sekitar;
  const lingkungan = buatLingkungan(program.lingkungan);
  const lingkup = buatLingkup(susunSekitar(program.komponen, lingkungan, sekitar));
  for (const { rel, skrip } of program.pustaka) {
    // Only registers the library; its body runs at the first import.
    evaluasi(`(function(){ ${skrip}\n})()`, rel, lingkup);
  }
  jam.mulai();
  let nilai = evaluasi(program.kode, program.nama, lingkup);
  if (adalahJanji(nilai)) nilai = await jam.tungguNilai(nilai);
  await jam.tungguSelesai();
  if (penolakan.size > 0) throw penolakan.values().next().value;
  return bacaHasil(nilai, sekitar, program.permintaan === undefined);
}
