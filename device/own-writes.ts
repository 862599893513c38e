/**
 * How the host itself has left files. Whoever watches a folder wants to hear of others: a page would else
 * look through its whole project after every key that it has saved.
 */
import { statSync } from "node:fs";
import type { FileStatus } from "../src/platform/device-protocol.ts";

/** The change of a file is told within moments, so only the latest files matter. */
const MAX_FILES = 1000;

const written = new Map<string, FileStatus>();

export function noteOwnWrite(path: string, status: FileStatus): void {
  written.delete(path);
  written.set(path, status);
  const [oldest] = written.keys();
  if (written.size > MAX_FILES && oldest !== undefined) written.delete(oldest);
}

/** Nobody else has changed the file since. */
export function isAsWritten(path: string): boolean {
  const own = written.get(path);
  if (!own) return false;
  const status = statSync(path, { throwIfNoEntry: false });
  return status?.size === own.size && status.mtimeMs === own.mtime;
}
