/**
 * How the host itself has left files. Whoever watches a folder wants to hear of others: a page would else
 * look through its whole project after every key that it has saved.
 */
import { statSync } from "node:fs";
import type { FileStatus, PageChange } from "../src/platform/device-protocol.ts";

interface OwnWrite extends FileStatus {
  change: PageChange | undefined;
}

/** The change of a file is told within moments, so only the latest files matter. */
const MAX_FILES = 1000;

const written = new Map<string, OwnWrite>();

export function noteOwnWrite(path: string, status: FileStatus, change?: PageChange): void {
  written.delete(path);
  written.set(path, { ...status, change });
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

/** The page has sent it before the change that the file has already. */
export function isOvertaken(path: string, change?: PageChange): boolean {
  const last = written.get(path)?.change;
  return last !== undefined && last.page === change?.page && last.number > change.number;
}
