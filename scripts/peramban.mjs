// Finds Chromium: first the one that the user names, then what PATH has.
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const NAMA_PROGRAM = ["chromium", "chromium-browser", "google-chrome", "chrome"];

function bisaDijalankan(jalur) {
  try {
    accessSync(jalur, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** The path of the Chromium program, or null when there is none. */
export function cariPeramban() {
  const dipilih = process.env.KAWUNG_CHROMIUM;
  if (dipilih) return bisaDijalankan(dipilih) ? dipilih : null;
  for (const folder of (process.env.PATH ?? "").split(delimiter)) {
    for (const nama of NAMA_PROGRAM) {
      const jalur = join(folder, nama);
      if (folder && bisaDijalankan(jalur)) return jalur;
    }
  }
  return null;
}
