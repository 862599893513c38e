/** Which files of a workspace were open and where their carets stood, and the stored form of that. */
import { parseJson } from "../../platform/json.ts";

export interface EditorSession {
  readonly workspaceName: string;
  /** In the order in which they stand. */
  readonly openTabs: readonly string[];
  /** One of `openTabs`, or null without any. */
  readonly activePath: string | null;
  /** Offset in UTF-16 units by path; the one set last stands last. */
  readonly cursors: ReadonlyMap<string, number>;
}

export const MAX_SESSION_TABS = 30;
/** Carets that are stored. Those of open tabs come first. */
export const MAX_SESSION_CURSORS = 60;
const MAX_OFFSET = 10_000_000;
const MAX_PATH_LENGTH = 512;

/** Takes a session, or whatever was stored as one, and keeps what is valid of it. */
export function normalizeSession(value: unknown): EditorSession | null {
  if (!isRecord(value)) return null;
  const { workspaceName, openTabs, activePath, cursors } = value;
  if (typeof workspaceName !== "string" || workspaceName === "") return null;
  const tabs = Array.isArray(openTabs) ? [...new Set(openTabs.filter(isSafePath))] : [];
  const kept = newestTabs(tabs, activePath);
  return {
    workspaceName,
    openTabs: kept,
    activePath: kept.find((path) => path === activePath) ?? kept.at(-1) ?? null,
    cursors: keepCursors(cursors, new Set(kept)),
  };
}

/** Null for a damaged record. */
export function parseSession(text: string): EditorSession | null {
  return normalizeSession(parseJson(text));
}

export function serializeSession(session: EditorSession): string {
  const kept = normalizeSession(session);
  return JSON.stringify(kept && { ...kept, cursors: Object.fromEntries(kept.cursors) });
}

/** What of a stored session still fits the workspace; null when none of its tabs does. */
export function restoreSession(
  stored: EditorSession | null,
  workspaceName: string,
  files: readonly string[],
): EditorSession | null {
  if (stored?.workspaceName !== workspaceName) return null;
  const existing = new Set(files);
  const session = normalizeSession({
    workspaceName,
    openTabs: stored.openTabs.filter((path) => existing.has(path)),
    activePath: stored.activePath,
    cursors: new Map([...stored.cursors].filter(([path]) => existing.has(path))),
  });
  return session !== null && session.openTabs.length > 0 ? session : null;
}

function newestTabs(tabs: readonly string[], activePath: unknown): readonly string[] {
  if (tabs.length <= MAX_SESSION_TABS) return tabs;
  const newest = tabs.slice(-MAX_SESSION_TABS);
  const active = tabs.find((path) => path === activePath);
  return active === undefined || newest.includes(active) ? newest : [active, ...newest.slice(1)];
}

function keepCursors(value: unknown, tabs: ReadonlySet<string>): Map<string, number> {
  const entries = cursorEntries(value);
  const others = entries.map(([path]) => path).filter((path) => !tabs.has(path));
  const room = MAX_SESSION_CURSORS - tabs.size;
  const dropped = new Set(others.slice(0, Math.max(0, others.length - room)));
  return new Map(entries.filter(([path]) => !dropped.has(path)));
}

function cursorEntries(value: unknown): [string, number][] {
  const entries: Iterable<[unknown, unknown]> =
    value instanceof Map ? value : isRecord(value) ? Object.entries(value) : [];
  const valid: [string, number][] = [];
  for (const [path, offset] of entries) {
    if (isSafePath(path) && isOffset(offset)) {
      valid.push([path, Math.min(Math.floor(offset), MAX_OFFSET)]);
    }
  }
  return valid;
}

export function isOffset(value: unknown): value is number {
  return typeof value === "number" && Number.isFinite(value) && value >= 0;
}

function isSafePath(path: unknown): path is string {
  return (
    typeof path === "string" &&
    path.length <= MAX_PATH_LENGTH &&
    !/[\\\0]/.test(path) &&
    path.split("/").every((segment) => segment !== "" && segment !== "." && segment !== "..")
  );
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null;
}
