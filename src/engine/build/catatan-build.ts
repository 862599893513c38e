/**
 * What a build has written into "dist", so that the next one removes just that. Whatever else lies there, such as
 * settings that somebody has written for the server, is not the build's.
 */
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, statSync } from "node:fs";
import { dirname, join } from "node:path";
import { type Bertahap, HARUS_LANJUT } from "../util/bertahap.ts";
import { PENANDA } from "./isi-dist.ts";

/** Path in "dist" → what its content is known by. */
type Tertulis = Readonly<Record<string, string>>;

/** A larger file is known by its size: to read a film would take longer than to build the site. */
const MAKS_DIBACA = 65_536;

/** `berkas` are all paths below `folder`. */
export function* susunCatatan(folder: string, berkas: Iterable<string>): Bertahap<string> {
  const tertulis: Record<string, string> = {};
  for (const rel of berkas) {
    tertulis[rel] = ciri(join(folder, rel));
    yield;
  }
  return JSON.stringify(tertulis);
}

/** Null for a folder of which nobody knows who has written what. */
export function bacaCatatan(dist: string): Tertulis | null {
  try {
    return JSON.parse(readFileSync(join(dist, PENANDA), "utf8"));
  } catch {
    return null;
  }
}

/** Whether somebody else has written or changed the file. `tempat` is where it lies now. */
export function milikLain(tertulis: Tertulis, rel: string, tempat: string): boolean {
  return !Object.hasOwn(tertulis, rel) || tertulis[rel] !== ciri(tempat);
}

/** Takes what is not the build's out of the site before, in `lama`, back to its place. */
export function* kembalikanMilikLain(
  tertulis: Tertulis,
  lama: string,
  dist: string,
): Bertahap<void> {
  const folder = [""];
  for (let kini = folder.pop(); kini !== undefined; kini = folder.pop()) {
    for (const entri of readdirSync(join(lama, kini), { withFileTypes: true })) {
      const rel = kini + entri.name;
      if (entri.isDirectory()) {
        folder.push(`${rel}/`);
        continue;
      }
      const [asal, tempat] = [join(lama, rel), join(dist, rel)];
      if (!existsSync(tempat) && milikLain(tertulis, rel, asal)) {
        mkdirSync(dirname(tempat), { recursive: true });
        renameSync(asal, tempat);
      }
      yield HARUS_LANJUT;
    }
  }
}

function ciri(berkas: string): string {
  const status = statSync(berkas, { throwIfNoEntry: false });
  if (!status?.isFile()) return "";
  if (status.size > MAKS_DIBACA) return String(status.size);
  return createHash("sha256").update(readFileSync(berkas)).digest("base64url");
}
