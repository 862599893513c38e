/** Whole files of any size between a page and the private folder, never held in memory. */
import { chmodSync, createReadStream, createWriteStream, rmSync, statSync } from "node:fs";
import type { ServerResponse } from "node:http";
import type { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import type { FileStatus } from "../src/platform/device-protocol.ts";
import { modeOf, takePlace } from "./atomic-write.ts";
import { noteOwnWrite } from "./own-writes.ts";
import { placeOfText } from "./place-of-text.ts";
import type { PrivateFolder } from "./private-folder.ts";
import { temporaryIn } from "./temporary-name.ts";

/**
 * Replaces the file once all of the request's body is on disk, if its place still holds what the author has seen.
 * `checkPlace` throws when the page may no longer write by then. Until it is whole, the new file lies where
 * neither a page nor a program of the project comes upon it.
 */
export async function receiveUpload(
  folder: PrivateFolder,
  parameters: URLSearchParams,
  content: Readable,
  checkPlace: () => void,
): Promise<FileStatus> {
  const base = parameters.getAll("base");
  const inside = parameters.get("inside") ?? undefined;
  const change = {
    page: parameters.get("page") ?? "",
    number: Number(parameters.get("number")),
  };
  const target = placeOfText(folder, parameters.get("path") ?? "", { inside, base });
  const temporary = temporaryIn(folder.path);
  try {
    await pipeline(content, createWriteStream(temporary, { flags: "wx", flush: true }));
    checkPlace();
    const mode = modeOf(target);
    if (mode !== null) chmodSync(temporary, mode);
    const { size, mtimeMs } = statSync(temporary);
    const written = { size, mtime: mtimeMs };
    takePlace(temporary, target, base, change);
    noteOwnWrite(target, written, change);
    return written;
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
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
