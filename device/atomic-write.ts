/**
 * Replaces a file so that a reader, a crash or a full disk never leaves a half of it: the content
 * goes into a temporary file beside it, is flushed to disk, and takes the file's place by a rename.
 * It does so only while the place holds what the author of the change has seen there.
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
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { basename } from "node:path";
import type { FileStatus, FoundFile, PageChange } from "../src/platform/device-protocol.ts";
import {
  type Base,
  isForNewFile,
  isSignOfText,
  NO_FILE,
  signOfStatus,
  signOfText,
  WHATEVER,
} from "../src/platform/file-base.ts";
import { MAX_WORKSPACE_FILE_BYTES } from "../src/platform/file-limits.ts";
import { decodeUtf8Strict } from "../src/platform/utf8.ts";
import { isOvertaken, noteOwnWrite } from "./own-writes.ts";
import { RequestError } from "./request-error.ts";
import { temporaryBeside } from "./temporary-name.ts";

export function writeAtomic(
  path: string,
  text: string,
  expectedBytes: number,
  base: Base,
  change?: PageChange,
): FileStatus {
  // Its folder may have gone with it.
  if (!mayBeNew(base) && !isSomething(path)) throw changed(path);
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
    takePlace(temporary, path, base, change);
    noteOwnWrite(path, written, change);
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
export function takePlace(temporary: string, path: string, base: Base, change?: PageChange): void {
  if (isOvertaken(path, change)) throw changed(path);
  checkBase(path, base);
  renameSync(temporary, path);
}

/** Throws unless the place holds what the base says. A file is read only where its size and time don't tell. */
function checkBase(path: string, base: Base): void {
  if (base.includes(WHATEVER)) return;
  const status = statusOf(path);
  if (status === null) {
    if (base.includes(NO_FILE) && !isSomething(path)) return;
  } else {
    if (base.includes(signOfStatus(status))) return;
    const text = base.some(isSignOfText) ? textOf(path, status) : null;
    if (text !== null && base.includes(signOfText(text))) return;
  }
  throw changed(path, isForNewFile(base) ? "sudah ada di perangkat" : undefined);
}

/** Missing folders are made for it. */
export function mayBeNew(base: Base): boolean {
  return base.includes(NO_FILE) || base.includes(WHATEVER);
}

/** The refusal of a change, with what is in the file's place. */
export function changed(path: string, reason = "berubah di perangkat"): RequestError {
  const status = statusOf(path);
  const found: FoundFile = status && { ...status, text: textOf(path, status) };
  return new RequestError("CHANGED", `${basename(path)}: ${reason}.`, found);
}

/** Null for anything else than a file. */
function statusOf(path: string): FileStatus | null {
  const status = statSync(path, { throwIfNoEntry: false });
  return status?.isFile() ? { size: status.size, mtime: status.mtimeMs } : null;
}

function textOf(path: string, { size }: FileStatus): string | null {
  return size > MAX_WORKSPACE_FILE_BYTES ? null : decodeUtf8Strict(readFileSync(path));
}

/** A link that leads to nothing is something, too. */
function isSomething(path: string): boolean {
  return lstatSync(path, { throwIfNoEntry: false }) !== undefined;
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
