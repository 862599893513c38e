/** Whole files of any size between a page and the private folder, never held in memory. */
import {
  chmodSync,
  createReadStream,
  createWriteStream,
  renameSync,
  rmSync,
  statSync,
} from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import { pipeline } from "node:stream/promises";
import { modeOf } from "./atomic-write.ts";
import type { PrivateFolder } from "./private-folder.ts";
import { temporaryBeside } from "./temporary-name.ts";

/**
 * Replaces the file once all of the request's body is on disk. Returns its size. `checkPlace` throws
 * when the page may no longer write by then.
 */
export async function receiveFile(
  folder: PrivateFolder,
  path: string,
  request: IncomingMessage,
  checkPlace: () => void,
): Promise<number> {
  const target = folder.entry(path);
  const temporary = temporaryBeside(target);
  try {
    await pipeline(request, createWriteStream(temporary, { flags: "wx", flush: true }));
    checkPlace();
    const mode = modeOf(target);
    if (mode !== null) chmodSync(temporary, mode);
    renameSync(temporary, target);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
  return statSync(target).size;
}

export async function sendFile(
  folder: PrivateFolder,
  path: string,
  response: ServerResponse,
): Promise<void> {
  const file = folder.file(path);
  const { size } = statSync(file);
  response.writeHead(200, { "Content-Type": "application/octet-stream", "Content-Length": size });
  // The length was promised: a file that grows meanwhile is sent as it was.
  await pipeline(size === 0 ? [] : createReadStream(file, { end: size - 1 }), response);
}
