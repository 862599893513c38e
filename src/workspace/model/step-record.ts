/**
 * Undo steps in the form in which they outlive the page. A step is a whole text, but steps differ by
 * little: the record holds each file's text once, and from there what every step changed.
 */
import { diffRange } from "./changed-range.ts";
import type { FileHistory } from "./undo-coalescing.ts";

export interface FileSteps extends FileHistory {
  readonly path: string;
  /** The file's text when the steps were kept. */
  readonly text: string;
}

/** The units from `a` to `b` of the text before become the third. */
type Change = [a: number, b: number, inserted: string];

interface StoredFile {
  path: string;
  text: string;
  /** The newest step first, each on top of the one before. */
  undo: Change[];
  redo: Change[];
}

/** UTF-16 units of all texts in the record. */
export const MAX_RECORD_CHARS = 1_000_000;
/** What a change costs beside its text. */
const CHANGE_OVERHEAD = 16;

/**
 * The files come in the order in which they matter. A file whose text no longer fits is left out, and so are
 * the oldest steps of one that does.
 */
export function serializeSteps(workspaceName: string, files: Iterable<FileSteps>): string {
  const stored: StoredFile[] = [];
  let room = MAX_RECORD_CHARS;
  const changesOf = (text: string, steps: readonly string[]) => {
    const changes: Change[] = [];
    let before = text;
    for (const step of steps.toReversed()) {
      const { a, b, ins } = diffRange(before, step);
      room -= ins + CHANGE_OVERHEAD;
      if (room < 0) break;
      changes.push([a, b, step.slice(a, a + ins)]);
      before = step;
    }
    return changes;
  };
  for (const { path, text, undo, redo } of files) {
    const size = text.length + path.length;
    if (size > room) continue;
    room -= size;
    stored.push({ path, text, undo: changesOf(text, undo), redo: changesOf(text, redo) });
  }
  return JSON.stringify({ workspaceName, files: stored });
}

/** Empty for another workspace's record; a file whose steps make no sense is left out. */
export function parseSteps(record: string | null, workspaceName: string): FileSteps[] {
  try {
    const stored: unknown = JSON.parse(record ?? "");
    if (!isRecord(stored) || stored.workspaceName !== workspaceName) return [];
    return Array.isArray(stored.files) ? stored.files.flatMap(readFile) : [];
  } catch {
    return [];
  }
}

function readFile(value: unknown): FileSteps[] {
  if (!isRecord(value)) return [];
  const { path, text } = value;
  if (typeof path !== "string" || typeof text !== "string") return [];
  const undo = readSteps(text, value.undo);
  const redo = readSteps(text, value.redo);
  return undo && redo ? [{ path, text, undo, redo }] : [];
}

function readSteps(text: string, changes: unknown): string[] | null {
  if (!Array.isArray(changes)) return null;
  const steps: string[] = [];
  let before = text;
  for (const change of changes) {
    if (!isChange(change, before.length)) return null;
    const [a, b, inserted] = change;
    before = before.slice(0, a) + inserted + before.slice(b);
    steps.push(before);
  }
  return steps.reverse();
}

function isChange(value: unknown, length: number): value is Change {
  if (!Array.isArray(value)) return false;
  const [a, b, inserted] = value;
  const isRange = Number.isInteger(a) && Number.isInteger(b) && 0 <= a && a <= b && b <= length;
  return isRange && typeof inserted === "string";
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null;
}
