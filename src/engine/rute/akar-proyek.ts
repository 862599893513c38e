/**
 * Which project a file belongs to. Everybody asks here: what runs, builds, checks, previews or
 * migrates a project must take the same folder for its root, or imports that work in one place fail
 * in another.
 */
import { existsSync } from "node:fs";
import { dirname, join, resolve } from "node:path";

export const BERKAS_RUTE = "rute.kwg";
/** For commands that need a project. */
export const TANPA_PROYEK =
  "Folder ini bukan proyek Kawung: rute.kwg tidak ada. Buat dengan kwg init.";

/**
 * The nearest folder upwards that holds a route file, `folder` included. Null without one: the caller
 * then takes the workspace, where there is one. `ada` tells whether a file exists.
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
