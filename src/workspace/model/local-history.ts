/**
 * Earlier texts of files, as plain data: what is kept when a version comes in, when files move or go,
 * and when stored data is read back. Whole-store pressure takes the oldest versions of all files
 * first, so that one busy file does not cost the others theirs.
 */
import { parseObject } from "../../platform/json.ts";
import { applyStoredChange, changeBetween, type StoredChange } from "./stored-change.ts";

export interface HistoryVersion {
  /** Milliseconds since 1970. */
  readonly at: number;
  readonly text: string;
  /** A backup soon after the version before it: one that soon follows takes its place. */
  readonly isProvisional?: boolean;
}

/** Versions by file key, newest first; no list is empty, and no time is in the future. */
export type HistoryStore = ReadonlyMap<string, readonly HistoryVersion[]>;

/** While versions come in, when it may be too large. */
export interface HistoryDraft {
  readonly files: Map<string, readonly HistoryVersion[]>;
  /** No version was taken later, by the clock of then. */
  latest: number;
}

export interface HistoryEntry {
  readonly key: string;
  readonly at: number;
  readonly text: string;
  /** Only of a backup: the earlier text that its user has typed on from; null when nobody can tell. */
  readonly origin?: string | null;
}

/** A version that has come in: its text, or what it changes in the one that came in before it. */
export interface HistoryAddition {
  readonly key: string;
  readonly at: number;
  readonly text?: string;
  readonly change?: StoredChange;
  readonly isProvisional?: boolean;
  /** It takes the place of the newest version. */
  readonly replaces?: boolean;
}

export const HISTORY_MAX_ENTRIES = 20;
/** Between two versions of one file, unless a caller needs this very text to be kept. */
export const HISTORY_MIN_INTERVAL_MS = 30_000;
/** In UTF-16 units; a longer text is never kept. */
export const HISTORY_MAX_TEXT = 262_144;
/** Of the estimated size of the whole store, in UTF-16 units. */
export const HISTORY_MAX_TOTAL = 2_097_152;
/** The same of one file: a log that grows in an open tab must not push out what is kept of all others. */
const MAX_FILE = HISTORY_MAX_TOTAL / 2;

const STORE_SIZE = 2;
const KEY_SIZE = 8;
const VERSION_SIZE = 24;

/** Versions of two workspaces never mix. */
export function historyKey(workspaceName: string, path: string): string {
  return `${workspaceName}\0${path}`;
}

/**
 * Many together: a replacement in thousands of files brings one of each. Gives the same store when there is nothing
 * new in them.
 */
