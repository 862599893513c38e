/**
 * What surrounds a program while it runs: the names that it finds, and the reading of what it gives
 * back.
 */
import { keJson } from "../bahasa/ke-json.ts";
import * as pembaca from "../bahasa/pembaca.ts";
import type { RuntimeHtml } from "../bahasa/runtime-html.ts";
import { NAMA_DETAK, NAMA_TIMBANG } from "../kompilasi/detak.ts";
import { buatPerender, type KomponenTerbaca } from "../komponen/perender.ts";
import type { PermintaanLingkungan, RincianRespons } from "../runtime/permintaan-lingkungan.ts";
import { buatBasisData, type KueriBasisData } from "./basis-data.ts";
import { type BatasProgram, JamProgram } from "./jam-program.ts";
import { type AmbilJaringan, buatFetch, TANPA_JARINGAN } from "./jaringan-program.ts";
import { buatKonsolLanjutan, type JenisKonsol, type KeluaranKonsol } from "./konsol.ts";
import type { PenjagaMemori } from "./memori.ts";
import { buatPemformat, inspeksi } from "./pemformat-nilai.ts";
import type { HasilRuang, ResponsHalaman } from "./pesan.ts";
import { buatRegistriPustaka } from "./registri-pustaka.ts";

/** What the host does for a program, which reaches neither files nor network itself. */
export interface Host {
  kueri: KueriBasisData;
  /** Absent where the program may reach no network. */
  ambil?: AmbilJaringan;
}

export interface Sekitar {
  jam: JamProgram;
  memori: PenjagaMemori;
  http: PermintaanLingkungan;
  html: RuntimeHtml;
  keluaran: KeluaranKonsol;
  host: Host;
}

/** As deep as the command-line tool shows a program's value. */
const KEDALAMAN_TAMPILAN = 4;

/** A clock whose ticks watch the memory as well. `saatDetak` gets the time whenever one has read it. */
export function buatJam(
  batas: BatasProgram,
  memori: PenjagaMemori,
  saatDetak: (kini: number) => void,
): JamProgram {
  const jam = new JamProgram(batas, (kini) => {
    saatDetak(kini);
    const perluTimbang = memori.periksa(kini);
    jam.tiapDetak = memori.melacak;
    return perluTimbang;
  });
  return jam;
}

/** By name. `lingkungan` are the project's variables as programs see them. */
export function susunSekitar(
  komponen: readonly KomponenTerbaca[],
  lingkungan: object,
  { jam, memori, http, html, keluaran, host: { kueri, ambil } }: Sekitar,
): Record<string, unknown> {
  return {
    console: buatKonsol(keluaran),
    __kwg: Object.freeze({ ...pembaca, ...html.RUNTIME_KWG, ...buatRegistriPustaka() }),
    [NAMA_DETAK]: jam.detak,
    [NAMA_TIMBANG]: memori.timbang,
    permintaan: http.permintaan,
    respons: http.respons,
    basisData: buatBasisData((...isi) => jam.nantikan(kueri(...isi)), ""),
    ...jam.fungsiPewaktu(),
    fetch: buatFetch(ambil ? (permintaan) => jam.nantikan(ambil(permintaan)) : TANPA_JARINGAN),
    lingkungan,
    ...fungsiKomponen(komponen, html),
  };
}

/** `nilai` is what the program returned, after it was waited for; `untukKonsol` if a console shows it. */
export function bacaHasil(
  nilai: unknown,
  { http, html }: Pick<Sekitar, "http" | "html">,
  untukKonsol: boolean,
): HasilRuang {
  const respons = bacaRespons(http.rincianRespons(nilai));
  if (respons?.status !== undefined) return { nilai: respons.badan, respons };
  if (html.adalahHtml(nilai)) return { nilai: String(nilai), respons };
  const adalahTeks = nilai === undefined || typeof nilai === "string";
  const tampilan = untukKonsol && !adalahTeks ? inspeksi(nilai, KEDALAMAN_TAMPILAN) : undefined;
  return { nilai: untukKonsol ? salinBilaDapat(nilai) : salin(nilai), tampilan, respons };
}

export function adalahJanji(nilai: unknown): nilai is PromiseLike<unknown> {
  return (
    ((typeof nilai === "object" && nilai !== null) || typeof nilai === "function") &&
    "then" in nilai &&
    typeof nilai.then === "function"
  );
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
          const teks = Object.entries(lain).map(([k, v]) => [
            k,
            v === false || v == null ? v : keTeks(v),
          ]);
          // As in an html block: only markup made by one stays markup, a visitor's text never is.
          const isiSlot = String(html(["", ""], [slot || ""]));
          return html([render(Object.fromEntries(teks), isiSlot)], []);
        },
      ];
    }),
  );
}

function bacaRespons(rincian: RincianRespons | undefined): ResponsHalaman | undefined {
  if (!rincian) return undefined;
  return { ...rincian, kuki: Array.from(rincian.kuki) };
}

/** A console shows the value itself. */
function salinBilaDapat(nilai: unknown): unknown {
  try {
    return salin(nilai);
  } catch {
    return undefined;
  }
}

/** Objects stay in the room; out goes what JSON keeps of them. */
function salin(nilai: unknown): unknown {
  if (typeof nilai === "symbol") return undefined;
  if (typeof nilai !== "object" && typeof nilai !== "function") return nilai;
  const teks = keJson(nilai);
  return teks === undefined ? undefined : JSON.parse(teks);
}
