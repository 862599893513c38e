/** Packs a project into one archive that every system's programs can read. */
import { type ZipOptions, type Zippable, zipSync } from "fflate";

export interface PackedFile {
  /** Relative to the project. */
  path: string;
  data: Uint8Array;
}

/** Tells readers that names are UTF-8 and that the attributes hold a Unix mode. */
const UNIX = 3;
const FILE_MODE = 0o100644;
const FOLDER_MODE = 0o40755;
const LEVEL = 6;
const UNNAMED = "workspace";

/** The archive's name without its ending, and the name of the one folder in it. */
export function namaZipWorkspace(name: string): string {
  const plain = name
    .normalize("NFKC")
    .replace(/[^A-Za-z0-9._-]+/g, "-")
    .replace(/^[.-]+/, "")
    .slice(0, 48)
    .replace(/[.-]+$/, "");
  return plain || UNNAMED;
}

/** Throws when two paths would become one on systems that take letter case or accents for the same. */
export function buatZipWorkspace(
  name: string,
  files: readonly PackedFile[],
  dirs: readonly string[],
): Uint8Array {
  const top = namaZipWorkspace(name);
  const spellings = new Map<string, string>();
  const entries: Zippable = {};
  for (const path of dirs) {
    checkPath(path, spellings);
    entries[`${top}/${path}/`] = [new Uint8Array(), optionsFor(FOLDER_MODE)];
  }
  for (const { path, data } of files) {
    checkPath(path, spellings);
    entries[`${top}/${path}`] = [data, optionsFor(FILE_MODE)];
  }
  return zipSync(entries);
}

function optionsFor(mode: number): ZipOptions {
  return { level: LEVEL, os: UNIX, attrs: (mode << 16) >>> 0 };
}

function checkPath(path: string, spellings: Map<string, string>): void {
  const segments = path.split("/");
  if (
    /[\\\0]/.test(path) ||
    segments.some((name) => name === "" || name === "." || name === "..")
  ) {
    throw new Error(`Jalur tidak aman untuk ZIP: ${path}`);
  }
  for (let count = 1; count <= segments.length; count++) {
    const part = segments.slice(0, count).join("/");
    const key = part.normalize("NFC").toLowerCase();
    const known = spellings.get(key) ?? part;
    if (known !== part) {
      throw new Error(
        `Jalur ZIP hanya berbeda huruf besar/kecil: ${known} dan ${part}. Samakan ejaannya agar arsip tetap portabel.`,
      );
    }
    spellings.set(key, part);
  }
}
