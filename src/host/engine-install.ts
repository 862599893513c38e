/** Puts an engine package in the place of the engine that is active, or the built-in one back. */
import { pesanGalat } from "../engine/kesalahan.ts";
import { buatPeta } from "./engine-loader.ts";
import { type BerkasEngine, type HasilPeriksa, validasiBerkas } from "./engine-package.ts";
import { TAMBALAN, tambalModulPaket } from "./engine-patches.ts";
import {
  ambilKeadaanEngine,
  type KeadaanEngine,
  loadEngine,
  pasangEngine,
  type TeksEngine,
} from "./engine-registry.ts";
import { TanpaJawaban, ujiAsap } from "./engine-trial.ts";
import { pasangTeksEngine } from "./program-host.ts";

/** `tanpaJawaban`: it has kept its user waiting, and would do so again. */
export type HasilPasang = HasilPeriksa & { tanpaJawaban?: true };

const TETAP_AKTIF = "Engine sebelumnya tetap aktif.";
const SEDANG_BERJALAN =
  "Operasi engine lain sedang berjalan; tunggu sampai selesai lalu coba lagi.";

let sedangBerjalan = false;

/**
 * Runs the package's code, and tries it out unless that has been done. Never rejects; after a failure
 * the engine from before is active again.
 */
export async function installEngine(files: BerkasEngine, sudahDiuji = false): Promise<HasilPasang> {
  if (sedangBerjalan) return { ok: false, message: SEDANG_BERJALAN };
  const diperiksa = validasiBerkas(files);
  if (!diperiksa.ok) return diperiksa;
  sedangBerjalan = true;
  try {
    return await pasang(files, sudahDiuji);
  } finally {
    sedangBerjalan = false;
  }
}

export function restoreBundledEngine(): void {
  if (sedangBerjalan) throw new Error(SEDANG_BERJALAN);
  pasangEngine(null);
  pasangTeksEngine();
}

async function pasang(files: BerkasEngine, sudahDiuji: boolean): Promise<HasilPasang> {
  let modul: ReadonlyMap<string, string>;
  try {
    modul = tambal(files);
  } catch (galat) {
    return { ok: false, message: `${pesanGalat(galat)} ${TETAP_AKTIF}` };
  }
  const sebelumnya = ambilKeadaanEngine();
  try {
    // Whoever goes back to it must not wait.
    await loadEngine();
    aktifkan({ peta: buatPeta(modul), bin: files["bin/kwg.js"], teks: teksPaket(files) });
    if (!sudahDiuji) await ujiAsap();
    return { ok: true };
  } catch (galat) {
    aktifkan(sebelumnya);
    const message = `Engine dari paket gagal uji asap: ${pesanGalat(galat)}. ${TETAP_AKTIF}`;
    return { ok: false, message, ...(galat instanceof TanpaJawaban && { tanpaJawaban: true }) };
  }
}

function aktifkan({ peta, bin, teks }: KeadaanEngine): void {
  pasangEngine(peta, bin, teks);
  pasangTeksEngine();
}

/** The texts that the package's modules may ask for: its own, as the app needs them, and its manifest. */
function tambal(files: BerkasEngine): ReadonlyMap<string, string> {
  for (const jalur of Object.keys(TAMBALAN)) {
    if (Object.hasOwn(files, `src/${jalur}.js`)) continue;
    throw new Error(`Engine ini tidak punya ${jalur}.js yang dibutuhkan tambalan IDE.`);
  }
  const modul = new Map([["package.json", files["package.json"]]]);
  for (const [jalur, teks] of Object.entries(files)) {
    const nama = /^src\/(.+)\.js$/.exec(jalur)?.[1];
    if (nama !== undefined) modul.set(jalur, tambalModulPaket(nama, teks));
  }
  return modul;
}

function teksPaket(files: BerkasEngine): TeksEngine {
  const server = files["src/server.js"];
  return {
    "/__kwg__/pustaka-bawaan": isiFolder(files, "src/pustaka-bawaan/"),
    "/__kwg__/template-proyek": isiFolder(files, "template-proyek/"),
    "/__kwg__/klien": isiFolder(files, "src/klien/"),
    "/__kwg__/src": server === undefined ? {} : { "server.js": server },
  };
}

function isiFolder(files: BerkasEngine, folder: string): Record<string, string> {
  return Object.fromEntries(
    Object.entries(files)
      .filter(([jalur]) => jalur.startsWith(folder))
      .map(([jalur, teks]) => [jalur.slice(folder.length), teks]),
  );
}
