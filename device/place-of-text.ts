/** Where a new text for a path goes. */
import { lstatSync, mkdirSync } from "node:fs";
import { dirname } from "node:path";
import type { WriteTerms } from "../src/platform/device-protocol.ts";
import { mayBeNew } from "./atomic-write.ts";
import type { PrivateFolder } from "./private-folder.ts";

/**
 * The project's folder must be there, while missing folders below it are made for a new file. Those of a file
 * that was there have been deleted with it.
 */
export function placeOfText(
  folder: PrivateFolder,
  path: string,
  { inside, base }: WriteTerms,
): string {
  const place = folder.entry(path);
  if (inside === undefined) return place;
  const project = folder.content(inside);
  const parent = dirname(place);
  if (mayBeNew(base) && parent !== project) mkdirSync(parent, { recursive: true });
  return throughLink(folder, path, project);
}

/** A link inside the project stays, and its target gets the text. */
export function throughLink(folder: PrivateFolder, path: string, project: string): string {
  const place = folder.entry(path);
  if (!lstatSync(place, { throwIfNoEntry: false })?.isSymbolicLink()) return place;
  try {
    const target = folder.content(path);
    return target.startsWith(`${project}/`) ? target : place;
  } catch {
    // It leads out of the app's folder, or to nothing.
    return place;
  }
}
