/** What the device host tells about folders: the listing that pages and the host agree on. */

/**
 * "symlink" is a link to a folder; a link to a file inside the app's folder counts as the file.
 * "outside" is a link that leads out of that folder, "unnamed" a name that is no text.
 */
export type TreeChildKind = "file" | "dir" | "symlink" | "outside" | "unnamed";

export interface TreeChild {
  name: string;
  kind: TreeChildKind;
  /** Bytes; 0 for all but files. */
  size: number;
  /** Milliseconds since 1970, with the fraction that the file system keeps. */
  mtime: number;
}

export interface TreeFolder {
  /** Relative to the listed folder, which has the path "". */
  path: string;
  children: TreeChild[];
  /** Why the folder could not be listed. */
  error?: string;
}

export interface TreeOptions {
  /** Folders with these names are listed in their parent but not entered. */
  closed: readonly string[];
  /** Folders of this many segments and more are not entered. */
  depth: number;
}

/** One file of a batch that was read: its text, "binary" without one, or the reason of a failure. */
export type ReadText = { text: string } | { binary: true } | { error: string };
