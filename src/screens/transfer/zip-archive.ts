/** Packs a project into one archive that every system's programs can read. */
import { type Zippable, zipSync } from "fflate";
import { toPlainName } from "../../workspace/model/project-name.ts";

export interface PackedFile {
  /** Relative to the project. */
  path: string;
  data: Uint8Array<ArrayBuffer>;
}

/** Whoever unpacks by "unzip" gets letters such as "é" right only in archives of Unix, which also name permissions. */
const UNIX = 3;
const FILE = { os: UNIX, attrs: (0o100644 << 16) >>> 0 };
const FOLDER = { os: UNIX, attrs: (0o40755 << 16) >>> 0 };
const UNNAMED = "workspace";

/** The archive's name without its ending, and the name of the one folder in it. */
export function namaZipWorkspace(name: string): string {
  return toPlainName(name) || UNNAMED;
}

/** Throws when a path would lead elsewhere where the archive is unpacked. */
export function buatZipWorkspace(
  name: string,
  files: readonly PackedFile[],
  dirs: readonly string[],
): Blob {
  const top = namaZipWorkspace(name);
  const entries: Zippable = {};
  for (const path of dirs) {
    checkPath(path);
    entries[`${top}/${path}/`] = [new Uint8Array(), FOLDER];
  }
  for (const { path, data } of files) {
    checkPath(path);
    entries[`${top}/${path}`] = [data, FILE];
  }
  return new Blob([zipSync(entries)], { type: "application/zip" });
}

function checkPath(path: string): void {
  const segments = path.split("/");
  if (
    /[\\\0]/.test(path) ||
    segments.some((name) => name === "" || name === "." || name === "..")
  ) {
    throw new Error(`Jalur tidak aman untuk ZIP: ${path}`);
  }
}
