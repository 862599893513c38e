/**
 * The file list as rows: each folder with the files directly in it, then what the editor does not
 * open.
 */
import type { SkippedEntry } from "../../workspace/disk/disk-scan.ts";
import { baseName, parentPath } from "../../workspace/model/path-name.ts";
import { holdsWords, searchWords } from "../../workspace/model/text-fold.ts";
import { compareNameKeys, nameKey } from "./explorer-names.ts";

/** Keys stay the same when the rows are built again. */
export type ExplorerRow =
  | { kind: "root"; key: string }
  | { kind: "dir"; key: string; dir: string; fileCount: number; collapsed: boolean }
  | { kind: "file"; key: string; file: string }
  | { kind: "skipped-header"; key: string }
  | { kind: "skipped"; key: string; item: SkippedEntry }
  | { kind: "empty"; key: string };

export interface ExplorerInput {
  files: readonly string[];
  /** Without the root. */
  dirs: readonly string[];
  skippedFiles?: readonly SkippedEntry[];
  query: string;
  collapsedDirs?: ReadonlySet<string>;
}

export interface ExplorerRows {
  rows: ExplorerRow[];
  /** Files that match the query, in folded folders, too. */
  matched: number;
  /** Shown or not. */
  matchedSkipped: number;
}

/** A folder with the files directly in it, both in the order of the list. */
interface Folder {
  /** "" is the root. */
  path: string;
  /** False for the root and for a folder that is known only by its files. */
  listed: boolean;
  files: readonly string[];
}

export const MAX_RENDERED_SKIPPED = 200;
const NOTHING_COLLAPSED: ReadonlySet<string> = new Set();

/** The outermost first; the last part of the path is the item itself. */
export function ancestorDirs(path: string): string[] {
  const names = path.split("/");
  return names.slice(1).map((_, i) => names.slice(0, i + 1).join("/"));
}

export function buildExplorerRows({
  files,
  dirs,
  skippedFiles = [],
  query,
  collapsedDirs = NOTHING_COLLAPSED,
}: ExplorerInput): ExplorerRows {
  const words = searchWords(query);
  // A search shows what it finds, wherever it is.
  const collapsed = query.trim() === "" ? collapsedDirs : NOTHING_COLLAPSED;
  const found = sortedFolders(files, dirs).map(({ path, listed, files }) => ({
    path,
    matches: listed && holdsWords(path, words),
    files: files.filter((file) => holdsWords(file, words)),
  }));
  const groups = found.filter(
    ({ path, matches, files }) => !isHidden(path, collapsed) && (matches || files.length > 0),
  );
  const skipped = skippedFiles
    .filter(({ path, reason }) => holdsWords(`${path} ${reason}`, words))
    .map((item) => ({ item, key: nameKey(item.path) }))
    .sort((a, b) => compareNameKeys(a.key, b.key));

  const rows: ExplorerRow[] = [{ kind: "root", key: "(root)" }];
  for (const { path, files } of groups) {
    const isCollapsed = collapsed.has(path);
    if (path !== "") {
      const fileCount = files.length;
      rows.push({ kind: "dir", key: `dir:${path}`, dir: path, fileCount, collapsed: isCollapsed });
    }
    if (isCollapsed) continue;
    for (const file of files) rows.push({ kind: "file", key: `file:${file}`, file });
  }
  if (skipped.length > 0) rows.push({ kind: "skipped-header", key: "(skipped-header)" });
  for (const { item } of skipped.slice(0, MAX_RENDERED_SKIPPED)) {
    rows.push({ kind: "skipped", key: `skipped:${item.path}`, item });
  }
  if (rows.length === 1) rows.push({ kind: "empty", key: "(empty)" });
  return {
    rows,
    matched: found.reduce((sum, { files }) => sum + files.length, 0),
    matchedSkipped: skipped.length,
  };
}

/** -1 when the file has no row. */
export function explorerActiveRowIndex(
  rows: readonly ExplorerRow[],
  activePath: string | null,
): number {
  return rows.findIndex((row) => row.kind === "file" && row.file === activePath);
}

/** A folder that is collapsed itself keeps its row also inside a collapsed one. */
function isHidden(dir: string, collapsed: ReadonlySet<string>): boolean {
  if (collapsed.size === 0 || collapsed.has(dir)) return false;
  return ancestorDirs(dir).some((ancestor) => collapsed.has(ancestor));
}

let sorted: { files: unknown; dirs: unknown; folders: readonly Folder[] } | null = null;

/** The root first. Sorting costs far more than searching, and the query changes with every letter. */
function sortedFolders(files: readonly string[], dirs: readonly string[]): readonly Folder[] {
  if (sorted?.files === files && sorted.dirs === dirs) return sorted.folders;
  const filesOf = new Map<string, string[]>(dirs.map((dir) => [dir, []]));
  const listed = new Set(dirs);
  for (const file of files) {
    const parent = parentPath(file);
    const siblings = filesOf.get(parent);
    if (siblings) siblings.push(file);
    else filesOf.set(parent, [file]);
  }
  const folders = sortByName([...filesOf.keys()], (path) => path).map((path) => ({
    path,
    listed: listed.has(path),
    files: sortByName(filesOf.get(path) ?? [], baseName),
  }));
  sorted = { files, dirs, folders };
  return folders;
}

function sortByName(paths: readonly string[], nameOf: (path: string) => string): string[] {
  return paths
    .map((path) => ({ path, key: nameKey(nameOf(path)) }))
    .sort((a, b) => compareNameKeys(a.key, b.key))
    .map(({ path }) => path);
}
