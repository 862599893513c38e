/** Steps back and forward in one file's texts. They are shown at once, and settle once they are saved. */
import { isChanged } from "../../../platform/device-error.ts";
import { formatCount } from "../../../platform/numbers.ts";
import { bringsTooLongLine } from "../../model/large-file.ts";
import type { FileHistory } from "../../model/undo-coalescing.ts";
import { currentProject, fileExists } from "../project/project.ts";
import { getState, type OperationResult, refuse } from "../state.ts";
import { type KeptChange, type TextChange, takeBack } from "./batches.ts";
import { conflictOf } from "./conflicts.ts";
import { handOverEdits } from "./editor-flushers.ts";
import { endEditGroup, historyOfFile, remember } from "./histories.ts";
import { editsSaved } from "./saving.ts";
import { failureMessage } from "./sending.ts";
import { publishHistoryAvailability } from "./text-changes.ts";
import { getText, showText } from "./texts.ts";

/** More files than these are only counted in a message. */
const MAX_NAMES = 3;

/** Of the active file unless told otherwise. */
export function undoContent(path: string | null = getState().activePath): Promise<void> {
  return step(path, "undo", "redo");
}

export function redoContent(path: string | null = getState().activePath): Promise<void> {
  return step(path, "redo", "undo");
}

/** Takes back a change of many files, in those that still have their text from then, and tells of the others. */
export async function undoChanges(changes: readonly TextChange[]): Promise<OperationResult> {
  await editsSaved({ endsWord: true });
  const project = currentProject();
  if (project === null) return refuse("Workspace belum siap.");
  const kept = await takeBack(project, changes);
  const keptPaths = new Set(kept.map(({ path }) => path));
  for (const { path, before, after } of changes) {
    if (keptPaths.has(path)) continue;
    const { undo } = historyOfFile(path);
    if (undo.at(-1) === before) undo.pop();
    remember(path, "redo", after);
    endEditGroup(path);
  }
  publishHistoryAvailability();
  return kept.length === 0 ? { ok: true } : refuse(reasonsOf(kept));
}

function reasonsOf(kept: readonly KeptChange[]): string {
  const changed = kept.filter(({ error }) => isChanged(error)).map(({ path }) => path);
  const refused = kept.find(({ error }) => !isChanged(error));
  const names =
    changed.length > MAX_NAMES ? `${formatCount(changed.length)} berkas` : changed.join(", ");
  return [
    changed.length > 0 && `${names} tidak diurungkan, karena sudah berubah.`,
    refused && failureMessage(refused.path, refused.error),
  ]
    .filter(Boolean)
    .join(" ");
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
  const isNoStep = (text: string) => text === shown || bringsTooLongLine(shown, text);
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
