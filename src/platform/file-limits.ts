/** What a project's files may be, wherever they come from and whoever writes them. */

import { utf8ByteLength } from "./utf8.ts";

/** What is wrong with a path. "no-name": a part of it is empty, "." or "..". */
export type PathFault = { kind: "no-name" | "too-deep" } | { kind: "too-long"; name: string };

/** Of one name in UTF-8. No file system of a phone takes a longer one. */
export const MAX_NAME_BYTES = 255;
/** Segments of a path. */
export const MAX_WORKSPACE_DEPTH = 128;
/** Of a whole path in an archive. */
export const MAX_ARCHIVED_PATH_BYTES = 2048;
/** Of one text file. */
export const MAX_WORKSPACE_FILE_BYTES = 2 * 1024 * 1024;

/** What keeps a path with these names out of any project. Whoever asks puts it into words, or refuses more. */
export function pathFault(names: readonly string[]): PathFault | null {
  if (names.some((name) => name === "" || name === "." || name === "..")) {
    return { kind: "no-name" };
  }
  if (names.length > MAX_WORKSPACE_DEPTH) return { kind: "too-deep" };
  const name = names.find((name) => utf8ByteLength(name) > MAX_NAME_BYTES);
  return name === undefined ? null : { kind: "too-long", name };
}
