/**
 * How the host itself has left files. Whoever watches a folder wants to hear of others: a page would else
 * look through its whole project after every key that it has saved.
 */
import { statSync } from "node:fs";
import type { FileStatus } from "../src/platform/device-protocol.ts";

/** One of a page's uploads. */
interface Upload {
  /** As the page names the file, which may be a link to it. */
  name: string;
  /** Among the uploads of the page. */
  order: number;
}

interface OwnWrite extends FileStatus {
  upload?: Upload;
}

/** The change of a file is told within moments, so only the latest files matter. */
const MAX_FILES = 1000;

const written = new Map<string, OwnWrite>();

export function noteOwnWrite(path: string, write: OwnWrite): void {
  written.delete(path);
  written.set(path, write);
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

/**
 * The file still has what the same page has sent before this upload. A page that is being left sends the next
 * text without having heard of the one before. Under another name it may not know that this is the same file.
 */
export function followsUpload(path: string, { name, order }: Upload): boolean {
  const before = written.get(path)?.upload;
  return before?.name === name && before.order < order && isAsWritten(path);
}
