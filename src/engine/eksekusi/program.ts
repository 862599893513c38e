/**
 * Runs one program: compiles it, evaluates it with its console, timers, environment, request and
 * database in scope, waits for what it left pending, and says on which line it failed. The same
 * code runs programs in a terminal and inside the app.
 */
import { basename, dirname, relative } from "node:path";
import type { Temuan } from "../analisis/index.ts";
import { buatRuntime, type RuntimeHtml } from "../bahasa/runtime-html.ts";
import { sumberRealm } from "../bahasa/terjemah-galat.ts";
import { NAMA_DETAK } from "../kompilasi/detak.ts";
import { kompilasiProgram } from "../kompilasi/kompilator.ts";
import { rakitPustakaProyek } from "../kompilasi/pustaka-proyek.ts";
import { bungkusProgram } from "../kompilasi/unit.ts";
import { buatContextKomponen, type ImporKomponen } from "../komponen/pemanggil.ts";
import { adalahBawaan } from "../komponen/pustaka-bawaan.ts";
import type { PerubahanSesi } from "../runtime/permintaan-lingkungan.ts";
import { rakitSkrip } from "../server/klien-sajian.ts";
import { buatBasisData, type KueriBasisData } from "./basis-data.ts";
import { buatLingkup, evaluasi } from "./evaluasi.ts";
import { petakanGalat } from "./galat-eksekusi.ts";
import { JamProgram } from "./jam-program.ts";
import { buatKonsolLanjutan, type JenisKonsol, type KeluaranKonsol } from "./konsol.ts";
import { buatKonteksHttp, type RekamanPermintaan } from "./konteks-http.ts";
import { buatLingkungan, type VariabelProses } from "./lingkungan.ts";
import { buatPemformat } from "./pemformat-nilai.ts";
import { catatPenolakan } from "./penolakan.ts";
import { buatRegistriPustaka } from "./registri-pustaka.ts";

export interface OpsiProgram {
  /** Confines what the program reads; the program's own folder when absent. */
  root?: string;
  ketat?: boolean;
  batasWaktuMs?: number;
  batasTotalMs?: number;
  signal?: AbortSignal;
  onKonsol?: KeluaranKonsol;
  onPeringatan?: (temuan: Temuan) => void;
  permintaan?: RekamanPermintaan;
  basisDataQuery?: KueriBasisData;
  /** Variables of the process, where there is one. */
  env?: VariabelProses;
}

export interface ResponsHalaman extends PerubahanSesi {
  /** Absent when the program only set cookies or changed the session. */
  status?: number;
  badan?: string;
  jenis?: string;
  lokasi?: string;
  kuki: string[];
}

export interface HasilProgram {
  /** What the program returned, or the body of its response. */
  nilai: unknown;
  peringatan: Temuan[];
  /** The page's client script. */
  klien?: string;
  respons?: ResponsHalaman;
}

const BATAS_WAKTU_MS = 5000;
const BATAS_TOTAL_MS = 30_000;

