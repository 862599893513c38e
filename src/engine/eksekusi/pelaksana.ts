/**
 * A program's room: runs one program with its console, timers, environment, request and database in
 * scope, and tells the host what becomes of it. The room ends with the program, so whatever the
 * program does to it reaches nobody else.
 */
import { buatRuntime, type RuntimeHtml } from "../bahasa/runtime-html.ts";
import { sumberRealm } from "../bahasa/terjemah-galat.ts";
import { NAMA_DETAK, NAMA_TIMBANG } from "../kompilasi/detak.ts";
import { buatPerender, type KomponenTerbaca } from "../komponen/perender.ts";
import type { PermintaanLingkungan, RincianRespons } from "../runtime/permintaan-lingkungan.ts";
import { buatBasisData, type KueriBasisData } from "./basis-data.ts";
import { buatLingkup, evaluasi, namaDiStack } from "./evaluasi.ts";
import { bacaGalat } from "./galat-program.ts";
import { JamProgram } from "./jam-program.ts";
import {
  type AmbilJaringan,
  buatFetch,
  type JawabanJaringan,
  TANPA_JARINGAN,
} from "./jaringan-program.ts";
import { buatSaluranKonsol } from "./keluaran-konsol.ts";
import { buatKonsolLanjutan, type JenisKonsol, type KeluaranKonsol } from "./konsol.ts";
import { buatKonteksHttp } from "./konteks-http.ts";
import { buatLingkungan } from "./lingkungan.ts";
import { type PengukurMemori, PenjagaMemori } from "./memori.ts";
import { buatPemformat, inspeksi } from "./pemformat-nilai.ts";
import { catatPenolakan } from "./penolakan.ts";
import type { HasilRuang, PesanHost, PesanRuang, ProgramTertaut, ResponsHalaman } from "./pesan.ts";
import { buatRegistriPustaka } from "./registri-pustaka.ts";

type Kirim = (pesan: PesanRuang) => void;

/** What the host does for a program, which reaches neither files nor network itself. */
interface Host {
  kueri: KueriBasisData;
  ambil: AmbilJaringan;
}

/** What surrounds a program in its room. */
interface Sekitar {
  jam: JamProgram;
  memori: PenjagaMemori;
  http: PermintaanLingkungan;
  keluaran: KeluaranKonsol;
  host: Host;
  penolakan: ReadonlyMap<unknown, unknown>;
}

/** So often the room is heard of, whatever the program does, unless it never comes to a tick. */
const JEDA_KABAR_MS = 100;
/** As deep as the command-line tool shows a program's value. */
const KEDALAMAN_TAMPILAN = 4;

/** Taken before any program runs. */
const { setInterval } = globalThis;

const PEMANASAN: ProgramTertaut = {
  nama: "pemanasan",
  kode: `(function() {
    let hasil;
    for (let i = 0; i < 400; i++) {
      ${NAMA_DETAK}();
      hasil = __kwg.html(["<p id=", ">", "</p>"], ["a" + i, [i % 8 && hasil]], ["atribut", "teks"]);
    }
  })()`,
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
    if ("jalankan" in pesan) void jalankan(pesan.jalankan, kirim, { host, penolakan }, pengukur);
    else jawab(pesan);
  };
}

/**
 * For a room that waits for its program. Scripts are slow the first times, and whoever edits a page
 * would wait for that at each change.
 */
export async function panaskan(): Promise<void> {
  const diam = async () => {};
  await evaluasiProgram(PEMANASAN, {
    jam: new JamProgram(PEMANASAN),
    memori: new PenjagaMemori(new Set()),
    http: buatKonteksHttp(),
    keluaran: diam,
    host: { kueri: diam, ambil: TANPA_JARINGAN },
    penolakan: new Map(),
  });
}

async function jalankan(
  program: ProgramTertaut,
  kirim: Kirim,
  ruang: Pick<Sekitar, "host" | "penolakan">,
  pengukur: PengukurMemori | undefined,
): Promise<void> {
  const http = buatKonteksHttp(program.permintaan);
  const konsol = buatSaluranKonsol((baris) => kirim({ konsol: baris }), program.terbaca);
  const sumber = [program.nama, ...program.pustaka.map(({ rel }) => rel)];
  const memori = new PenjagaMemori(new Set(sumber.map(namaDiStack)), pengukur);
  let kabarTerakhir = 0;
  const jam = new JamProgram(program, (kini) => {
    if (kini - kabarTerakhir >= JEDA_KABAR_MS) {
      kabarTerakhir = kini;
      konsol.kosongkan();
      kirim({ hidup: jam.sisaSegmen(kini), di: new Error().stack });
    }
    const perluTimbang = memori.periksa(kini);
    jam.tiapDetak = memori.melacak;
    return perluTimbang;
  });
  const kabari = () => kirim({ hidup: program.batasWaktuMs });
  kabari();
  setInterval(kabari, JEDA_KABAR_MS);
  try {
    const sekitar = { ...ruang, jam, memori, http, keluaran: konsol.tulis };
    const selesai = await evaluasiProgram(program, sekitar);
    konsol.kosongkan();
    kirim({ selesai });
  } catch (galat) {
    konsol.kosongkan();
    kirim({ gagal: { ...bacaGalat(galat), statusHttp: http.kenaliGalatBadan(galat) } });
  }
}

