/** The undo and redo steps of all files. */
import {
  type EditGroup,
  editShape,
  enforceHistoryBudget,
  type FileHistory,
  nextEditGroup,
  pushHistoryEntry,
  shouldCoalesce,
} from "../../model/undo-coalescing.ts";
import { pathTable } from "../path-memory.ts";

/** Of one stack. */
const MAX_ENTRIES = 100;
/** UTF-16 units, of one stack … */
const MAX_CHARS = 2 * 1024 * 1024;
/** … and of all stacks together. */
const BUDGET = 8 * 1024 * 1024;

const histories = pathTable<FileHistory>();
/** The typing group that the last edit of a file belongs to. */
const groups = pathTable<EditGroup>();
/** A larger stamp means a later use. */
const use = pathTable<number>();
let lastStamp = 0;

export function historyOfFile(path: string): FileHistory {
  const known = histories.get(path);
  if (known) return known;
  const history: FileHistory = { undo: [], redo: [] };
  histories.set(path, history);
  return history;
}

/**
 * Whether an edit becomes a step of its own depends on the ones before. One that goes on without a pause
 * never does.
 */
export function recordEdit(path: string, before: string, after: string, isOngoing: boolean): void {
  const { undo, redo } = historyOfFile(path);
  // Not the time of day: a clock that is set back would make one step of all that comes.
  const now = performance.now();
  const shape = editShape(before, after);
  const group = groups.get(path);
  const isCoalesced =
    (isOngoing && group !== undefined) || shouldCoalesce(group, shape, now, undo.length);
  if (!isCoalesced) remember(path, "undo", before);
  use.set(path, ++lastStamp);
  groups.set(path, nextEditGroup(group, shape, now, isCoalesced));
  redo.length = 0;
}

/** A change that is always one step, whatever was typed before or comes next. */
export function recordStep(path: string, before: string): void {
  recordSteps([{ path, before }]);
}

/** The same for many files: to look for what has to go takes as long for one as for all. */
export function recordSteps(steps: readonly { path: string; before: string }[]): void {
  for (const { path, before } of steps) {
    push(path, "undo", before);
    historyOfFile(path).redo.length = 0;
    groups.delete(path);
  }
  const last = steps.at(-1);
  if (last) enforceHistoryBudget(histories, use, last.path, BUDGET);
}

/**
 * One undo leads to the text, while the user may have gone back himself: what he can do again stays. The next edit
 * starts a new step.
 */
export function putStepBefore(path: string, text: string): void {
  remember(path, "undo", text);
  endEditGroup(path);
}

export function remember(path: string, stack: keyof FileHistory, text: string): void {
  push(path, stack, text);
  enforceHistoryBudget(histories, use, path, BUDGET);
}

function push(path: string, stack: keyof FileHistory, text: string): void {
  pushHistoryEntry(historyOfFile(path)[stack], text, MAX_ENTRIES, MAX_CHARS);
  use.set(path, ++lastStamp);
}

/** The next edit starts a new step. */
export function endEditGroup(path: string): void {
  groups.delete(path);
}

export function hasSteps(path: string, stack: keyof FileHistory): boolean {
  return (histories.get(path)?.[stack].length ?? 0) > 0;
}

/** Of files that were used after the stamp. The file that was used last comes first. */
export function filesWithSteps(stamp = 0): [string, FileHistory][] {
  return [...histories]
    .filter(([path, { undo, redo }]) => lastUse(path) > stamp && undo.length + redo.length > 0)
    .sort(([a], [b]) => lastUse(b) - lastUse(a));
}

function lastUse(path: string): number {
  return use.get(path) ?? 0;
}

export function latestUse(): number {
  return lastStamp;
}

/** Steps of an earlier load of the page. */
export function restoreHistory(path: string, history: FileHistory): void {
  histories.set(path, history);
  use.set(path, ++lastStamp);
}

/** A new file begins without the steps of one that had its name. */
export function forgetHistory(path: string): void {
  for (const table of [histories, groups, use]) table.delete(path);
}
