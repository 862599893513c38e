/** Steps back and forward in one file's texts. They are shown at once, and settle once they are saved. */
import { bringsHugeLine } from "../../model/large-file.ts";
import type { FileHistory } from "../../model/undo-coalescing.ts";
import { currentProject, fileExists } from "../project/project.ts";
import { getState } from "../state.ts";
import { type TextChange, takeBack } from "./batches.ts";
import { conflictOf } from "./conflicts.ts";
import { handOverEdits } from "./editor-flushers.ts";
import { endEditGroup, historyOfFile, remember } from "./histories.ts";
import { editsSaved } from "./saving.ts";
import { publishHistoryAvailability } from "./text-changes.ts";
import { getText, showText } from "./texts.ts";

/** Of the active file unless told otherwise. */
export function undoContent(path: string | null = getState().activePath): Promise<void> {
  return step(path, "undo", "redo");
}

export function redoContent(path: string | null = getState().activePath): Promise<void> {
  return step(path, "redo", "undo");
}

/** Takes back a change of many files, in those that still have their text from then. */
export async function undoChanges(changes: readonly TextChange[]): Promise<void> {
  await editsSaved({ endsWord: true });
  const project = currentProject();
  if (project === null) return;
  const kept = new Set(await takeBack(project, changes));
  for (const change of changes) {
    if (kept.has(change)) continue;
    const { path, before, after } = change;
    const { undo } = historyOfFile(path);
    if (undo.at(-1) === before) undo.pop();
    remember(path, "redo", after);
    endEditGroup(path);
  }
  publishHistoryAvailability();
}

async function step(
  path: string | null,
  from: keyof FileHistory,
  to: keyof FileHistory,
): Promise<void> {
  handOverEdits({ endsWord: true });
  if (path === null || !(fileExists(path) || conflictOf(path))) return;
  const shown = getText(path);
  const stack = historyOfFile(path)[from];
  // Others have written such lines, which the editor would never show again.
  const isNoStep = (text: string) => text === shown || bringsHugeLine(shown, text);
  let target = stack.pop();
  while (target !== undefined && isNoStep(target)) target = stack.pop();
  if (target === undefined) {
    publishHistoryAvailability();
    return;
  }
  remember(path, to, shown);
  endEditGroup(path);
  await showText(path, target);
}
