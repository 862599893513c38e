/**
 * Keeps earlier texts of files over restarts. Changes run one after the other, so that each sees what
 * the one before has left; none of them fails to its caller.
 */
import {
  applyAddition,
  filterKeys,
  finishHistory,
  HISTORY_MAX_TEXT,
  type HistoryAddition,
  type HistoryEntry,
  type HistoryStore,
  type HistoryVersion,
  historyKey,
  insertEntries,
  isSoonAfter,
  parseHistory,
  remapKeys,
  serializeHistory,
} from "../../model/local-history.ts";
import { type PathMap, type PathTest, rememberByPath } from "../path-memory.ts";
import { getState } from "../state.ts";
import { GrowingRecord } from "./growing-record.ts";

/** A version that somebody wants to be kept; unless it is forced, only when none was taken just before. */
interface Wish extends HistoryEntry {
  readonly isForced: boolean;
}

/** Null until it has been read. What could not be stored is still right here. */
let cached: HistoryStore | null = null;
let reading: Promise<HistoryStore> | null = null;
let lastChange: Promise<void> = Promise.resolve();
/** Changes that have not begun yet. The last one stores what all of them have made. */
let waiting = 0;
let isStored = true;
/** Versions that come into the store together, while that is the last change to begin. */
let gathering: { entries: Wish[]; done: Promise<void> } | null = null;
/** Versions that are not on their way to the device yet. */
const additions: HistoryAddition[] = [];
const record = new GrowingRecord<HistoryAddition>(
  "kawung-ide.local-history.v1",
  "Riwayat lokal",
  () => serializeHistory(cached ?? new Map()),
);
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
  return take({ key: historyKey(workspaceName, path), at: Date.now(), text, isForced });
}

/**
 * For a page that is being left. The user has typed on from `origin`, and where that is a backup of a moment ago, the
 * new one takes its place.
 */
export function backUpInHistory(
  workspaceName: string,
  path: string,
  text: string,
  origin: string | null,
): Promise<void> {
  const key = historyKey(workspaceName, path);
  return take({ key, at: Date.now(), text, origin, isForced: true });
}

function take(wish: Wish): Promise<void> {
  if (wish.text.length > HISTORY_MAX_TEXT || !isDue(wish)) return Promise.resolve();
  if (gathering) {
    gathering.entries.push(wish);
    return gathering.done;
  }
  const entries = [wish];
  const done = inTurn(() => takeIn(entries));
  gathering = { entries, done };
  return done;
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
  return inTurn(() => {
    for (const key of [...lastTaken.keys()]) if (!isKept(key)) lastTaken.delete(key);
    return change((store) => filterKeys(store, isKept));
  });
}

export function remapHistory(workspaceName: string, newPath: PathMap): Promise<void> {
  const scope = historyKey(workspaceName, "");
  const newKey = (key: string) =>
    key.startsWith(scope) ? scope + newPath(key.slice(scope.length)) : key;
  return inTurn(() => {
    const moved = [...lastTaken].map(([key, at]) => [newKey(key), at] as const);
    lastTaken.clear();
    for (const [key, at] of moved) lastTaken.set(key, at);
    return change((store) => remapKeys(store, newKey));
  });
}

/** Of every workspace. */
export function clearAllHistory(): Promise<void> {
  return inTurn(async () => {
    lastTaken.clear();
    cached = new Map();
    isStored = true;
    additions.length = 0;
    await record.remove();
  });
}

/**
 * Settles when the work's changes are stored, or left to the next work to store. That one begins before: a page
 * that is being left gets no more answers.
 */
function inTurn(work: () => Promise<void>): Promise<void> {
  gathering = null;
  waiting++;
  lastChange = lastChange
    .then(() => {
      waiting--;
      return work();
    })
    .catch(() => {});
  return lastChange.then(store);
}

/** Does nothing without the store, as `change` does. */
async function takeIn(entries: readonly Wish[]): Promise<void> {
  if (gathering?.entries === entries) gathering = null;
  const before = await read();
  // Another version may have been on its way when this one was wished for.
  const due = entries.filter((wish) => {
    if (!isDue(wish)) return false;
    lastTaken.set(wish.key, wish.at);
    return true;
  });
  const next = insertEntries(before, due);
  if (next.additions.length === 0) return;
  cached = next.store;
  isStored = false;
  additions.push(...next.additions);
}

function isDue({ key, at, isForced }: Wish): boolean {
  return isForced || !isSoonAfter(lastTaken.get(key) ?? 0, at);
}

async function change(next: (store: HistoryStore) => HistoryStore): Promise<void> {
  const before = await read();
  cached = next(before);
  if (cached === before) return;
  isStored = false;
  record.outdate();
}

async function store(): Promise<void> {
  if (isStored || waiting > 0) return;
  isStored = true;
  await record.add(additions.splice(0));
}

function read(): Promise<HistoryStore> {
  if (cached) return Promise.resolve(cached);
  reading ??= record
    .read(parseHistory, applyAddition)
    .then((draft) => {
      cached ??= draft ? finishHistory(draft) : new Map();
      return cached;
    })
    .finally(() => {
      reading = null;
    });
  return reading;
}
