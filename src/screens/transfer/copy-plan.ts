/**
 * What a transfer will copy, made before anything is written. Names that the project's folder could
 * not hold side by side, and links, are left out and named.
 */
import { kunciJalur } from "../../host/zip-directory.ts";
import { MAX_WORKSPACE_DEPTH } from "../../platform/file-limits.ts";
import type { FolderHandle } from "../../platform/files.ts";
import { pickedFailure } from "../../platform/picked-failure.ts";
import { isInvalidName } from "../../workspace/disk/workspace-limits.ts";
import { isHiddenCopy } from "../../workspace/model/export-copies.ts";
import { baseName, foldersAbove, parentPath } from "../../workspace/model/path-name.ts";
import type { SkippedItem } from "../../workspace/model/skipped-item.ts";
import { compareTexts } from "../../workspace/model/text-order.ts";
import { reportSometimes, stopIfCancelled, type TransferOptions } from "./copy-progress.ts";
import { eachInParallel } from "./parallel.ts";

export interface PlannedFile<Source = unknown> {
  /** Relative to the folder, with "/". */
  path: string;
  /** Bytes; 0 when the device does not tell. */
  size: number;
  source: Source;
}

/** What the user sees in a file of the project that has something else on disk; null where both are the same. */
export type UnsavedText = Uint8Array<ArrayBuffer> | null;

export interface CopyPlan<Source = unknown> {
  /** The folder's name. */
  name: string;
  /** Sorted by path, like `dirs` and `skipped`. */
  entries: readonly PlannedFile<Source>[];
  /** Every folder below the copied one, empty ones too. */
  dirs: readonly string[];
  totalBytes: number;
  unknownSizeCount: number;
  skipped: readonly SkippedItem[];
}

export const IMPORT_SCAN_CONCURRENCY = 8;

const LINK = "tautan tidak diikuti";
export const IMPORT_CANCELLED = "Impor dibatalkan. Workspace lama tidak berubah.";

/** The same plan without the paths against which there is a reason, and without all below them. */
export function leaveOut<Source>(
  plan: CopyPlan<Source>,
  reasonAgainst: (path: string) => string | undefined,
): CopyPlan<Source> {
  const reasons = new Map<string, string>();
  const stays = (path: string) => {
    const reason = reasons.get(parentPath(path)) ?? reasonAgainst(path);
    if (reason !== undefined) reasons.set(path, reason);
    return reason === undefined;
  };
  const dirs = plan.dirs.filter(stays);
  const entries = plan.entries.filter(({ path }) => stays(path));
  const skipped = [...reasons].map(([path, reason]) => ({ path, reason }));
  return {
    ...plan,
    dirs,
    entries,
    totalBytes: entries.reduce((sum, { size }) => sum + size, 0),
    skipped: [...plan.skipped, ...skipped].sort((a, b) => compareTexts(a.path, b.path)),
  };
}

/** Throws when there is nothing to export: it must not take the place of an earlier, good copy. */
export function refuseEmpty({ entries }: CopyPlan): void {
  if (entries.length > 0) return;
  throw new Error("Workspace ini tidak berisi berkas, jadi tidak ada yang diekspor.");
}

/** Contents of files of the project, in their order and in one request. */
export async function readProjectFiles(
  root: FolderHandle,
  files: readonly PlannedFile<UnsavedText>[],
): Promise<Uint8Array<ArrayBuffer>[]> {
  const stored = files.filter(({ source }) => source === null).map(({ path }) => path);
  const contents = await root.send(stored);
  const contentAt = new Map(stored.map((path, i) => [path, contents[i]]));
  return files.map(({ path, source }) => source ?? contentAt.get(path) ?? new Uint8Array());
}

/** Throws when a program has written to the project's file since the plan was made. `found` counts bytes. */
export function checkUnchanged({ path, size }: PlannedFile, found: number): void {
  if (found === size) return;
  throw new Error(
    `${path} ${found > size ? "bertambah" : "menyusut"} selama diekspor. Hentikan program yang menulisinya di Konsol atau Terminal, lalu ekspor lagi. Folder tujuan tidak berubah.`,
  );
}

/** Takes in one entry after the other; a folder before what is in it. */
export class PlanBuilder<Source> {
  private readonly entries: PlannedFile<Source>[] = [];
  private readonly dirs: string[] = [];
  private readonly skipped: SkippedItem[] = [];
  private readonly seen = new Set<string>();
  private totalBytes = 0;
  private unknownSizeCount = 0;

  get filesDone(): number {
    return this.entries.length;
  }

  get bytesDone(): number {
    return this.totalBytes;
  }

  /** False when the folder is left out, and with it all that it holds. */
  addFolder(path: string): boolean {
    if (isHiddenCopy(baseName(path))) return false;
    if (!this.claim(path)) return false;
    if (path.split("/").length >= MAX_WORKSPACE_DEPTH) {
      this.skip(path, `lebih dalam dari ${MAX_WORKSPACE_DEPTH} tingkat`);
      return false;
    }
    this.dirs.push(path);
    return true;
  }

  addFile(path: string, reportedSize: number, source: Source): void {
    if (!this.claim(path)) return;
    const isKnown = Number.isSafeInteger(reportedSize) && reportedSize >= 0;
    const size = isKnown ? reportedSize : 0;
    if (!isKnown) this.unknownSizeCount++;
    this.totalBytes += size;
    this.entries.push({ path, size, source });
  }

  skip(path: string, reason: string): void {
    this.skipped.push({ path, reason });
  }

