/** Where the project's own libraries have a name that a program uses without taking it over. */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";

const FOLDER = "pustaka";
/** Libraries export only at the start of a line. */
const EKSPOR =
  /^ekspor\s+(?:asinkron\s+)?(?:fungsi\b\s*\*?|tetap\b|ubah\b|kelas\b)\s*([\p{L}_$][\p{L}\p{N}_$]*)/gmu;

/** Gives the path of the library that exports the name, as a program imports it. They are read with the first name. */
export function pencariPustaka(root: string): (nama: string) => string | null {
  let letak: ReadonlyMap<string, string> | undefined;
  return (nama) => {
    letak ??= bacaEkspor(root);
    return letak.get(nama) ?? null;
  };
}

function bacaEkspor(root: string): ReadonlyMap<string, string> {
  const letak = new Map<string, string>();
  try {
    for (const berkas of readdirSync(join(root, FOLDER)).sort()) {
      if (!berkas.endsWith(".indo")) continue;
      const teks = readFileSync(join(root, FOLDER, berkas), "utf8");
      for (const [, nama = ""] of teks.matchAll(EKSPOR)) {
        if (!letak.has(nama)) letak.set(nama, `${FOLDER}/${berkas}`);
      }
    }
  } catch {
    // Without such a folder there is nothing to name.
  }
  return letak;
}
