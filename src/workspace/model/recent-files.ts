/** Lists of recently used files, newest first, and the texts that keep them. */
import { parseJson } from "../../platform/json.ts";

/** The recent files of one workspace. */
export interface ScopedRecent {
  workspaceName: string | null;
  paths: readonly string[];
}

export const MAX_RECENT_FILES = 20;

/** The first distinct paths; whatever else the list holds is skipped. */
export function normalizeRecent(list: readonly unknown[], max = MAX_RECENT_FILES): string[] {
  const limit = Number.isNaN(max) ? MAX_RECENT_FILES : Math.max(0, Math.floor(max));
  const paths = new Set<string>();
  for (const item of list) {
    if (paths.size >= limit) break;
    if (typeof item === "string" && item !== "") paths.add(item);
  }
  return [...paths];
}

export function addRecent(list: readonly string[], path: string, max = MAX_RECENT_FILES): string[] {
  return normalizeRecent([path, ...list], max);
}

export function removeRecent(list: readonly string[], path: string): string[] {
  return normalizeRecent(
    list.filter((other) => other !== path),
    Number.POSITIVE_INFINITY,
  );
}

export function serializeRecent(list: readonly string[], max = MAX_RECENT_FILES): string {
  return JSON.stringify(normalizeRecent(list, max));
}

/** Takes the stored text or the list itself. */
export function deserializeRecent(value: unknown, max = MAX_RECENT_FILES): string[] {
  const list = typeof value === "string" ? parseJson(value) : value;
  return Array.isArray(list) ? normalizeRecent(list, max) : [];
}

export function serializeScopedRecent(
  { workspaceName, paths }: ScopedRecent,
  max = MAX_RECENT_FILES,
): string {
  return JSON.stringify({ workspaceName, paths: normalizeRecent(paths, max) });
}

/** Takes the stored text or the record itself. */
export function deserializeScopedRecent(value: unknown, max = MAX_RECENT_FILES): ScopedRecent {
  const stored = typeof value === "string" ? parseJson(value) : value;
  if (typeof stored === "object" && stored !== null && "workspaceName" in stored) {
    const { workspaceName } = stored;
    const paths = "paths" in stored && Array.isArray(stored.paths) ? stored.paths : [];
    if (typeof workspaceName === "string" && workspaceName !== "") {
      return { workspaceName, paths: normalizeRecent(paths, max) };
    }
  }
  return { workspaceName: null, paths: [] };
}
