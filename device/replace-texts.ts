/**
 * Replaces the texts of many files as one: the new texts are all on disk before the first of them takes a
 * file's place, and none does when a file holds something else than it should.
 */
import { rmSync, statSync, writeFileSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import type { FileStatus } from "../src/platform/device-protocol.ts";
import { changed, flush, modeOf, takePlace, writeAtomic } from "./atomic-write.ts";
import { noteOwnWrite } from "./own-writes.ts";
import type { PrivateFolder } from "./private-folder.ts";
import { readWhole } from "./read-many.ts";
import { temporaryBeside } from "./temporary-name.ts";

interface Replacement {
  place: string;
  temporary: string;
  before: Buffer;
  /** When `before` was read. */
  known: FileStatus;
}

/** `names` are relative to the path; returns the new status of each file. */
export function replaceTexts(
  folder: PrivateFolder,
  path: string,
  names: readonly string[],
  before: readonly string[],
  after: readonly string[],
): FileStatus[] {
  const prepared: Replacement[] = [];
  try {
    for (const [i, name] of names.entries()) {
      const file = `${path}/${name}`;
      const place = join(folder.content(dirname(file)), basename(file));
      const known = Buffer.from(before[i] ?? "");
      const next = Buffer.from(after[i] ?? "");
      const status = statusOf(place);
      const held = readWhole(place);
      // It has the new one already where an earlier answer did not arrive.
      if (!held?.equals(known) && !held?.equals(next)) throw changed(place);
      const temporary = temporaryBeside(place);
      prepared.push({ place, temporary, before: known, known: status });
      writeFileSync(temporary, next, { flag: "wx", mode: modeOf(place) ?? 0o644 });
    }
    // The disk takes them together when all are written before the first one is flushed.
    for (const { temporary } of prepared) flush(temporary);
    return takeTheirPlaces(prepared);
  } finally {
    for (const { temporary } of prepared) rmSync(temporary, { force: true });
  }
}

function takeTheirPlaces(prepared: readonly Replacement[]): FileStatus[] {
  const done: (Replacement & { written: FileStatus })[] = [];
  try {
    return prepared.map((replacement) => {
      const { place, temporary, known } = replacement;
      const written = statusOf(temporary);
      takePlace(temporary, place, known);
      done.push({ ...replacement, written });
      noteOwnWrite(place, written);
      return written;
    });
  } catch (error) {
    for (const { place, before, written } of done) {
      try {
        writeAtomic(place, before.toString(), before.length, written);
      } catch {
        // Somebody else has written since, or the disk refuses: the page will see what the file holds.
      }
    }
    throw error;
  }
}

function statusOf(place: string): FileStatus {
  const { size, mtimeMs } = statSync(place);
  return { size, mtime: mtimeMs };
}
