/**
 * Replaces the texts of many files as one: the new texts are all on disk before the first of them takes a
 * file's place, and none does when a file holds something else than it should.
 */
import { chmodSync, rmSync, statSync, writeFileSync } from "node:fs";
import { basename } from "node:path";
import type { FileStatus, PageChange } from "../src/platform/device-protocol.ts";
import { signOfStatus } from "../src/platform/file-base.ts";
import { changed, flush, modeOf, takePlace, writeAtomic } from "./atomic-write.ts";
import { noteOwnWrite } from "./own-writes.ts";
import { throughLink } from "./place-of-text.ts";
import type { PrivateFolder } from "./private-folder.ts";
import { readWhole } from "./read-many.ts";
import { RequestError } from "./request-error.ts";
import { temporaryIn } from "./temporary-name.ts";

interface Replacement {
  temporary: string;
  before: Buffer;
  after: Buffer;
  /** When `before` was read. */
  known: FileStatus;
}

/**
 * `names` are relative to the path; returns the new status of each file. Two names of one file count as one.
 * Until they are whole, the new texts lie where neither git nor the project's programs come upon them.
 */
export function replaceTexts(
  folder: PrivateFolder,
  path: string,
  names: readonly string[],
  before: readonly string[],
  after: readonly string[],
  change: PageChange,
): FileStatus[] {
  /** By the files' real places. */
  const prepared = new Map<string, Replacement>();
  const project = folder.content(path);
  try {
    const places = names.map((name, i) => {
      const place = throughLink(folder, `${path}/${name}`, project);
      const known = Buffer.from(before[i] ?? "");
      const next = Buffer.from(after[i] ?? "");
      const other = prepared.get(place);
      if (other?.after.equals(next)) return place;
      if (other) {
        const message = `${basename(name)}: berkas yang sama dengan ${basename(place)}, tetapi teks barunya lain.`;
        throw new RequestError("TWICE", message);
      }
      const status = statusOf(place);
      const held = readWhole(place);
      // It has the new one already where an earlier answer did not arrive.
      if (!held?.equals(known) && !held?.equals(next)) throw changed(place);
      const temporary = temporaryIn(folder.path);
      prepared.set(place, { temporary, before: known, after: next, known: status });
      writeFileSync(temporary, next, { flag: "wx" });
      chmodSync(temporary, modeOf(place) ?? 0o644);
      return place;
    });
    // The disk takes them together when all are written before the first one is flushed.
    for (const { temporary } of prepared.values()) flush(temporary);
    const written = takeTheirPlaces(prepared, change);
    return places.map((place) => written.get(place) ?? statusOf(place));
  } finally {
    for (const { temporary } of prepared.values()) rmSync(temporary, { force: true });
  }
}

function takeTheirPlaces(
  prepared: ReadonlyMap<string, Replacement>,
  change: PageChange,
): Map<string, FileStatus> {
  const done = new Map<string, FileStatus>();
  try {
    for (const [place, { temporary, known }] of prepared) {
      const written = statusOf(temporary);
      takePlace(temporary, place, [signOfStatus(known)], change);
      done.set(place, written);
      noteOwnWrite(place, written, change);
    }
    return done;
  } catch (error) {
    for (const [place, written] of done) {
      const text = prepared.get(place)?.before ?? Buffer.of();
      try {
        writeAtomic(place, text.toString(), text.length, [signOfStatus(written)]);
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