async function evaluasiProgram(
  program: ProgramTertaut,
  { jam, memori, http, keluaran, host, penolakan }: Sekitar,
): Promise<HasilRuang> {
  const html = buatRuntime();
  const lingkup = buatLingkup({
    console: buatKonsol(keluaran),
    __kwg: Object.freeze({ ...html.RUNTIME_KWG, ...buatRegistriPustaka() }),
    [NAMA_DETAK]: jam.detak,
    [NAMA_TIMBANG]: memori.timbang,
    permintaan: http.permintaan,
    respons: http.respons,
    basisData: buatBasisData((...kueri) => jam.nantikan(host.kueri(...kueri)), ""),
    ...jam.fungsiPewaktu(),
    fetch: buatFetch(
      program.berjaringan ? (permintaan) => jam.nantikan(host.ambil(permintaan)) : TANPA_JARINGAN,
    ),
    lingkungan: buatLingkungan(program.lingkungan),
    ...fungsiKomponen(program.komponen, html),
  });
  for (const { rel, skrip } of program.pustaka) {
    // Only registers the library; its body runs at the first import.
    evaluasi(`(function(){ ${skrip}\n})()`, rel, lingkup);
  }
  jam.mulai();
  let nilai = evaluasi(program.kode, program.nama, lingkup);
  if (adalahJanji(nilai)) nilai = await jam.tungguNilai(nilai);
  await jam.tungguSelesai();
  if (penolakan.size > 0) throw penolakan.values().next().value;

  const respons = bacaRespons(http.rincianRespons(nilai));
  if (respons?.status !== undefined) return { nilai: respons.badan, respons };
  if (html.adalahHtml(nilai)) return { nilai: String(nilai), respons };
  return { ...salin(nilai), respons };
}

function buatKonsol(keluaran: KeluaranKonsol): object {
  const format = buatPemformat();
  const { kirim, metode } = buatKonsolLanjutan(format, keluaran, () => Date.now());
  const cetak =
    (jenis: JenisKonsol) =>
    (...argumen: unknown[]) =>
      kirim(jenis, format(argumen));
  return Object.freeze({
    log: cetak("log"),
    info: cetak("info"),
    debug: cetak("log"),
    warn: cetak("warn"),
    error: cetak("error"),
    ...metode,
    dir: cetak("log"),
    trace: cetak("log"),
    clear: () => {},
  });
}

/** `Kartu(judul: "a", slot: html { … })` gives markup that html blocks insert as it is. */
function fungsiKomponen(
  komponen: readonly KomponenTerbaca[],
  { html, keTeks }: RuntimeHtml,
): Record<string, (argumen?: Readonly<Record<string, unknown>> | null) => unknown> {
  return Object.fromEntries(
    komponen.map((satu) => {
      const render = buatPerender(satu);
      return [
        satu.nama,
        (argumen) => {
          const { slot, ...lain } = argumen ?? {};
          const teks = Object.fromEntries(Object.entries(lain).map(([k, v]) => [k, keTeks(v)]));
          // As in an html block: only markup made by one stays markup, a visitor's text never is.
          const isiSlot = String(html(["", ""], [slot || ""]));
          return html([render(teks, isiSlot)], []);
        },
      ];
    }),
  );
}

function bacaRespons(rincian: RincianRespons | undefined): ResponsHalaman | undefined {
  if (!rincian) return undefined;
  return { ...rincian, kuki: Array.from(rincian.kuki) };
}

/** Objects stay in the room; out goes what JSON keeps of them, and how a console shows them. */
function salin(nilai: unknown): Pick<HasilRuang, "nilai" | "tampilan"> {
  if (nilai === undefined || typeof nilai === "string") return { nilai };
  const tampilan = inspeksi(nilai, KEDALAMAN_TAMPILAN);
  if (typeof nilai !== "object" && typeof nilai !== "function") {
    return typeof nilai === "symbol" ? { tampilan } : { nilai, tampilan };
  }
  try {
    return { nilai: JSON.parse(JSON.stringify(nilai)), tampilan };
  } catch {
    return { tampilan };
  }
}

function hubungiHost(kirim: Kirim): {
  host: Host;
  jawab: (pesan: Exclude<PesanHost, { jalankan: unknown }>) => void;
} {
  const menunggu: { lanjut: (hasil: unknown) => void; tolak: (pesan: string) => void }[] = [];
  const minta = (susun: (nomor: number) => PesanRuang) =>
    new Promise<unknown>((lanjut, gagal) => {
      // Made here, so that it knows the line that has asked.
      const galat = new Error();
      const tolak = (pesan: string) => gagal(Object.assign(galat, { message: pesan }));
      kirim(susun(menunggu.push({ lanjut, tolak }) - 1));
    });
  return {
    host: {
      // The host knows which project's database is meant.
      kueri: (_root, koneksi, jenis, sql, parameter) =>
        minta((kueri) => ({ kueri, koneksi, jenis, sql, parameter })),
      ambil: (permintaan) => minta((ambil) => ({ ambil, permintaan })) as Promise<JawabanJaringan>,
    },
    jawab(pesan) {
      const penanya = menunggu[pesan.jawaban];
      if ("galat" in pesan) penanya?.tolak(pesan.galat);
      else penanya?.lanjut(pesan.hasil);
    },
  };
}

function adalahJanji(nilai: unknown): nilai is PromiseLike<unknown> {
  return (
    ((typeof nilai === "object" && nilai !== null) || typeof nilai === "function") &&
    "then" in nilai &&
    typeof nilai.then === "function"
  );
}
