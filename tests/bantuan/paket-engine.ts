/** The engine as it is built now, to be installed as a package. */
import { readdirSync, readFileSync } from "node:fs";
import { join, relative } from "node:path";
import { PROJECT } from "./build-once.ts";
import { tulisZip } from "./zip.ts";

/** Path below the package's root → text. */
export function berkasEngine(): Record<string, string> {
  const folder = join(PROJECT, "dist", "engine");
  return Object.fromEntries(
    readdirSync(folder, { recursive: true, withFileTypes: true })
      .filter((entri) => entri.isFile())
      .map((entri) => join(entri.parentPath, entri.name))
      .map((berkas) => [relative(folder, berkas), readFileSync(berkas, "utf8")]),
  );
}

export function arsipEngine(files: Record<string, string>): Uint8Array {
  return tulisZip(Object.entries(files).map(([nama, isi]) => ({ nama: `engine/${nama}`, isi })));
}
