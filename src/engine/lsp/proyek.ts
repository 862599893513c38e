/** Where a document's project begins, and which components and libraries it holds. */
import { lstatSync, readdirSync } from "node:fs";
import { dirname, isAbsolute, join, relative, resolve, sep } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import { BERKAS_RUTE, cariAkarProyek } from "../rute/akar-proyek.ts";

/** What the server knows of the project, for the features that read other files. */
export interface OpsiProyek {
  /** Uri of the folder that the client has open, or of several. */
  rootUri?: string | readonly string[] | null;
  /** The editor's text of a file (absolute path), which wins over the disk; null when not open. */
  teksTerbuka?: (jalur: string) => string | null;
  /** Every open script. */
  semuaTerbuka?: readonly { uri: string; teks: string }[];
}

const MAKS_ENTRI = 300;
/** Levels of folders below the root. */
const MAKS_TINGKAT = 4;

/**
 * The root of the document's project as an absolute path: without a route file above it the client's
 * folder that it lies in, else null.
 */
export function akarProyek(uri: string, rootUri?: OpsiProyek["rootUri"]): string | null {
  try {
    const folder = dirname(fileURLToPath(uri));
    return cariAkarProyek(folder) ?? folderKlien(folder, rootUri);
  } catch {
    return null;
  }
}

/** One folder of the client may lie in another; then the inner one counts. */
function folderKlien(folder: string, rootUri: OpsiProyek["rootUri"]): string | null {
  const memuat = [rootUri ?? []]
    .flat()
    .map((uri) => fileURLToPath(uri))
    .filter((luar) => !relative(luar, folder).startsWith(".."));
  return memuat.sort((a, b) => b.length - a.length)[0] ?? null;
}

/** Component files as "./komponen/kartu.kwg". */
export function cariKomponen(akar: string): string[] {
  return cariBerkas(akar, (nama) => nama.endsWith(".kwg") && nama !== BERKAS_RUTE).map(
    (berkas) => `./${berkas}`,
  );
}

/** Library files as "pustaka/harga.indo". */
export function cariPustaka(akar: string): string[] {
  return cariBerkas(akar, (nama) => nama.endsWith(".indo"));
}

/**
 * The uri of a component file named from the project root; null when it is none of the project.
 * For tests, and for programs that load the engine's modules.
 */
export function uriBerkasKomponen(
  path: unknown,
  uri: string,
  rootUri?: OpsiProyek["rootUri"],
): string | null {
  const akar = akarProyek(uri, rootUri);
  if (akar === null || typeof path !== "string") return null;
  try {
    const mutlak = resolve(akar, path);
    const rel = relative(akar, mutlak);
    if (rel === "" || rel.startsWith("..") || isAbsolute(rel)) return null;
    return lstatSync(mutlak).isFile() ? pathToFileURL(mutlak).href : null;
  } catch {
    return null;
  }
}

/** What belongs to the project: no links, hidden files or packages. Empty for an unreadable folder. */
export function isiFolder(folder: string) {
  try {
    return readdirSync(folder, { withFileTypes: true }).filter(
      (entri) =>
        !entri.isSymbolicLink() && !entri.name.startsWith(".") && entri.name !== "node_modules",
    );
  } catch {
    return [];
  }
}

function cariBerkas(akar: string, cocok: (nama: string) => boolean): string[] {
  const hasil: string[] = [];
  telusuri(akar, 0);
  return hasil.sort();

  function telusuri(folder: string, tingkat: number): void {
    if (tingkat > MAKS_TINGKAT || hasil.length >= MAKS_ENTRI) return;
    for (const entri of isiFolder(folder)) {
      const { name } = entri;
      const jalur = join(folder, name);
      if (entri.isDirectory()) telusuri(jalur, tingkat + 1);
      else if (entri.isFile() && cocok(name) && hasil.length < MAKS_ENTRI) {
        hasil.push(relative(akar, jalur).split(sep).join("/"));
      }
    }
  }
}
