/**
 * Earlier texts of files, as plain data: what is kept when a version comes in, when files move or go,
 * and when stored data is read back. Whole-store pressure takes the oldest versions of all files
 * first, so that one busy file does not cost the others theirs.
 */

export interface HistoryVersion {
  /** Milliseconds since 1970. */
  readonly at: number;
  readonly text: string;
}

/** Versions by file key, newest first; no list is empty. */
export type HistoryStore = ReadonlyMap<string, readonly HistoryVersion[]>;

export const HISTORY_MAX_ENTRIES = 20;
/** In UTF-16 units; a longer text is never kept. */
export const HISTORY_MAX_TEXT = 262_144;
/** Of the estimated size of the whole store, in UTF-16 units. */
export const HISTORY_MAX_TOTAL = 2_097_152;

const STORE_SIZE = 2;
const KEY_SIZE = 8;
const VERSION_SIZE = 24;

/** Versions of two workspaces never mix. */
export function historyKey(workspaceName: string, path: string): string {
  return `${workspaceName}\0${path}`;
}

/** Gives the same store when the text is too long or the newest version has it. */
export function insertEntry(
  store: HistoryStore,
  key: string,
  version: HistoryVersion,
): HistoryStore {
  const versions = store.get(key) ?? [];
  if (version.text.length > HISTORY_MAX_TEXT || versions[0]?.text === version.text) return store;
  const next = new Map(store);
  next.set(key, [version, ...versions].slice(0, HISTORY_MAX_ENTRIES));
  return withinBudget(next);
}

/** Gives the same store when nothing goes. */
export function filterKeys(store: HistoryStore, isKept: (key: string) => boolean): HistoryStore {
  const kept = [...store].filter(([key]) => isKept(key));
  return kept.length === store.size ? store : new Map(kept);
}

/** After renames. Two files that end at one path share their versions. */
export function remapKeys(store: HistoryStore, newKey: (key: string) => string): HistoryStore {
  if ([...store.keys()].every((key) => newKey(key) === key)) return store;
  const next = new Map<string, readonly HistoryVersion[]>();
  for (const [key, versions] of store) {
    const target = newKey(key);
    const others = next.get(target);
    next.set(target, others ? newestDistinct([...others, ...versions]) : versions);
  }
  return withinBudget(next);
}

/** Drops whatever is no valid version. */
export function parseHistory(text: string | null): HistoryStore {
  let stored: unknown;
  try {
    stored = JSON.parse(text ?? "");
  } catch {
    return new Map();
  }
  if (typeof stored !== "object" || stored === null || Array.isArray(stored)) return new Map();
  const store = new Map<string, readonly HistoryVersion[]>();
  for (const [key, list] of Object.entries(stored)) {
    const versions = Array.isArray(list) ? newestDistinct(list.filter(isVersion)) : [];
    if (versions.length > 0) store.set(key, versions);
  }
  return withinBudget(store);
}

export function serializeHistory(store: HistoryStore): string {
  return JSON.stringify(Object.fromEntries(store));
}

function newestDistinct(versions: readonly HistoryVersion[]): readonly HistoryVersion[] {
  return [...versions]
    .sort((a, b) => b.at - a.at)
    .filter(({ text }, i, sorted) => text !== sorted[i - 1]?.text)
    .slice(0, HISTORY_MAX_ENTRIES);
}

function withinBudget(store: HistoryStore): HistoryStore {
  let size = STORE_SIZE;
  for (const [key, versions] of store) {
    size += key.length + KEY_SIZE;
    for (const { text } of versions) size += text.length + VERSION_SIZE;
  }
  if (size <= HISTORY_MAX_TOTAL) return store;
  const kept = new Map(store);
  while (size > HISTORY_MAX_TOTAL) {
    const [key, versions] = fileWithOldest(kept);
    size -= (versions.at(-1)?.text.length ?? 0) + VERSION_SIZE;
    if (versions.length > 1) {
      kept.set(key, versions.slice(0, -1));
    } else {
      kept.delete(key);
      size -= key.length + KEY_SIZE;
    }
  }
  return kept;
}

function fileWithOldest(store: HistoryStore): [string, readonly HistoryVersion[]] {
  const oldestOf = (versions: readonly HistoryVersion[]) => versions.at(-1)?.at ?? 0;
  return [...store].reduce((a, b) => (oldestOf(b[1]) < oldestOf(a[1]) ? b : a));
}

function isVersion(item: unknown): item is HistoryVersion {
  if (typeof item !== "object" || item === null || !("at" in item && "text" in item)) return false;
  const { at, text } = item;
  return (
    typeof at === "number" &&
    Number.isFinite(at) &&
    at > 0 &&
    typeof text === "string" &&
    text.length <= HISTORY_MAX_TEXT
  );
}
