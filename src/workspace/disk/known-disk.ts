/**
 * The state of the disk as the app last took it in: a scan's fingerprints, kept up to date with the
 * app's own changes. Whatever the disk shows beyond that was changed by somebody else.
 */

import type { FileStatus } from "../../platform/files.ts";
import { isHeavyDir } from "../model/heavy-dirs.ts";
import { foldersAbove } from "../model/path-name.ts";
import { type Fingerprints, fileFingerprint, sameFingerprints } from "./disk-scan.ts";

/** Links to folders, and those that lead nowhere or too far. */
const UNLISTED = /^(?:symlink|outside|broken|unnamed)/;

export class KnownDisk {
  /** Null when nothing is known: the next comparison then finds a difference. */
  private fingerprints: Fingerprints | null = null;
  /** Rises with each change by the app itself: a listing from before it says nothing about now. */
  revision = 0;
  /** In small letters: names that several have. A scan shows one of them, and the next one when that has gone. */
  private readonly shared = new Set<string>();

  replace(fingerprints: Fingerprints): void {
    this.revision++;
    this.fingerprints = fingerprints;
    this.shared.clear();
    const seen = new Set<string>();
    for (const path of fingerprints.keys()) {
      const lower = path.toLowerCase();
      if (seen.has(lower)) this.shared.add(lower);
      seen.add(lower);
    }
  }

  forget(): void {
    this.revision++;
    this.fingerprints = null;
  }

  matches(fingerprints: Fingerprints): boolean {
    return this.fingerprints !== null && sameFingerprints(this.fingerprints, fingerprints);
  }

  addFile(path: string, status: FileStatus): void {
    this.revision++;
    if (this.addFolders(path)) this.fingerprints?.set(path, fileFingerprint(status));
  }

  addFolder(path: string): void {
    this.revision++;
    this.addFolders(`${path}/`);
  }

  remove(path: string): void {
    this.revision++;
    const before = this.fingerprints?.get(path);
    const isFolder = before === "d";
    // Only a new scan tells what is to be shown now.
    if (this.shared.has(path.toLowerCase()) || (before && UNLISTED.test(before))) this.forget();
    this.fingerprints?.delete(path);
    // Programs delete files by the thousand, and nothing is below them.
    if (this.fingerprints === null || !isFolder) return;
    const below = `${path}/`;
    for (const known of [...this.fingerprints.keys()]) {
      if (known.startsWith(below)) this.fingerprints.delete(known);
    }
  }

  /** False when one of the path's folders is not entered by scans. */
  private addFolders(path: string): boolean {
    for (const folder of foldersAbove(path)) {
      if (this.fingerprints?.get(folder)?.startsWith("symlink")) return false;
      this.fingerprints?.set(folder, isHeavyDir(folder) ? "heavy" : "d");
      if (isHeavyDir(folder)) return false;
    }
    return true;
  }
}
