/**
 * The one look-up through which the app reaches engine code. It serves the built-in engine, or all
 * of an installed one: the two are never mixed, and a switch holds for the very next look-up.
 */
import type { ModulEngine, PetaModul } from "./engine-map.ts";
import { bin as binBawaan } from "./engine-texts.ts";
import type { FolderTexts } from "./vfs.ts";

/** Folder in the in-memory file system → the texts in it. */
export type TeksEngine = Readonly<Record<string, FolderTexts>>;

export interface KeadaanEngine {
  /** The installed engine's modules, or null while the built-in one is active. */
  peta: PetaModul | null;
  /** The installed engine's command-line text. */
  bin: string | null;
  /** What the installed engine reads in place of the built-in one's texts. */
  teks: TeksEngine;
}

const BAWAAN: KeadaanEngine = { peta: null, bin: null, teks: {} };

let keadaan = BAWAAN;
/** Null until the built-in engine has been loaded. */
let petaBawaan: PetaModul | null = null;
let pemuatan: Promise<void> | null = null;
const instans = new Map<string, ModulEngine>();

/**
 * The editor is there before the engine: whoever needs engine code waits for this first. After a
 * failure the next call tries again.
 */
export function loadEngine(): Promise<void> {
  pemuatan ??= import("./engine-module-map.ts").then(
    ({ PETA_BAWAAN }) => {
      petaBawaan = PETA_BAWAAN;
    },
    (galat) => {
      pemuatan = null;
      throw new Error("Engine Kawung gagal dimuat. Muat ulang aplikasi.", { cause: galat });
    },
  );
  return pemuatan;
}

export function isEngineLoaded(): boolean {
  return petaBawaan !== null;
}

export function M(jalur: string): ModulEngine {
  const tersimpan = instans.get(jalur);
  if (tersimpan) return tersimpan;
  const peta = keadaan.peta ?? petaBawaan;
  if (!peta) throw new Error("Engine Kawung belum dimuat.");
  const muat = peta.get(jalur);
  if (!muat) throw new Error(`Modul engine tidak ditemukan: ${jalur}`);
  const modul = muat();
  instans.set(jalur, modul);
  return modul;
}

export function pasangEngine(
  peta: PetaModul | null,
  bin: string | null = null,
  teks: TeksEngine = {},
): void {
  keadaan = peta ? { peta, bin, teks } : BAWAAN;
  instans.clear();
}

export function ambilKeadaanEngine(): KeadaanEngine {
  return keadaan;
}

export function activeEngine(): "impor" | "bawaan" {
  return keadaan.peta ? "impor" : "bawaan";
}

export function binSource(): string {
  return keadaan.bin || binBawaan;
}
