/**
 * Keeps earlier texts of files over restarts. Changes run one after the other, so that each sees what
 * the one before has left; none of them fails to its caller.
 */
import { keyValue } from "../../../platform/key-value.ts";
import {
  filterKeys,
  HISTORY_MAX_TEXT,
  type HistoryStore,
  type HistoryVersion,
  historyKey,
  insertEntry,
  parseHistory,
  remapKeys,
  serializeHistory,
} from "../../model/local-history.ts";
import { type PathMap, type PathTest, rememberByPath } from "../path-memory.ts";
import { getState } from "../state.ts";

const STORAGE_KEY = "kawung-ide.local-history.v1";
/** Between two versions of one file, unless a caller needs this very text to be kept. */
const HISTORY_MIN_INTERVAL_MS = 30_000;

/** Null until it has been read. What could not be stored is still right here. */
let cached: HistoryStore | null = null;
let reading: Promise<HistoryStore> | null = null;
let lastChange: Promise<void> = Promise.resolve();
/** Changes that have not begun yet. The last one stores what all of them have made. */
let waiting = 0;
let isStored = true;
/** When the last version was taken, by file key. */
const lastTaken = new Map<string, number>();
rememberByPath({
  forget: (isGone) => void purgeHistory(getState().workspaceName, isGone),
  move: (newPath) => void remapHistory(getState().workspaceName, newPath),
  outlivesProject: true,
});

/** Settles when the version is stored, left to the next change to store, or judged unnecessary. */
export function snapshotHistory(
  workspaceName: string,
  path: string,
  text: string,
  isForced = false,
): Promise<void> {
  const key = historyKey(workspaceName, path);
  const at = Date.now();
  const isEarly = at - (lastTaken.get(key) ?? 0) < HISTORY_MIN_INTERVAL_MS;
  if (text.length > HISTORY_MAX_TEXT || (isEarly && !isForced)) return Promise.resolve();
  return change((store) => {
    lastTaken.set(key, at);
    return insertEntry(store, key, { at, text });
  });
}

/** Newest first; empty when storage cannot be read. */
export async function listHistory(workspaceName: string, path: string): Promise<HistoryVersion[]> {
  try {
    return [...((await read()).get(historyKey(workspaceName, path)) ?? [])];
  } catch {
    return [];
  }
}

/**
 * For files that the user has deleted. Of those that others delete the versions stay, until they are too
 * old for the space that all of them share: git brings such files back.
 */
export function purgeHistory(workspaceName: string, isGone: PathTest): Promise<void> {
  const scope = historyKey(workspaceName, "");
  const isKept = (key: string) => !key.startsWith(scope) || !isGone(key.slice(scope.length));
  return change(
    (store) => filterKeys(store, isKept),
    () => {
      for (const key of [...lastTaken.keys()]) if (!isKept(key)) lastTaken.delete(key);
    },
  );
}

export function remapHistory(workspaceName: string, newPath: PathMap): Promise<void> {
  const scope = historyKey(workspaceName, "");
  const newKey = (key: string) =>
    key.startsWith(scope) ? scope + newPath(key.slice(scope.length)) : key;
  return change(
    (store) => remapKeys(store, newKey),
    () => {
      const moved = [...lastTaken].map(([key, at]) => [newKey(key), at] as const);
      lastTaken.clear();
      for (const [key, at] of moved) lastTaken.set(key, at);
    },
  );
}

/** Of every workspace. */
export function clearAllHistory(): Promise<void> {
  return inTurn(async () => {
    lastTaken.clear();
    cached = new Map();
    isStored = true;
    await keyValue.remove(STORAGE_KEY);
  });
}

/** `first` happens also when the store cannot be read; then nothing else does. */
function change(next: (store: HistoryStore) => HistoryStore, first?: () => void): Promise<void> {
  return inTurn(async () => {
    first?.();
    const before = await read();
    const after = next(before);
    cached = after;
    isStored &&= after === before;
    if (isStored || waiting > 0) return;
    isStored = true;
    await keyValue.set(STORAGE_KEY, serializeHistory(after));
  });
}

function inTurn(work: () => Promise<void>): Promise<void> {
  waiting++;
  const begin = () => {
    waiting--;
    return work();
  };
  lastChange = lastChange.then(begin).catch(() => {});
  return lastChange;
}

function read(): Promise<HistoryStore> {
  if (cached) return Promise.resolve(cached);
  reading ??= keyValue
    .get(STORAGE_KEY)
    .then((text) => {
      cached ??= parseHistory(text);
      return cached;
    })
    .finally(() => {
      reading = null;
    });
  return reading;
}
