/** Reads a project's files for a search through all of them: little more than the reading itself. */
import { closeSync, constants, fstatSync, openSync, readSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { packFiles } from "../src/platform/packed-files.ts";
import { escapeRegExpLiteral } from "../src/search/search-query.ts";
import type { PrivateFolder } from "./private-folder.ts";
import { systemCode } from "./request-error.ts";

/** A link in the last place is not followed, and a pipe does not wait for whoever writes into it. */
const AS_IT_STANDS = constants.O_RDONLY | constants.O_NOFOLLOW | constants.O_NONBLOCK;

/**
 * `names` are relative to the path; see `packFiles`. Files without the ASCII text `holding`, letter case
 * aside, are left out: to look for it here costs far less than to send them.
 */
export function readMany(
  folder: PrivateFolder,
  path: string,
  names: readonly string[],
  holding?: string,
): Uint8Array<ArrayBuffer> {
  const wanted = holding === undefined ? null : new RegExp(escapeRegExpLiteral(holding), "i");
  // Where a folder really is costs more to find out than a file to read.
  const places = new Map<string, string>();
  const placeOf = (parent: string): string => {
    const place = places.get(parent) ?? folder.content(parent);
    places.set(parent, place);
    return place;
  };
  return packFiles(
    names.map((name) => {
      const file = `${path}/${name}`;
      try {
        const bytes = readWhole(join(placeOf(dirname(file)), basename(file)));
        return bytes && (wanted?.test(bytes.toString("latin1")) ?? true) ? bytes : null;
      } catch (error) {
        return systemCode(error) === "ELOOP" ? readLinked(folder, file) : null;
      }
    }),
  );
}

function readLinked(folder: PrivateFolder, file: string): Buffer | null {
  try {
    return readWhole(folder.file(file));
  } catch {
    return null;
  }
}

/** Null for what is no file. */
export function readWhole(place: string): Buffer | null {
  const file = openSync(place, AS_IT_STANDS);
  try {
    const status = fstatSync(file);
    if (!status.isFile()) return null;
    const bytes = Buffer.allocUnsafe(status.size);
    return bytes.subarray(0, readSync(file, bytes, 0, status.size, 0));
  } finally {
    closeSync(file);
  }
}
