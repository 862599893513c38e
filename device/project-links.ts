/** The symbolic links of a project, which go on leading where they led when its user moves something. */
import { readdirSync, readlinkSync, renameSync, symlinkSync } from "node:fs";
import { dirname, isAbsolute, join, relative, resolve } from "node:path";
import { FOLDER_BESAR } from "../src/engine/util/folder-besar.ts";
import { temporaryBeside } from "./temporary-name.ts";

interface Link {
  place: string;
  /** As it is written in the link: absolute, or relative to the link's folder. */
  text: string;
}

/**
 * `move` brings the file, folder or link at `from` to `to`. Folders that tools fill are not entered: what is in
 * them is made anew.
 */
export function moveWithLinks(project: string, from: string, to: string, move: () => void): void {
  const links = linksBelow(project);
  move();
  const newPlace = (place: string) =>
    place === from || place.startsWith(`${from}/`) ? to + place.slice(from.length) : place;
  for (const { place, text } of links) {
    const target = newPlace(resolve(dirname(place), text));
    const link = newPlace(place);
    if (resolve(dirname(link), text) === target) continue;
    try {
      replaceLink(link, isAbsolute(text) ? target : relative(dirname(link), target));
    } catch {
      // The move itself has succeeded, and the project's list shows a link that leads to nothing.
    }
  }
}

function linksBelow(folder: string): Link[] {
  try {
    return readdirSync(folder, { withFileTypes: true }).flatMap((entry) => {
      const place = join(folder, entry.name);
      if (entry.isSymbolicLink()) return [{ place, text: readlinkSync(place) }];
      return entry.isDirectory() && !FOLDER_BESAR.has(entry.name) ? linksBelow(place) : [];
    });
  } catch {
    // A folder that cannot be read is no reason to leave everything else where it is.
    return [];
  }
}

function replaceLink(place: string, text: string): void {
  const temporary = temporaryBeside(place);
  symlinkSync(text, temporary);
  renameSync(temporary, place);
}