  finish(name: string): CopyPlan<Source> {
    const byPath = (a: { path: string }, b: { path: string }) => compareTexts(a.path, b.path);
    return {
      name,
      entries: this.entries.sort(byPath),
      dirs: this.dirs.sort(compareTexts),
      totalBytes: this.totalBytes,
      unknownSizeCount: this.unknownSizeCount,
      skipped: this.skipped.sort(byPath),
    };
  }

  private claim(path: string): boolean {
    const key = kunciJalur(path);
    if (isInvalidName(baseName(path))) {
      this.skip(path, "nama tidak valid");
    } else if (this.seen.has(key)) {
      this.skip(path, "duplikat tidak peka huruf");
    } else {
      this.seen.add(key);
      return true;
    }
    return false;
  }
}

/** Some devices write "é" as "e" and an accent, which no path that is typed would find. */
function asTyped(path: string): string {
  return path.normalize("NFC");
}

/** Of a folder that the user has chosen, level by level. */
export async function planDirectoryCopy(
  folder: FileSystemDirectoryHandle,
  name: string,
  { signal, onProgress }: TransferOptions = {},
): Promise<CopyPlan<File>> {
  const plan = new PlanBuilder<File>();
  const report = reportSometimes(onProgress);
  let level = [{ path: "", folder }];
  while (level.length > 0) {
    const below: typeof level = [];
    await eachInParallel(level, IMPORT_SCAN_CONCURRENCY, async (parent) => {
      stopIfCancelled(signal, IMPORT_CANCELLED);
      const { folders, files } = await listFolder(parent.folder, parent.path || name);
      const pathOf = (child: string) =>
        asTyped(parent.path === "" ? child : `${parent.path}/${child}`);
      for (const child of folders) {
        const path = pathOf(child.name);
        if (plan.addFolder(path)) below.push({ path, folder: child });
      }
      for (const file of files) plan.addFile(pathOf(file.name), file.size, file);
      const { filesDone, bytesDone } = plan;
      report({
        phase: "memindai",
        filesDone,
        filesTotal: 0,
        bytesDone,
        bytesTotal: 0,
        currentPath: parent.path,
      });
    });
    level = below;
  }
  stopIfCancelled(signal, IMPORT_CANCELLED);
  return plan.finish(name);
}

async function listFolder(
  folder: FileSystemDirectoryHandle,
  shownPath: string,
): Promise<{ folders: FileSystemDirectoryHandle[]; files: File[] }> {
  const folders: FileSystemDirectoryHandle[] = [];
  const files: Promise<File>[] = [];
  try {
    for await (const child of folder.values()) {
      if (child instanceof FileSystemFileHandle) files.push(child.getFile());
      else if (child instanceof FileSystemDirectoryHandle) folders.push(child);
    }
    return { folders, files: await Promise.all(files) };
  } catch (error) {
    throw new Error(
      `Folder ${shownPath} tidak dapat dibaca (${pickedFailure(error)}). Impor dibatalkan, workspace lama tidak berubah.`,
    );
  }
}

/** Of a folder whose files the browser has handed over one by one. It does not tell of empty folders. */
export function planFiles(files: readonly File[]): CopyPlan<File> {
  const plan = new PlanBuilder<File>();
  const taken = new Map<string, boolean>([["", true]]);
  const takeFolder = (path: string): boolean => {
    let isTaken = taken.get(path);
    if (isTaken === undefined) {
      isTaken = takeFolder(parentPath(path)) && plan.addFolder(path);
      taken.set(path, isTaken);
    }
    return isTaken;
  };
  for (const file of files) {
    const path = asTyped(file.webkitRelativePath.slice(file.webkitRelativePath.indexOf("/") + 1));
    const parent = parentPath(path);
    if (takeFolder(parent)) plan.addFile(path, file.size, file);
  }
  return plan.finish(files[0]?.webkitRelativePath.split("/")[0] ?? "");
}

/**
 * Of the project's own folder, in one request. A link to one of its files becomes a file with the same content,
 * since few destinations can hold links; no other is followed. `unwritten` has the texts that are in no file: whoever has
 * typed on a full disk, or into a file that somebody else has deleted, saves them by an export.
 */
export async function planWorkspaceCopy(
  root: FolderHandle,
  name: string,
  unwritten: ReadonlyMap<string, string>,
): Promise<CopyPlan<UnsavedText>> {
  const plan = new PlanBuilder<UnsavedText>();
  const missing = new Set(unwritten.keys());
  const addFile = (path: string, size: number, linked = path) => {
    const text = unwritten.get(path) ?? unwritten.get(linked);
    const source = text === undefined ? null : new TextEncoder().encode(text);
    plan.addFile(path, source?.length ?? size, source);
    missing.delete(path);
  };
  const entered = new Set([""]);
  const folders = await root.fetchTree({ closed: [], depth: MAX_WORKSPACE_DEPTH });
  for (const { path: parent, children, error } of folders) {
    if (!entered.has(parent)) continue;
    if (error !== undefined) {
      throw new Error(
        `Folder ${parent || name} tidak dapat dibaca (${error}). Ekspor tidak dimulai.`,
      );
    }
    for (const { name: child, kind, size, linked } of children) {
      const path = parent === "" ? child : `${parent}/${child}`;
      if (kind === "unnamed") plan.skip(path, "nama tidak valid");
      else if (kind === "dir") {
        if (plan.addFolder(path)) entered.add(path);
      } else if (kind === "file" && linked !== "") {
        addFile(path, size, linked);
      } else plan.skip(path, LINK);
    }
  }
  for (const path of missing) {
    for (const folder of foldersAbove(path)) {
      if (!entered.has(folder) && plan.addFolder(folder)) entered.add(folder);
    }
    addFile(path, 0);
  }
  return plan.finish(name);
}
