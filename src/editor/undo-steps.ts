/** Undo and redo, with a word on what has changed: a field whose text is replaced says nothing of it by itself. */
import { announce } from "../platform/announcer.ts";
import { diffRange } from "../workspace/model/changed-range.ts";
import { getState, getText, handOverEdits, redoContent, undoContent } from "../workspace/store.ts";
import type { HistoryStep } from "./surface/field-keys.ts";

const STEPS = {
  undo: { take: undoContent, done: "Diurungkan", none: "Tidak ada lagi yang dapat diurungkan." },
  redo: { take: redoContent, done: "Diulangi", none: "Tidak ada lagi yang dapat diulangi." },
};
/** Of the changed line. */
const MAX_SAID_CHARS = 200;

/** Of the active file unless told otherwise. */
export function stepThroughEdits(step: HistoryStep, path = getState().activePath): void {
  if (path === null) return;
  const { take, done, none } = STEPS[step];
  handOverEdits({ endsWord: true });
  const before = getText(path);
  void take(path);
  // The text is shown at once, and saved later.
  const after = getText(path);
  announce(after === before ? none : `${done}. ${changedLine(before, after)}`);
}

function changedLine(before: string, after: string): string {
  const { a } = diffRange(before, after);
  const start = after.lastIndexOf("\n", a - 1) + 1;
  const end = after.indexOf("\n", a);
  const line = after.slice(start, end < 0 ? undefined : end).trim();
  let number = 1;
  for (let i = after.indexOf("\n"); i >= 0 && i < start; i = after.indexOf("\n", i + 1)) number++;
  return `Baris ${number}: ${line.slice(0, MAX_SAID_CHARS) || "kosong"}`;
}
