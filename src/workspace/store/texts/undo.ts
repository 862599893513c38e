/** Steps back and forward in one file's texts. They are shown at once, and settle once they are saved. */
import { bringsHugeLine } from "../../model/large-file.ts";
import type { FileHistory } from "../../model/undo-coalescing.ts";
import { fileExists } from "../project/project.ts";
import { getState } from "../state.ts";
import { conflictOf } from "./conflicts.ts";
import { handOverEdits } from "./editor-flushers.ts";
import { endEditGroup, historyOfFile, remember } from "./histories.ts";
import { readTexts } from "./project-texts.ts";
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
export async function undoChanges(
  changes: readonly { path: string; after: string }[],
): Promise<void> {
  const texts = await readTexts(changes.map(({ path }) => path));
  const now = new Map(texts.map(({ path, content }) => [path, content]));
  const unchanged = changes.filter(({ path, after }) => now.get(path) === after);
  await Promise.all(unchanged.map(({ path }) => undoContent(path)));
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
