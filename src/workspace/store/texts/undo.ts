/** Steps back and forward in one file's texts. */
import type { FileHistory } from "../../model/undo-coalescing.ts";
import { fileExists, fileText } from "../project/project.ts";
import { getState } from "../state.ts";
import { flushPendingEditorEdits } from "./editor-flushers.ts";
import { endEditGroup, historyOfFile, remember } from "./histories.ts";
import { publishHistoryAvailability } from "./text-changes.ts";
import { getText, writeText } from "./texts.ts";

/** Of the active file unless told otherwise. */
export function undoContent(path: string | null = getState().activePath): void {
  step(path, "undo", "redo");
}

export function redoContent(path: string | null = getState().activePath): void {
  step(path, "redo", "undo");
}

function step(path: string | null, from: keyof FileHistory, to: keyof FileHistory): void {
  flushPendingEditorEdits({ endsWord: true });
  if (path === null || !fileExists(path) || getState().externalConflicts.has(path)) return;
  const shown = getText(path);
  const saved = fileText(path);
  const stack = historyOfFile(path)[from];
  // A text that could not be saved is one step ahead of the file.
  const isUnsaved = shown !== saved && from === "undo";
  while (!isUnsaved && stack.at(-1) === shown) stack.pop();
  const target = isUnsaved ? saved : stack.at(-1);
  // The step leaves its stack only when its text is in the file.
  if (target !== undefined && writeText(path, target)) {
    if (!isUnsaved) stack.pop();
    remember(path, to, shown);
    endEditGroup(path);
  }
  publishHistoryAvailability();
}