export function insertEntries(
  store: HistoryStore,
  entries: readonly HistoryEntry[],
): { store: HistoryStore; additions: HistoryAddition[] } {
  const draft = draftOf(new Map(store));
  const additions = entries.flatMap((entry) => {
    const { key, at, text } = entry;
    const versions = draft.files.get(key) ?? [];
    const { replaces, isProvisional } = placeOf(entry, versions);
    const version = { at, text, ...(isProvisional && { isProvisional }) };
    const addition = {
      key,
      ...storeVersion(version, versions[0]),
      ...(replaces && { replaces }),
    };
    return addVersion(draft, key, version, replaces) ? [addition] : [];
  });
  return { store: additions.length > 0 ? withinBudget(draft.files) : store, additions };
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

/** Null for a damaged record. Drops whatever is no valid version. */
export function parseHistory(whole: string): HistoryDraft | null {
  const stored = parseObject(whole);
  if (stored === null) return null;
  const files: HistoryDraft["files"] = new Map();
  const now = Date.now();
  for (const [key, list] of Object.entries(stored)) {
    const versions = Array.isArray(list) ? newestDistinct(readVersions(list, now)) : [];
    if (versions.length > 0) files.set(key, versions);
  }
  return draftOf(files);
}

/** False when the addition makes no sense. */
export function applyAddition(draft: HistoryDraft, addition: unknown): boolean {
  const { key, replaces } = fieldsOf(addition);
  if (typeof key !== "string") return false;
  const version = readVersion(addition, draft.files.get(key)?.[0]?.text ?? "");
  if (version) addVersion(draft, key, version, replaces === true);
  return version !== null;
}

export function finishHistory({ files }: HistoryDraft): HistoryStore {
  endFuture(files, Date.now());
  return withinBudget(files);
}

/** Of each file the newest text, and from there what the ones before it had different. */
export function serializeHistory(store: HistoryStore): string {
  const files = [...store].map(([key, versions]) => [
    key,
    versions.map((version, i) => storeVersion(version, versions[i - 1])),
  ]);
  return JSON.stringify(Object.fromEntries(files));
}

/** So soon that the two need not both be kept. Never true when the clock was set back. */
export function isSoonAfter(earlier: number, at: number): boolean {
  return earlier <= at && at - earlier < HISTORY_MIN_INTERVAL_MS;
}

/**
 * Whoever looks away often leaves a backup each time, and these must not push out all that is older. But only the
 * user's typing makes one needless: what somebody else has replaced stays.
 */
function placeOf({ at, origin }: HistoryEntry, [newest, second]: readonly HistoryVersion[]) {
  if (origin === undefined || !newest) return { replaces: false, isProvisional: false };
  const replaces =
    newest.isProvisional === true && newest.text === origin && isSoonAfter(newest.at, at);
  const before = replaces ? second : newest;
  return { replaces, isProvisional: before !== undefined && isSoonAfter(before.at, at) };
}

/** Texts of one file differ by little. */
function storeVersion({ text, ...version }: HistoryVersion, neighbour: HistoryVersion | undefined) {
  return neighbour
    ? { ...version, change: changeBetween(neighbour.text, text) }
    : { ...version, text };
}

/** One from the future, taken before the clock was set back, is as old as the one that came after it. */
function readVersions(list: readonly unknown[], now: number): HistoryVersion[] {
  const versions: HistoryVersion[] = [];
  let newer = { at: now, text: "" };
  for (const item of list) {
    const version = readVersion(item, newer.text);
    if (version === null) continue;
    newer = version.at > now ? { ...version, at: newer.at } : version;
    versions.push(newer);
  }
  return versions;
}

function readVersion(value: unknown, neighbour: string): HistoryVersion | null {
  const { at, text, change, isProvisional } = fieldsOf(value);
  const version = {
    at,
    text: text ?? applyStoredChange(neighbour, change),
    ...(isProvisional === true && { isProvisional }),
  };
  return isVersion(version) ? version : null;
}

function fieldsOf(value: unknown): Record<string, unknown> {
  return typeof value === "object" ? { ...value } : {};
}

function draftOf(files: HistoryDraft["files"]): HistoryDraft {
  return { files, latest: Number.POSITIVE_INFINITY };
}

/** False when the text is too long or the newest version has it. */
function addVersion(
  draft: HistoryDraft,
  key: string,
  version: HistoryVersion,
  replaces: boolean,
): boolean {
  const { files } = draft;
  const { at, text } = version;
  if (text.length > HISTORY_MAX_TEXT || files.get(key)?.[0]?.text === text) return false;
  if (at < draft.latest) endFuture(files, at);
  draft.latest = at;
  const before = (files.get(key) ?? []).slice(replaces ? 1 : 0);
  // The user may be back at the text before the one that goes.
  const isThere = before[0]?.text === text;
  files.set(key, isThere ? before : latestOf([version, ...before]));
  return true;
}

/** As many of a file's versions as are kept, the newest first. */
function latestOf(versions: readonly HistoryVersion[]): readonly HistoryVersion[] {
  let size = 0;
  const tooMany = versions.findIndex(({ text }, i) => {
    size += text.length;
    return i === HISTORY_MAX_ENTRIES || size > MAX_FILE;
  });
  return tooMany === -1 ? versions : versions.slice(0, tooMany);
}

/** Versions from before the clock was set back would else outlive all that come after them. */
function endFuture(files: HistoryDraft["files"], now: number): void {
  for (const [key, versions] of files) {
    if ((versions[0]?.at ?? 0) <= now) continue;
    const past = versions.map(({ at, text }) => ({ at: Math.min(at, now), text }));
    files.set(key, past);
  }
}

function newestDistinct(versions: readonly HistoryVersion[]): readonly HistoryVersion[] {
  const newestFirst = [...versions].sort((a, b) => b.at - a.at);
  return latestOf(newestFirst.filter(({ text }, i) => text !== newestFirst[i - 1]?.text));
}

function withinBudget(store: HistoryStore): HistoryStore {
  let size = STORE_SIZE;
  for (const [key, versions] of store) {
    size += key.length + KEY_SIZE;
    for (const { text } of versions) size += text.length + VERSION_SIZE;
  }
  if (size <= HISTORY_MAX_TOTAL) return store;
  const kept = new Map(store);
  for (const key of keysByAge(store)) {
    if (size <= HISTORY_MAX_TOTAL) break;
    const versions = kept.get(key) ?? [];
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

/** Of each version its file, the oldest version first. */
function keysByAge(store: HistoryStore): string[] {
  const ages = [...store].flatMap(([key, versions]) => versions.map(({ at }) => ({ key, at })));
  return ages.sort((a, b) => a.at - b.at).map(({ key }) => key);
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
