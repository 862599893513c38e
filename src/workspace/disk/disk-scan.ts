/**
 * What is on disk, without trusting any bookkeeping: the index of a folder tree, and its
 * fingerprints, which tell whether anything changed since. Nothing here reads a file.
 */
import type { TreeChild, TreeFolder } from "../../platform/device-protocol.ts";
import { MAX_WORKSPACE_DEPTH } from "../../platform/file-limits.ts";
import type { FileStatus, FolderHandle } from "../../platform/files.ts";
import { HEAVY_DIR_NAMES, isHeavyDir, NAMED_BY_TOOLS } from "../model/heavy-dirs.ts";
import { classifyPath } from "../model/path-class.ts";
import { isInvalidName } from "./workspace-limits.ts";

export interface IndexEntry {
  path: string;
  /** Bytes. */
  size: number;
  /** Milliseconds since 1970, with the fraction that the file system keeps. */
  mtime: number;
  /** Of a link: the entry of the file that it leads to. Both have one text, which is edited there. */
  sameAs?: string;
}

/** On disk, but not for the editor. Folders have no size. */
export interface SkippedEntry {
  path: string;
  reason: string;
  size?: number;
}

export interface DiskIndex {
  /** Sorted by path. */
  entries: IndexEntry[];
  /** Sorted. A folded heavy folder stands here and in `skipped`. */
  dirs: string[];
  skipped: SkippedEntry[];
  /** Links → the files and folders that they lead to, as far as these lie in the tree. */
  links: Map<string, string>;
  totalBytes: number;
}

/** By relative path: "d", "heavy", "symlink" or a file's size and time. Of a link also where it leads. */
export type Fingerprints = Map<string, string>;

const CASE_TWIN = "jalur duplikat tidak peka huruf";
const INVALID_NAME = "nama berkas tidak valid";
const LINKED_FOLDER = "tautan simbolik folder tidak diikuti";
const LINK_OUT = "tautan simbolik ke luar folder aplikasi";
const BROKEN_LINK = "tautan simbolik ke berkas yang tidak ada";
const TOO_DEEP = `folder lebih dalam dari ${MAX_WORKSPACE_DEPTH} tingkat`;

/** What it points to stays when the entry is deleted. */
export function isLink({ reason }: SkippedEntry): boolean {
  return reason === LINKED_FOLDER || reason === LINK_OUT || reason === BROKEN_LINK;
}

/** One request for the whole tree. Rejects when the folder itself cannot be listed. */
export async function fetchFolders(
  folder: FolderHandle,
  collapseHeavy: boolean,
): Promise<TreeFolder[]> {
  const closed = collapseHeavy ? [...HEAVY_DIR_NAMES] : [];
  const folders = await folder.fetchTree({ closed, depth: MAX_WORKSPACE_DEPTH });
  const failure = folders.find(({ path }) => path === "")?.error;
  if (failure !== undefined) throw new Error(`folder tidak dapat dibaca: ${failure}`);
  return folders;
}

export function buildDiskIndex(folders: TreeFolder[], collapseHeavy: boolean): DiskIndex {
  const listing = new Map(folders.map((folder) => [folder.path, folder]));
  const index: DiskIndex = { entries: [], dirs: [], skipped: [], links: new Map(), totalBytes: 0 };
  const seen = new Set<string>();
  const open = [""];
  for (let parent = open.pop(); parent !== undefined; parent = open.pop()) {
    const folder = listing.get(parent);
    if (folder?.error !== undefined) {
      const reason = `folder tidak dapat dibaca: ${folder.error}`;
      index.skipped.push({ path: parent, reason });
    }
    // From the last to the first, so that of two names that differ in letter case only, the
    // lower-case one stays.
    const children = [...(folder?.children ?? [])].sort((a, b) => (a.name < b.name ? 1 : -1));
    for (const child of children) {
      const path = parent === "" ? child.name : `${parent}/${child.name}`;
      const reason = reasonToSkip(child, path, seen);
      if (child.linked) index.links.set(path, child.linked);
      if (reason !== null) {
        index.skipped.push({ path, reason, ...(child.kind === "file" && { size: child.size }) });
      } else if (child.kind === "file") {
        index.entries.push({ path, size: child.size, mtime: child.mtime });
        index.totalBytes += child.size;
      } else {
        index.dirs.push(path);
        if (collapseHeavy && isHeavyDir(path)) index.skipped.push({ path, reason: NAMED_BY_TOOLS });
        else open.push(path);
      }
    }
  }
  index.entries.sort((a, b) => (a.path < b.path ? -1 : 1));
  index.dirs.sort();
  if (index.links.size > 0) joinLinks(index.entries, index.links);
  return index;
}

/** Where the editor does not list the file itself, the first of its links stands for it. */
function joinLinks(entries: readonly IndexEntry[], targets: ReadonlyMap<string, string>): void {
  const places = new Map<string, string>();
  for (const { path } of entries) {
    if (!targets.has(path) && classifyPath(path) === "text") places.set(path, path);
  }
  for (const entry of entries) {
    const target = targets.get(entry.path);
    if (target === undefined) continue;
    const known = places.get(target);
    if (known === undefined) places.set(target, entry.path);
    else entry.sameAs = known;
  }
}

/** Null for what belongs into the index; its path then counts as seen. */
function reasonToSkip({ name, kind }: TreeChild, path: string, seen: Set<string>): string | null {
  const lower = path.toLowerCase();
  if (seen.has(lower)) return CASE_TWIN;
  if (kind === "unnamed" || isInvalidName(name)) return INVALID_NAME;
  seen.add(lower);
  if (kind === "symlink") return LINKED_FOLDER;
  if (kind === "outside") return LINK_OUT;
  if (kind === "broken") return BROKEN_LINK;
  return kind === "dir" && path.split("/").length >= MAX_WORKSPACE_DEPTH ? TOO_DEEP : null;
}

export function buildFingerprints(folders: TreeFolder[]): Fingerprints {
  const fingerprints: Fingerprints = new Map();
  for (const folder of folders) {
    for (const child of folder.children) {
      const path = folder.path === "" ? child.name : `${folder.path}/${child.name}`;
      fingerprints.set(path, fingerprintOf(child, path));
    }
  }
  return fingerprints;
}

function fingerprintOf(child: TreeChild, path: string): string {
  if (child.kind === "dir") return isHeavyDir(path) ? "heavy" : "d";
  const found = child.kind === "file" ? fileFingerprint(child) : child.kind;
  return child.linked ? `${found} ${child.linked}` : found;
}

export function fileFingerprint({ size, mtime }: FileStatus): string {
  return `${size}:${mtime}`;
}

export function sameFingerprints(a: Fingerprints, b: Fingerprints): boolean {
  if (a.size !== b.size) return false;
  for (const [path, value] of a) if (b.get(path) !== value) return false;
  return true;
}
