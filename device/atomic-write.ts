/**
 * Replaces a file so that a reader, a crash or a full disk never leaves a half of it: the content
 * goes into a temporary file beside it, is flushed to disk, and takes the file's place by a rename.
 */
import {
  closeSync,
  fchmodSync,
  fstatSync,
  fsyncSync,
  openSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import type { FileStatus } from "../src/platform/device-protocol.ts";
import { noteOwnWrite } from "./own-writes.ts";
import { RequestError } from "./request-error.ts";
import { temporaryBeside } from "./temporary-name.ts";

export function writeAtomic(path: string, text: string, expectedBytes: number): FileStatus {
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
    renameSync(temporary, path);
    noteOwnWrite(path, written);
    return written;
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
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
