/** Steps back and forward in one file's texts. */
import type { FileHistory } from "../../model/undo-coalescing.ts";
import { fileExists } from "../project/project.ts";
import { getState } from "../state.ts";
import { endEditGroup, historyOfFile, remember } from "./histories.ts";
import { flushPendingEditorEdits } from "./saving.ts";
import { publishHistoryAvailability } from "./text-changes.ts";
import { getText, showText } from "./texts.ts";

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
  const stack = historyOfFile(path)[from];
  while (stack.at(-1) === shown) stack.pop();
  const target = stack.pop();
  if (target !== undefined) {
    remember(path, to, shown);
    endEditGroup(path);
    showText(path, target);
  }
  publishHistoryAvailability();
}
