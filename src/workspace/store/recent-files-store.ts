/**
 * The recent files of the workspace that was last used, kept over restarts. The list in memory is
 * right even when storage fails.
 */
import { useSyncExternalStore } from "react";
import { keyValue } from "../../platform/key-value.ts";
import { pruneRecent } from "../model/quick-open.ts";
import {
  addRecent,
  deserializeScopedRecent,
  type ScopedRecent,
  serializeScopedRecent,
} from "../model/recent-files.ts";

const STORAGE_KEY = "kawung-ide.recent-files.v1";
const NOTHING: ScopedRecent = { workspaceName: null, paths: [] };

let current = NOTHING;
const listeners = new Set<() => void>();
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
  const isSameWorkspace = current.workspaceName === workspaceName;
  if (path === "" || workspaceName === "") return;
  if (isSameWorkspace && current.paths[0] === path) return;
  replace({ workspaceName, paths: addRecent(isSameWorkspace ? current.paths : [], path) });
  save();
}

/** Forgets files that no longer exist. */
export function pruneRecentFiles(existing: Iterable<string>, workspaceName: string): void {
  load();
  if (workspaceName === "") return;
  const isSameWorkspace = current.workspaceName === workspaceName;
  const paths = isSameWorkspace ? pruneRecent(current.paths, existing) : [];
  if (isSameWorkspace && paths === current.paths) return;
  replace({ workspaceName, paths });
  save();
}

export function clearRecentFiles(): void {
  load();
  if (!isAwaited && current === NOTHING) return;
  isAwaited = false;
  replace(NOTHING);
  afterLoading(() => keyValue.remove(STORAGE_KEY));
}

/** Newest first. */
export function useRecentFiles(workspaceName: string): readonly string[] {
  return useSyncExternalStore(
    subscribe,
    () => (current.workspaceName === workspaceName ? current : NOTHING).paths,
  );
}

function load(): void {
  storage ??= readStored().catch(() => {});
}

async function readStored(): Promise<void> {
  try {
    const stored = deserializeScopedRecent(await keyValue.get(STORAGE_KEY));
    const isOthers =
      current.workspaceName !== null && current.workspaceName !== stored.workspaceName;
    if (!isAwaited || isOthers || stored.paths.length === 0) return;
    const paths = current.paths.reduceRight<readonly string[]>(
      (list, path) => addRecent(list, path),
      stored.paths,
    );
    replace({ workspaceName: stored.workspaceName, paths });
  } finally {
    isAwaited = false;
  }
}

function save(): void {
  afterLoading(() => keyValue.set(STORAGE_KEY, serializeScopedRecent(current)));
}

function afterLoading(write: () => Promise<void>): void {
  storage = (storage ?? Promise.resolve()).then(write).catch(() => {});
}

function replace(next: ScopedRecent): void {
  current = next;
  for (const listener of [...listeners]) listener();
}

function subscribe(listener: () => void): () => void {
  load();
  listeners.add(listener);
  return () => listeners.delete(listener);
}
