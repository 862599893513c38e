/**
 * The recent files of the workspace that was last used, kept over restarts. The list in memory is
 * right even when storage fails.
 */
import { parseObject } from "../../../platform/json.ts";
import { readKeptRecord } from "../../../platform/kept-record.ts";
import { keyValue } from "../../../platform/key-value.ts";
import { createStore, useStore } from "../../../platform/store.ts";
import { pruneRecent } from "../../model/quick-open.ts";
import {
  addRecent,
  deserializeScopedRecent,
  type ScopedRecent,
  serializeScopedRecent,
} from "../../model/recent-files.ts";

const STORAGE_KEY = "kawung-ide.recent-files.v1";
const NOTHING: ScopedRecent = { workspaceName: null, paths: [] };

const recent = createStore(NOTHING);
/**
 * The stored list is read before anything is written, or a start would replace it by the few files
 * that it touched. Null until the first use.
 */
let storage: Promise<void> | null = null;
/** The stored list is still to come and still wanted. */
let isAwaited = true;

/** The path becomes the newest of the workspace. */
export function touchRecent(path: string, workspaceName: string): void {
  load();
  if (path === "" || workspaceName === "") return;
  const paths = pathsOf(workspaceName);
  if (paths[0] === path) return;
  recent.set({ workspaceName, paths: addRecent(paths, path) });
  save();
}

/** Forgets files that no longer exist. */
export function pruneRecentFiles(existing: Iterable<string>, workspaceName: string): void {
  load();
  if (workspaceName === "") return;
  const current = recent.get();
  const isSameWorkspace = current.workspaceName === workspaceName;
  const paths = isSameWorkspace ? pruneRecent(current.paths, existing) : [];
  if (isSameWorkspace && paths === current.paths) return;
  recent.set({ workspaceName, paths });
  save();
}

export function clearRecentFiles(): void {
  load();
  if (!isAwaited && recent.get() === NOTHING) return;
  isAwaited = false;
  recent.set(NOTHING);
  afterLoading(() => keyValue.remove(STORAGE_KEY));
}

/** Newest first. */
export function useRecentFiles(workspaceName: string): readonly string[] {
  load();
  return useStore(recent, () => pathsOf(workspaceName));
}

function pathsOf(workspace: string): readonly string[] {
  const { workspaceName, paths } = recent.get();
  return workspaceName === workspace ? paths : NOTHING.paths;
}

function load(): void {
  storage ??= readStored().catch(() => {});
}

async function readStored(): Promise<void> {
  try {
    const stored =
      (await readKeptRecord(STORAGE_KEY, "Daftar berkas terakhir", (text) =>
        parseObject(text) ? deserializeScopedRecent(text) : null,
      )) ?? NOTHING;
    const current = recent.get();
    const isOthers =
      current.workspaceName !== null && current.workspaceName !== stored.workspaceName;
    if (!isAwaited || isOthers || stored.paths.length === 0) return;
    const paths = current.paths.reduceRight<readonly string[]>(
      (list, path) => addRecent(list, path),
      stored.paths,
    );
    recent.set({ workspaceName: stored.workspaceName, paths });
  } finally {
    isAwaited = false;
  }
}

function save(): void {
  afterLoading(() => keyValue.set(STORAGE_KEY, serializeScopedRecent(recent.get())));
}

function afterLoading(write: () => Promise<void>): void {
  storage = (storage ?? Promise.resolve()).then(write).catch(() => {});
}
