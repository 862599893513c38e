/** Packs a project into one archive that every system's programs can read. */
import { type Zippable, zipSync } from "fflate";
import { toPlainName } from "../../workspace/model/project-name.ts";

export interface PackedFile {
  /** Relative to the project. */
  path: string;
  data: Uint8Array<ArrayBuffer>;
}

/** The attributes hold a Unix mode. */
const UNIX = 3;
const FILE_MODE = 0o100644;
const FOLDER_MODE = 0o40755;
const UNNAMED = "workspace";

/** The archive's name without its ending, and the name of the one folder in it. */
export function namaZipWorkspace(name: string): string {
  return toPlainName(name) || UNNAMED;
}

/** Throws when a path would lead elsewhere where the archive is unpacked. */
export async function buatZipWorkspace(
  name: string,
  files: readonly PackedFile[],
  dirs: readonly string[],
): Promise<Blob> {
  const top = namaZipWorkspace(name);
  for (const path of [...dirs, ...files.map((file) => file.path)]) checkPath(path);
  const entries: Zippable = {};
  const add = (path: string, mode: number, data: Uint8Array<ArrayBuffer>) => {
    const level = data.length === 0 ? 0 : 6;
    entries[`${top}/${path}`] = [data, { os: UNIX, attrs: (mode << 16) >>> 0, level }];
  };
  for (const path of dirs) add(`${path}/`, FOLDER_MODE, new Uint8Array());
  for (const { path, data } of files) add(path, FILE_MODE, data);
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
