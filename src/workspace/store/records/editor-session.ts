/**
 * The editor session of the workspace that is open: kept in memory, stored in the background. A call
 * that names another workspace than the session's changes nothing.
 */
import { readKeptRecord } from "../../../platform/kept-record.ts";
import { keyValue } from "../../../platform/key-value.ts";
import {
  type EditorSession,
  isOffset,
  MAX_SESSION_CURSORS,
  normalizeSession,
  parseSession,
  serializeSession,
} from "../../model/editor-session-format.ts";
import { keysWithout, moveKeys, rememberByPath } from "../path-memory.ts";

type Cursors = EditorSession["cursors"];

const STORAGE_KEY = "kawung-ide.editor-session.v1";
/** A tap on a tab shows its file first. */
const TAB_DELAY_MS = 500;
/** Carets move with every key, and each writing wears out the device's memory. */
const CURSOR_DELAY_MS = 10_000;
const MAX_CURSORS_IN_MEMORY = 2 * MAX_SESSION_CURSORS;

let session: EditorSession | null = null;
let saveTimer: ReturnType<typeof setTimeout> | undefined;
rememberByPath({
  forget: (isGone) => changeCursors((cursors) => keysWithout(cursors, isGone)),
  move: (newPath) => changeCursors((cursors) => moveKeys(cursors, newPath)),
});

export async function loadEditorSession(): Promise<EditorSession | null> {
  try {
    session = await readKeptRecord(STORAGE_KEY, "Catatan tab dan kursor", parseSession);
  } catch {
    session = null;
  }
  return session;
}

export function saveEditorSession(
  workspaceName: string,
  openTabs: readonly string[],
  activePath: string | null,
): void {
  const cursors = sessionOf(workspaceName)?.cursors ?? new Map<string, number>();
  replace(normalizeSession({ workspaceName, openTabs, activePath, cursors }));
  clearTimeout(saveTimer);
  saveTimer = setTimeout(store, TAB_DELAY_MS);
}

/** The offset counts UTF-16 units from the start of the text. */
export function rememberCursor(workspaceName: string, path: string, offset: number): void {
  const current = sessionOf(workspaceName);
  if (!current || !isOffset(offset)) return;
  const cursors = new Map(current.cursors);
  const isNew = !cursors.delete(path);
  cursors.set(path, Math.floor(offset));
  const isFull = isNew && cursors.size > MAX_CURSORS_IN_MEMORY;
  const kept = isFull ? new Map([...cursors].slice(-MAX_SESSION_CURSORS)) : cursors;
  replace({ ...current, cursors: kept });
}

export function cursorFor(workspaceName: string, path: string): number | null {
  return sessionOf(workspaceName)?.cursors.get(path) ?? null;
}

export function clearEditorSession(): void {
  session = null;
  clearTimeout(saveTimer);
  saveTimer = undefined;
  keyValue.remove(STORAGE_KEY).catch(() => {});
}

/** Stores what still waits, since the page may end. */
export function storeLastSession(): void {
  if (saveTimer !== undefined) store();
}

function sessionOf(workspaceName: string): EditorSession | null {
  return session?.workspaceName === workspaceName ? session : null;
}

function changeCursors(change: (cursors: Cursors) => Cursors): void {
  if (!session) return;
  const cursors = change(session.cursors);
  if (cursors !== session.cursors) replace(normalizeSession({ ...session, cursors }));
}

function replace(next: EditorSession | null): void {
  if (!next) return;
  session = next;
  saveTimer ??= setTimeout(store, CURSOR_DELAY_MS);
}

function store(): void {
  clearTimeout(saveTimer);
  saveTimer = undefined;
  if (session) keyValue.set(STORAGE_KEY, serializeSession(session)).catch(() => {});
}
