/**
 * Which edits make one undo step, and how much is remembered. An entry is a whole text of a file.
 * Lengths count UTF-16 units, times are milliseconds.
 */
import { diffRange } from "./changed-range.ts";

/** Texts of one file, the oldest first. */
export interface FileHistory {
  readonly undo: string[];
  readonly redo: string[];
}

/** Edits that follow each other so closely that one undo takes them all back. */
export interface EditGroup {
  readonly startedAt: number;
  readonly lastAt: number;
  /** Typing grows the text, deleting shrinks it; 0 while neither is known. */
  readonly direction: number;
}

export interface EditShape {
  /** Length of the longer of the two middles that differ. */
  readonly changedChars: number;
  readonly deltaLength: number;
  /** One of the middles holds a line feed. */
  readonly touchesNewline: boolean;
}

export const COALESCE_WINDOW_MS = 800;
export const MAX_EDIT_GROUP_MS = 5000;
export const COALESCE_MAX_CHANGED_CHARS = 2;

export function editShape(before: string, after: string): EditShape {
  const { a, b, ins } = diffRange(before, after);
  const removed = before.slice(a, b);
  const inserted = after.slice(a, a + ins);
  return {
    changedChars: Math.max(removed.length, inserted.length),
    deltaLength: after.length - before.length,
    touchesNewline: removed.includes("\n") || inserted.includes("\n"),
  };
}

export function shouldCoalesce(
  group: EditGroup | undefined,
  shape: EditShape,
  now: number,
  undoDepth: number,
): boolean {
  if (!group || undoDepth === 0) return false;
  if (shape.changedChars > COALESCE_MAX_CHANGED_CHARS || shape.touchesNewline) return false;
  const direction = Math.sign(shape.deltaLength);
  if (direction !== 0 && group.direction !== 0 && direction !== group.direction) return false;
  return now - group.lastAt < COALESCE_WINDOW_MS && now - group.startedAt < MAX_EDIT_GROUP_MS;
}

export function nextEditGroup(
  group: EditGroup | undefined,
  { deltaLength }: EditShape,
  now: number,
  isCoalesced: boolean,
): EditGroup {
  const direction = Math.sign(deltaLength);
  if (!isCoalesced || !group) return { startedAt: now, lastAt: now, direction };
  return { ...group, lastAt: now, direction: direction || group.direction };
}

/** False when the text is already the newest entry. The last entry is never dropped, however long. */
export function pushHistoryEntry(
  stack: string[],
  text: string,
  maxEntries: number,
  maxChars: number,
): boolean {
  if (stack.at(-1) === text) return false;
  stack.push(text);
  let chars = charsOf(stack);
  while (stack.length > 1 && (stack.length > maxEntries || chars > maxChars)) {
    chars -= stack.shift()?.length ?? 0;
  }
  return true;
}

export function historyChars(histories: ReadonlyMap<string, FileHistory>): number {
  let chars = 0;
  for (const { undo, redo } of histories.values()) chars += charsOf(undo) + charsOf(redo);
  return chars;
}

/**
 * Drops the oldest steps of the files that were used longest ago, until all of them together fit. Use
 * stamps rise. The current file keeps its last undo step.
 */
export function enforceHistoryBudget(
  histories: Map<string, FileHistory>,
  use: Map<string, number>,
  current: string,
  budget: number,
): void {
  let chars = historyChars(histories);
  if (chars <= budget) return;
  const stampOf = (path: string) =>
    path === current ? Number.POSITIVE_INFINITY : (use.get(path) ?? 0);
  const byUse = [...histories].sort(([a], [b]) => stampOf(a) - stampOf(b));
  for (const [path, { undo, redo }] of byUse) {
    const kept = path === current ? 1 : 0;
    while (chars > budget && undo.length > kept) chars -= undo.shift()?.length ?? 0;
    while (chars > budget && redo.length > 0) chars -= redo.shift()?.length ?? 0;
    if (path !== current && undo.length + redo.length === 0) {
      histories.delete(path);
      use.delete(path);
    }
    if (chars <= budget) return;
  }
}

function charsOf(stack: readonly string[]): number {
  return stack.reduce((chars, text) => chars + text.length, 0);
}
