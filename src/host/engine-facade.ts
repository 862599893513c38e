/**
 * The app's one door to the engine. Whoever stands above this folder calls what is listed here, so
 * that an installed engine answers everywhere at once. Paths are absolute in the in-memory file
 * system; failures of the engine pass through unchanged.
 *
 * The built-in engine loads behind the first picture: whoever needs it awaits `loadEngine()`, as the promises
 * given here do by themselves.
 */
import type { KueriBasisData } from "../engine/eksekusi/basis-data.ts";
import { BATAS_HALAMAN } from "../engine/eksekusi/batas.ts";
import type { RekamanPermintaan } from "../engine/eksekusi/konteks-http.ts";
import type { HasilProgram } from "../engine/eksekusi/program.ts";
import { VERSI } from "../engine/info.ts";
import type { HasilFormat } from "../engine/pemformat/indeks.ts";
import { bergiliran } from "../engine/util/bertahap.ts";
import { modul } from "./engine-modules.ts";
import { activeEngine, isEngineLoaded, loadEngine } from "./engine-registry.ts";
import { type OpsiSesi, SesiLsp } from "./lsp-session.ts";
import { akarProyek, jalankanProgram } from "./program-host.ts";
import { type OpsiShell, Shell } from "./shell.ts";
import { dirname } from "./shims/path.ts";
import { fileURLToPath } from "./shims/url.ts";

export type { KueriBasisData } from "../engine/eksekusi/basis-data.ts";
export type { RekamanPermintaan } from "../engine/eksekusi/konteks-http.ts";
export type { HasilProgram, ResponsHalaman } from "../engine/eksekusi/program.ts";
export {
  installEngine,
  restoreBundledEngine,
} from "./engine-install.ts";
export { MAKS_ARSIP_ENGINE, readEnginePackage } from "./engine-package.ts";
export {
  type EngineMeta,
  readStoredEngine,
  type StoredEngine,
} from "./engine-record.ts";
export { activeEngine, isEngineLoaded, loadEngine } from "./engine-registry.ts";
export type { SesiLsp } from "./lsp-session.ts";
export {
  bootVfs,
  listRoutes,
  matchRoute,
  prepareProgram,
  type RuteCocok,
  WORKSPACE_ROOT,
} from "./program-host.ts";
export type { BarisKonsol, HasilLengkapi, PelaksanaKwgDb, Shell } from "./shell.ts";
export type { Backend, DiskStatus, Vfs } from "./vfs.ts";

export function engineVersion(): string {
  return activeEngine() === "bawaan" ? VERSI : modul("info").VERSI;
}

export function createLspSession(options?: OpsiSesi): SesiLsp {
  return new SesiLsp(options);
}

export function createShell(options?: OpsiShell): Shell {
  return new Shell(options);
}

/** Rejects when the text is not valid; never gives half a result. Works in short steps. */
export async function formatSource(text: string): Promise<HasilFormat> {
  await loadEngine();
  return bergiliran(modul("pemformat/indeks").formatTeksBertahap(text));
}

/** `request` is absent when a page is only looked at. An aborted run rejects at once. */
export async function renderPage(
  path: string,
  request: RekamanPermintaan | undefined,
  basisDataQuery: KueriBasisData,
  signal?: AbortSignal,
): Promise<HasilProgram> {
  await loadEngine();
  return jalankanProgram(path, {
    root: akarProyek(dirname(path)),
    ...BATAS_HALAMAN,
    detakKlien: true,
    permintaan: request,
    basisDataQuery,
    signal,
  });
}

/** What browsers put before the message of an error in a page. */
const UNCAUGHT = /^Uncaught (?:\w*Error: )?/;

/**
 * A message with its meaning behind it, if a browser has worded it in English. Of a program's error,
 * `original` is what the browser said.
 */
export function explainMessage(message: string, original = message): string {
  if (!isEngineLoaded()) return message;
  const plain = original.replace(UNCAUGHT, "").replace(/ \([^()]*baris \d+\)$/, "");
  const meaning = modul("bahasa/terjemah-galat").terjemahkanPesan(plain);
  return meaning === null ? message.replace(UNCAUGHT, "") : `${message}. Arti: ${meaning}`;
}

export function uriToPath(uri: string | { href: string }): string {
  return fileURLToPath(uri);
}
