/**
 * Which files the editor opens, and what else is there. The lists always show the file system in
 * memory, which holds what the last scan of the disk found and every change since.
 */
import { diSampingBasisData } from "../../../engine/basisdata/berkas-samping.ts";
import { WORKSPACE_ROOT } from "../../../host/engine-facade.ts";
import type { DiskIndex, SkippedEntry } from "../../disk/disk-scan.ts";
import { isHeavyDir, isUnderHeavyDir, NAMED_BY_TOOLS } from "../../model/heavy-dirs.ts";
import { classifyPath } from "../../model/path-class.ts";
import { parentPath } from "../../model/path-name.ts";
import { getState, publish, type WorkspaceState } from "../state.ts";
import { reasonOfSize } from "./openable.ts";
import { absPath, currentProject } from "./project.ts";

const NO_TEXT = "biner/jenis tidak dikenal";

/** All files in memory, which holds nothing of what is in heavy folders. */
let indexed = new Set<string>();
let editorFiles = new Set<string>();
/** What the last scan kept out of memory: links, twins in letter case, unreadable folders. */
let leftOut: readonly SkippedEntry[] = [];

/**
 * Takes over what a scan found, without reading any file. The lists follow by the notice that every
 * change of the memory gives.
 */
export function loadIndex({ entries, dirs, skipped, links }: DiskIndex): void {
  leftOut = skipped.filter(({ reason }) => reason !== NAMED_BY_TOOLS);
  const unlisted = leftOut.map(({ path }) => path);
  currentProject()?.memory.replaceTreeLazy(WORKSPACE_ROOT, entries, dirs, { unlisted, links });
}

/** Publishes only what differs, so that whoever shows a list keeps it as long as it is right. */
export function refreshLists(): void {
  const memory = currentProject()?.memory;
  if (!memory) return;
  const paths = memory.listFiles(WORKSPACE_ROOT).filter((path) => !diSampingBasisData(path));
  const dirs = memory.listDirs(WORKSPACE_ROOT);
  const files: string[] = [];
  const unopened: SkippedEntry[] = [];
  for (const path of paths) {
    const size = sizeInMemory(path);
    const reason = reasonNotToOpen(path, size);
    if (reason === null) files.push(path);
    else unopened.push({ path, reason, size });
  }
  const folders = new Set(["", ...dirs]);
  const stillLeftOut = leftOut.filter(({ path }) => folders.has(parentPath(path)));
  const folded = dirs.filter(isHeavyDir).map((path) => ({ path, reason: NAMED_BY_TOOLS }));
  indexed = new Set(paths);
  editorFiles = new Set(files);
  const lists = { files, dirs, skippedFiles: [...stillLeftOut, ...folded, ...unopened] };
  const changed = changedLists(getState(), lists);
  if (Object.keys(changed).length > 0) publish(changed);
}

/**
 * After a file was written. By its size alone it may have left the editor's files, and a new one is put into
 * its list: programs and the shell make files by the thousand.
 */
export function refreshFile(path: string): void {
  if (isUnderHeavyDir(path) || diSampingBasisData(path)) return;
  const size = sizeInMemory(path);
  const reason = reasonNotToOpen(path, size);
  if (indexed.has(path)) {
    if ((reason === null) !== editorFiles.has(path)) refreshLists();
    return;
  }
  indexed.add(path);
  const { files, skippedFiles } = getState();
  if (reason === null) {
    editorFiles.add(path);
    const sorted = [...files];
    sorted.splice(placeIn(files, path), 0, path);
    publish({ files: sorted });
  } else {
    publish({ skippedFiles: [...skippedFiles, { path, reason, size }] });
  }
}

/** Where the path belongs in a sorted list. */
function placeIn(paths: readonly string[], path: string): number {
  let low = 0;
  let high = paths.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((paths[middle] ?? "") < path) low = middle + 1;
    else high = middle;
  }
  return low;
}

export function isEditorFile(path: string): boolean {
  return editorFiles.has(path);
}

/** In bytes; undefined for a path that is not indexed. */
export function workspaceFileSize(path: string): number | undefined {
  return indexed.has(path) ? sizeInMemory(path) : undefined;
}

export function storageStats() {
  let indexedBytes = 0;
  for (const path of indexed) indexedBytes += sizeInMemory(path);
  const { files, skippedFiles } = getState();
  return {
    indexedFiles: indexed.size,
    indexedBytes,
    editorFiles: files.length,
    skippedEntries: skippedFiles.length,
  };
}

function reasonNotToOpen(path: string, size: number): string | null {
  return reasonOfSize(size) ?? (classifyPath(path) === "text" ? null : NO_TEXT);
}

function sizeInMemory(path: string): number {
  return currentProject()?.memory.status(absPath(path))?.size ?? 0;
}

type Lists = Pick<WorkspaceState, "files" | "dirs" | "skippedFiles">;

function changedLists(known: Lists, { files, dirs, skippedFiles }: Lists): Partial<Lists> {
  const isSame = (a: SkippedEntry, b: SkippedEntry) =>
    a.path === b.path && a.reason === b.reason && a.size === b.size;
  return {
    ...(!sameItems(known.files, files, Object.is) && { files }),
    ...(!sameItems(known.dirs, dirs, Object.is) && { dirs }),
    ...(!sameItems(known.skippedFiles, skippedFiles, isSame) && { skippedFiles }),
  };
}

function sameItems<T>(a: readonly T[], b: readonly T[], isSame: (a: T, b: T) => boolean): boolean {
  return (
    a.length === b.length &&
    a.every((item, i) => {
      const other = b[i];
      return other !== undefined && isSame(item, other);
    })
  );
}
