/** Runs programs and finds pages inside the app, with whichever engine is active. */
import type { HasilProgram, OpsiProgram } from "../engine/eksekusi/program.ts";
import type { Rute } from "../engine/rute/parser.ts";
import { modul } from "./engine-modules.ts";
import { ambilKeadaanEngine, loadEngine, type TeksEngine } from "./engine-registry.ts";
import { bawaan, contoh, klien, lisensi, muatSrcHttp, templat } from "./engine-texts.ts";
import { prepareThread } from "./program-frame.ts";
import { getActiveVfs, setActiveVfs, Vfs } from "./vfs.ts";

export type RuteCocok =
  { metodeTak: string[] } | { target: string; params: Record<string, string>; pola: string };

/** Where the engine sees the project. */
export const WORKSPACE_ROOT = "/workspace";

const TEKS_BAWAAN: TeksEngine = {
  "/__kwg__/pustaka-bawaan": bawaan,
  "/__kwg__/template-proyek": templat,
  "/__kwg__/klien": klien,
  "/__kwg__/lisensi": lisensi,
};
/** What only `kwg build` reads: it comes when that is called. */
const FOLDER_BUILD = "/__kwg__/src";

/** The example's page is read in a preview here, not in a browser. */
const AJAKAN_PERAMBAN = "Ubah berkas itu, simpan, lalu muat ulang browser.";
const AJAKAN_PRATINJAU = "Ubah berkas itu, lalu lihat hasilnya di Pratinjau.";

/** Makes a new file system the active one, with the active engine's texts and, if asked, the example. */
export function bootVfs({ contoh: denganContoh = true } = {}): Vfs {
  const vfs = new Vfs(WORKSPACE_ROOT);
  setActiveVfs(vfs);
  pasangTeksEngine(vfs);
  vfs.fs.mkdirSync(WORKSPACE_ROOT, { recursive: true });
  if (denganContoh) {
    for (const [rel, teks] of Object.entries(contoh)) {
      vfs.writeText(`${WORKSPACE_ROOT}/${rel}`, teks.replace(AJAKAN_PERAMBAN, AJAKAN_PRATINJAU));
    }
  }
  return vfs;
}

/** To be called whenever another engine has become the active one. */
export function pasangTeksEngine(vfs = getActiveVfs()): void {
  const teks = { ...TEKS_BAWAAN, ...ambilKeadaanEngine().teks, [FOLDER_BUILD]: {} };
  for (const [titik, isi] of Object.entries(teks)) vfs.mount(titik, isi);
}

/** To be called before `kwg build`. An installed engine has brought its own. */
export async function pasangTeksBuild(): Promise<void> {
  const teks = ambilKeadaanEngine().teks[FOLDER_BUILD] ?? (await muatSrcHttp());
  getActiveVfs().mount(FOLDER_BUILD, teks);
}

export async function jalankanProgram(berkas: string, opsi?: OpsiProgram): Promise<HasilProgram> {
  await Promise.all([loadEngine(), getActiveVfs().prepareTexts([berkas])]);
  return modul("eksekusi/program").jalankanProgram(berkas, opsi);
}

/** Makes the thread of the next program ready, with the run-time of the active engine. */
export async function prepareProgram(): Promise<void> {
  await loadEngine();
  prepareThread(modul("eksekusi/naskah-ruang").NASKAH_RUANG);
}

/** The root of the project to which a folder belongs: without a route file above it the workspace. */
export function akarProyek(folder: string): string {
  return modul("rute/akar-proyek").cariAkarProyek(folder) ?? WORKSPACE_ROOT;
}

/** In the order of the route file. Throws when that is not valid. */
export function listRoutes(teksRute: string): Rute[] {
  return modul("rute/parser").parseRuteDariSource(teksRute);
}

/** Where a path of the project leads; null when no route has it. */
export function matchRoute(teksRute: string, jalur: string, metode = "GET"): RuteCocok | null {
  const rute = modul("rute/parser").parseRuteDariSource(teksRute);
  const { PencocokRute } = modul("rute/matcher");
  const diminta = metode === "POST" ? "POST" : "GET";
  const hasil = new PencocokRute(rute).selidiki(diminta, jalur || "/");
  if (!hasil || "opsi" in hasil) return null;
  if ("metodeTak" in hasil) return { metodeTak: hasil.metodeTak };
  const { target, params, path } = hasil.rute;
  return { target, params, pola: path };
}
