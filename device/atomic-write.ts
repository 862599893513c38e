/**
 * Replaces a file so that a reader, a crash or a full disk never leaves a half of it: the content
 * goes into a temporary file beside it, is flushed to disk, and takes the file's place by a rename.
 */
import {
  closeSync,
  constants,
  fchmodSync,
  fstatSync,
  fsyncSync,
  ftruncateSync,
  lstatSync,
  openSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { basename } from "node:path";
import type { FileStatus } from "../src/platform/device-protocol.ts";
import { noteOwnWrite } from "./own-writes.ts";
import { RequestError } from "./request-error.ts";
import { temporaryBeside } from "./temporary-name.ts";

/** `known` is how the file must still stand when the new text takes its place, or null when there is none. */
export function writeAtomic(
  path: string,
  text: string,
  expectedBytes: number,
  known?: FileStatus | null,
): FileStatus {
  // Its folder may have gone with it.
  if (known && !isSomething(path)) throw changed(path);
  const temporary = temporaryBeside(path);
  try {
    const file = openSync(temporary, "wx", 0o644);
    let written: FileStatus;
    try {
      writeFileSync(file, text, "utf8");
      const { size, mtimeMs } = fstatSync(file);
      if (size !== expectedBytes) {
        throw new RequestError("SIZE", "Verifikasi tulis gagal: ukuran berkas sementara berbeda.");
      }
      const mode = modeOf(path);
      if (mode !== null) fchmodSync(file, mode);
      fsyncSync(file);
      written = { size, mtime: mtimeMs };
    } finally {
      closeSync(file);
    }
    takePlace(temporary, path, known);
    noteOwnWrite(path, written);
    return written;
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}

/** Puts the text at the end of a file that is there. A crash can leave a part of it, a full disk leaves none. */
export function appendFlushed(path: string, text: string): void {
  const file = openSync(path, constants.O_WRONLY | constants.O_APPEND);
  try {
    const { size } = fstatSync(file);
    try {
      writeFileSync(file, text, "utf8");
      fsyncSync(file);
    } catch (error) {
      ftruncateSync(file, size);
      throw error;
    }
  } finally {
    closeSync(file);
  }
}

/**
 * Writing takes time, in which others may write too. So the file is looked at once more right before the
 * new one replaces it.
 */
export function takePlace(temporary: string, path: string, known?: FileStatus | null): void {
  if (known === null && isSomething(path)) {
    throw new RequestError("CHANGED", `${basename(path)}: sudah ada di perangkat.`);
  }
  if (known && !isAsKnown(path, known)) throw changed(path);
  renameSync(temporary, path);
}

export function changed(path: string): RequestError {
  return new RequestError("CHANGED", `${basename(path)}: berubah di perangkat.`);
}

/** A link that leads to nothing is something, too. */
function isSomething(path: string): boolean {
  return lstatSync(path, { throwIfNoEntry: false }) !== undefined;
}

function isAsKnown(path: string, known: FileStatus): boolean {
  const status = statSync(path, { throwIfNoEntry: false });
  return status?.size === known.size && status.mtimeMs === known.mtime;
}

/** The mode that whatever replaces the file should have; null when there is no file. */
export function modeOf(path: string): number | null {
  const status = statSync(path, { throwIfNoEntry: false });
  return status?.isFile() ? status.mode & 0o7777 : null;
}

/** Makes a file's content, or the renames in a folder, outlive a loss of power. */
export function flush(path: string): void {
  const handle = openSync(path, "r");
  try {
    fsyncSync(handle);
  } finally {
    closeSync(handle);
  }
}
