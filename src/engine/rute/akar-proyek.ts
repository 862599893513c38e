/**
 * Which project a file belongs to. Everybody asks here: what runs, builds, checks, previews or
 * migrates a project must take the same folder for its root, or imports that work in one place fail
 * in another.
 */
import { existsSync } from "node:fs";
import { dirname, join, resolve, sep } from "node:path";

export const BERKAS_RUTE = "rute.kwg";
/** For commands that need a project. */
export const TANPA_PROYEK =
  "Folder ini bukan proyek Kawung: rute.kwg tidak ada. Buat dengan kwg init.";

/**
 * The nearest folder upwards that holds a route file, `folder` included. Null without one. `ada` tells whether a file
 * exists.
 */
export function cariAkarProyek(
  folder: string,
  ada: (berkas: string) => boolean = existsSync,
): string | null {
  for (let kini = resolve(folder); ; kini = dirname(kini)) {
    if (ada(join(kini, BERKAS_RUTE))) return kini;
    if (kini === dirname(kini)) return null;
  }
}

/**
 * What a command says first of the folder that it takes for the project: a route file that somebody has left far above
 * makes his whole home one. Nothing to whoever stands there.
 */
export function sebutAkar(akar: string, cwd: string): string[] {
  return akar === resolve(cwd) ? [] : [`Proyek: ${akar}`];
}

/**
 * The root of what does without a route file: a program with its libraries, settings and data. Such files belong to the
 * workspace that they lie in, if there is one, else to their own folder.
 */
export function akarTanpaRute(folder: string, ruangKerja: string | undefined): string {
  const akar = cariAkarProyek(folder);
  const diRuang = ruangKerja !== undefined && memuat(ruangKerja, resolve(folder));
  // A route file above the workspace is not the workspace's.
  if (diRuang && (akar === null || !memuat(ruangKerja, akar))) return ruangKerja;
  return akar ?? resolve(folder);
}

function memuat(luar: string, folder: string): boolean {
  return folder === luar || folder.startsWith(`${luar}${sep}`);
}
