/**
 * Undo steps in the form in which they outlive the page. A step is a whole text, but steps differ by
 * little: the record holds each file's text once, and from there what every step changed. What happens to
 * a file later is told by what it adds to these steps and takes away.
 */
import { parseObject } from "../../platform/json.ts";
import { applyStoredChange, changeBetween, type StoredChange } from "./stored-change.ts";
import type { FileHistory } from "./undo-coalescing.ts";

export interface FileSteps extends FileHistory {
  readonly path: string;
  /** The file's text when the steps were kept. */
  readonly text: string;
}

export interface StepRecord {
  readonly workspaceName: string;
  /** By path; the file that was used last stands last. */
  readonly files: Map<string, FileSteps>;
}

interface StoredFile {
  path: string;
  text: string;
  /** The newest step first, each on top of the one before. */
  undo: StoredChange[];
  redo: StoredChange[];
}

/** Stacks that are as before are left out. */
interface ChangedFile {
  path: string;
  change: StoredChange;
  undo?: ChangedStack;
  redo?: ChangedStack;
}

interface ChangedStack {
  /** So many of the oldest steps are gone … */
  gone: number;
  /** … and so many of the next are still there. */
  kept: number;
  /** As in a stored file. */
  added: StoredChange[];
}

interface ForgottenFile {
  path: string;
  isForgotten: true;
}

export type StepChange = StoredFile | ChangedFile | ForgottenFile;

/** UTF-16 units of all texts in a record that is written anew. */
export const MAX_RECORD_CHARS = 900_000;
/** What a change costs beside its text. */
const CHANGE_OVERHEAD = 16;

/**
 * The files come in the order in which they matter. A file whose text no longer fits is left out, and so are
 * the oldest steps of one that does. `told` is what the record tells, in the same order.
 */
export function serializeSteps(
  workspaceName: string,
  files: Iterable<FileSteps>,
): { whole: string; told: FileSteps[] } {
  const stored: StoredFile[] = [];
  const told: FileSteps[] = [];
  let room = MAX_RECORD_CHARS;
  for (const file of files) {
    const fitting = storeFile(file, room);
    if (fitting === null) continue;
    room = fitting.room;
    stored.push(fitting.file);
    told.push(fitting.told);
  }
  return { whole: JSON.stringify({ workspaceName, files: stored }), told };
}

/**
 * What has happened to a file's steps since the record told `before`, or all of them, and what it tells with
 * that. Null for a file that is too long.
 */
export function changeOfSteps(
  before: FileSteps | undefined,
  steps: FileSteps,
): { change: StepChange; told: FileSteps } | null {
  if (before === undefined) {
    const stored = storeFile(steps, MAX_RECORD_CHARS);
    return stored && { change: stored.file, told: stored.told };
  }
  const { path, text, undo, redo } = steps;
  if (text.length > MAX_RECORD_CHARS) return null;
  const change = {
    path,
    change: changeBetween(before.text, text),
    undo: changeOfStack(before.undo, undo, text),
    redo: changeOfStack(before.redo, redo, text),
  };
  return { change, told: { path, text, undo: [...undo], redo: [...redo] } };
}

/** Null for a damaged record; a file whose steps make no sense is left out. */
export function parseSteps(whole: string): StepRecord | null {
  const stored = parseObject(whole);
  if (typeof stored?.workspaceName !== "string" || !Array.isArray(stored.files)) return null;
  const files = stored.files.flatMap((file) => readFile(file) ?? []).reverse();
  return {
    workspaceName: stored.workspaceName,
    files: new Map(files.map((file) => [file.path, file])),
  };
}

/** False when the change makes no sense. */
export function applyStepChange({ files }: StepRecord, change: unknown): boolean {
  if (!isRecord(change) || typeof change.path !== "string") return false;
  const { path } = change;
  const file = readFile(change) ?? changeFile(files.get(path), change);
  if (file === null && change.isForgotten !== true) return false;
  files.delete(path);
  if (file) files.set(path, file);
  return true;
}

export function sameSteps(one: FileSteps, other: FileSteps): boolean {
  return (
    one.text === other.text &&
    isSameStack(one.undo, other.undo) &&
    isSameStack(one.redo, other.redo)
  );
}

function storeFile(
  { path, text, undo, redo }: FileSteps,
  space: number,
): { file: StoredFile; told: FileSteps; room: number } | null {
  let room = space - text.length - path.length;
  if (room < 0) return null;
  const fitting = (steps: readonly string[]) => {
    const changes: StoredChange[] = [];
    for (const change of changesFrom(text, steps)) {
      room -= change[2].length + CHANGE_OVERHEAD;
      if (room < 0) break;
      changes.push(change);
    }
    return changes;
  };
  const file = { path, text, undo: fitting(undo), redo: fitting(redo) };
  const newest = (steps: readonly string[], count: number) => steps.slice(steps.length - count);
  const told = {
    path,
    text,
    undo: newest(undo, file.undo.length),
    redo: newest(redo, file.redo.length),
  };
  return { file, told, room };
}

function* changesFrom(text: string, steps: readonly string[]): Generator<StoredChange> {
  let before = text;
  for (const step of [...steps].reverse()) {
    yield changeBetween(before, step);
    before = step;
  }
}

function isSameStack(one: readonly string[], other: readonly string[]): boolean {
  return one.length === other.length && one.every((step, i) => step === other[i]);
}

/** Steps go at the old end when there are too many, and at the new one when they are taken back. */
function changeOfStack(
  before: readonly string[],
  after: readonly string[],
  text: string,
): ChangedStack | undefined {
  if (isSameStack(before, after)) return undefined;
  const [oldest] = after;
  const gone = oldest === undefined ? -1 : before.indexOf(oldest);
  if (gone === -1) return { gone: 0, kept: 0, added: [...changesFrom(text, after)] };
  let kept = 1;
  while (kept < after.length && before[gone + kept] === after[kept]) kept++;
  return { gone, kept, added: [...changesFrom(text, after.slice(kept))] };
}

function readFile(value: unknown): FileSteps | null {
  if (!isRecord(value)) return null;
  const { path, text } = value;
  if (typeof path !== "string" || typeof text !== "string") return null;
  const undo = readSteps(text, value.undo);
  const redo = readSteps(text, value.redo);
  return undo && redo && { path, text, undo, redo };
}

function changeFile(
  before: FileSteps | undefined,
  value: Record<string, unknown>,
): FileSteps | null {
  const text = before ? applyStoredChange(before.text, value.change) : null;
  if (!before || text === null) return null;
  const undo = changeStack(before.undo, value.undo, text);
  const redo = changeStack(before.redo, value.redo, text);
  return undo && redo && { path: before.path, text, undo, redo };
}

function changeStack(before: string[], value: unknown, text: string): string[] | null {
  if (value === undefined) return before;
  if (!isRecord(value)) return null;
  const { gone, kept } = value;
  const added = readSteps(text, value.added);
  if (typeof gone !== "number" || typeof kept !== "number" || added === null) return null;
  return [...before.slice(gone, gone + kept), ...added];
}

function readSteps(text: string, changes: unknown): string[] | null {
  if (!Array.isArray(changes)) return null;
  const steps: string[] = [];
  let before = text;
  for (const change of changes) {
    const step = applyStoredChange(before, change);
    if (step === null) return null;
    steps.push(step);
    before = step;
  }
  return steps.reverse();
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null;
}