export async function jalankanProgram(
  berkas: string,
  opsi: OpsiProgram = {},
): Promise<HasilProgram> {
  const root = opsi.root ?? dirname(berkas);
  const { ketat, signal, onPeringatan } = opsi;
  const terkompilasi = kompilasiProgram(berkas, root, { ketat, onPeringatan });
  const namaProgram = relative(root, berkas) || basename(berkas);

  const jam = new JamProgram({
    batasWaktuMs: opsi.batasWaktuMs ?? BATAS_WAKTU_MS,
    batasTotalMs: opsi.batasTotalMs ?? BATAS_TOTAL_MS,
    signal,
  });
  const html = buatRuntime();
  const http = buatKonteksHttp(opsi.permintaan);
  const { onKonsol, basisDataQuery } = opsi;
  const kueri: KueriBasisData | undefined =
    basisDataQuery && ((...argumen) => jam.nantikan(basisDataQuery(...argumen)));
  const lingkup = buatLingkup({
    console: buatKonsol((jenis, teks) => {
      if (!jam.berakhir) onKonsol?.(jenis, teks);
    }),
    __kwg: Object.freeze({ ...html.RUNTIME_KWG, ...buatRegistriPustaka() }),
    [NAMA_DETAK]: jam.detak,
    permintaan: http.permintaan,
    respons: http.respons,
    basisData: buatBasisData(kueri, root, signal),
    ...jam.fungsiPewaktu(),
    fetch: () =>
      Promise.reject(
        new Error(
          "Jaringan tidak tersedia di IDE (deny-by-default): izin host per proyek belum ada.",
        ),
      ),
    lingkungan: buatLingkungan(root, opsi.env),
    ...fungsiKomponen(terkompilasi.daftarImport, root, html),
  });

  /** Errors of these sources are traced to their own lines; those of the standard library are not. */
  const peta = new Map([[namaProgram, terkompilasi.peta]]);
  const penolakan = catatPenolakan(namaProgram);
  const lepasSifatGalat = pasangSifatGalat();
  try {
    const pustaka = rakitPustakaProyek(terkompilasi.daftarPustaka, {
      root,
      berkasProgram: namaProgram,
      ketat,
      detak: true,
    });
    for (const satu of pustaka) {
      if (!adalahBawaan(satu.rel)) peta.set(satu.rel, satu.peta);
      // Only registers the library; its body runs at the first import.
      evaluasi(`(function(){ ${satu.skrip}\n})()`, satu.rel, lingkup);
    }
    jam.mulai();
    let nilai = evaluasi(bungkusProgram(terkompilasi.badanJs), namaProgram, lingkup);
    if (adalahJanji(nilai)) nilai = await jam.tungguNilai(nilai);
    await jam.tungguSelesai();
    if (penolakan.alasan.size > 0) throw penolakan.alasan.values().next().value;

    const klien = terkompilasi.klien.length > 0 ? rakitSkrip(terkompilasi.klien) : undefined;
    const respons = bacaRespons(http.rincianRespons(nilai));
    if (respons?.status !== undefined) nilai = respons.badan;
    else if (html.adalahHtml(nilai)) nilai = String(nilai);
    return { nilai, peringatan: terkompilasi.peringatan, klien, respons };
  } catch (galat) {
    const kesalahan = petakanGalat(galat, peta, namaProgram);
    kesalahan.statusHttp = http.kenaliGalatBadan(galat);
    throw kesalahan;
  } finally {
    penolakan.lepas();
    lepasSifatGalat();
    jam.akhiri();
  }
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
  daftarImport: readonly ImporKomponen[],
  root: string,
  { html, keTeks }: RuntimeHtml,
): Record<string, (argumen?: Readonly<Record<string, unknown>> | null) => unknown> {
  const perender = buatContextKomponen(daftarImport, root);
  return Object.fromEntries(
    daftarImport.map(({ nama }) => [
      nama,
      (argumen) => {
        const { slot, ...lain } = argumen ?? {};
        const teks = Object.fromEntries(Object.entries(lain).map(([k, v]) => [k, keTeks(v)]));
        // As in an html block: only markup made by one stays markup, a visitor's text never is.
        const isiSlot = String(html(["", ""], [slot || ""]));
        return html([perender[nama](JSON.stringify(teks), isiSlot)], []);
      },
    ]),
  );
}

function bacaRespons(
  rincian: ReturnType<ReturnType<typeof buatKonteksHttp>["rincianRespons"]>,
): ResponsHalaman | undefined {
  if (!rincian) return undefined;
  return { ...rincian, kuki: Array.from(rincian.kuki) };
}

let pemakaiSifatGalat = 0;

/** Errors have `pesan` and `jejak` as long as a program runs. */
function pasangSifatGalat(): () => void {
  if (pemakaiSifatGalat++ === 0) {
    try {
      evaluasi(sumberRealm(), "terjemah-galat", { nama: [], nilai: [] });
    } catch {
      // An earlier program has fixed the errors' prototype: that must not stop this one.
    }
  }
  return () => {
    if (--pemakaiSifatGalat > 0) return;
    for (const nama of ["pesan", "jejak"]) Reflect.deleteProperty(Error.prototype, nama);
  };
}

function adalahJanji(nilai: unknown): nilai is PromiseLike<unknown> {
  return (
    ((typeof nilai === "object" && nilai !== null) || typeof nilai === "function") &&
    "then" in nilai &&
    typeof nilai.then === "function"
  );
}
