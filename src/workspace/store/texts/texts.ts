/**
 * What the files say to everybody in the IDE, and how an editor changes it.
 *
 * A text that an editor hands over is the store's from then on: it is shown at once, and `saving.ts` brings
 * it to the disk. Where somebody else has written the file meanwhile, both versions are kept in a conflict.
 */
import { currentProject, fileExists, fileText, mainName } from "../project/project.ts";
import { backUpInHistory } from "../records/local-history.ts";
import { getState } from "../state.ts";
import { conflictOf, noteConflict, noteEditorText } from "./conflicts.ts";
import { recordEdit } from "./histories.ts";
import { knownText, noteBackup, ownTexts } from "./known-texts.ts";
import { scheduleDocumentChange } from "./language-documents.ts";
import { save, saveSoon } from "./saving.ts";
import { isOthersUnseen, seenTexts } from "./seen-texts.ts";
import { publishTexts } from "./text-changes.ts";
import { noteTyped, unsavedPaths, unsavedText } from "./unsaved-texts.ts";

/**
 * The text that the IDE shows: of a file in conflict the editor's version, else what was typed last.
 * Empty for a file that is missing or cannot be read.
 */
export function getText(path: string): string {
  return conflictOf(path)?.editorText ?? unsavedText(path) ?? fileText(path);
}

/** What `getText` gives is not in the file, and kept by the store alone. */
export function isUnwritten(path: string): boolean {
  return conflictOf(path) !== undefined || unsavedText(path) !== undefined;
}

/** What the IDE shows where a file has something else, or is gone; by path. */
export function unwrittenTexts(): ReadonlyMap<string, string> {
  return new Map(Array.from(unwrittenPaths(), (path) => [path, getText(path)]));
}

/**
 * Where the file's text is shown and edited: of a link, the file that it leads to. What was typed before the link
 * took a file's place stays under its own path until the user has chosen.
 */
export function textPath(path: string): string {
  return isUnwritten(path) ? path : mainName(path);
}

export function unwrittenPaths(): ReadonlySet<string> {
  return new Set([...getState().externalConflicts.keys(), ...unsavedPaths()]);
}

/**
 * Takes the whole text of an editor, whose user goes on meanwhile. `isOngoing`: he has neither paused nor
 * begun a line since the editor's last text, and one undo takes back both. `seen` tells from which text he has typed
 * on.
 */
export function typeText(path: string, text: string, isOngoing = false, seen = seenTexts()): void {
  if (takeText(path, text, isOngoing, seen)) saveSoon(path, text);
}

/**
 * The same, but the file has the text afterwards. False when it was not written: the store keeps the text
 * even so, and `getText` gives it.
 */
export async function setContent(path: string, text: string): Promise<boolean> {
  if (!takeText(path, text)) return false;
  await save(path);
  return !isUnwritten(path);
}

/** Shows another text and saves it, without making it an undo step. In a conflict it is the editor's version. */
export async function showText(path: string, text: string): Promise<void> {
  if (conflictOf(path)) {
    noteEditorText(path, text);
    return;
  }
  noteTyped(path, text);
  publishTexts();
  scheduleDocumentChange(path, text);
  await save(path);
}

/**
 * Puts all that the user has written into the local history, also what is in no file: the system may end
 * a page that nobody sees, and the next one could not tell what somebody else has replaced.
 */
export function backUpTexts(): void {
  const { workspaceName } = getState();
  const texts = new Map(ownTexts());
  for (const path of unwrittenPaths()) texts.set(path, getText(path));
  for (const [path, text] of texts) {
    backUpInHistory(workspaceName, path, text, knownText(path)?.origin ?? null);
    noteBackup(path, text);
  }
}

/** False when there is nothing that the disk could be given. */
function takeText(path: string, text: string, isOngoing = false, seen = seenTexts()): boolean {
  if (currentProject() === null) return false;
  if (conflictOf(path)) {
    const shown = getText(path);
    if (shown !== text) recordEdit(path, shown, text, isOngoing);
    noteEditorText(path, text);
    return false;
  }
  if (!fileExists(path)) {
    noteConflict(path, text);
    return false;
  }
  const before = getText(path);
  if (before === text) return true;
  if (isOthersUnseen(path, seen)) {
    noteConflict(path, text);
    return false;
  }
  recordEdit(path, before, text, isOngoing);
  noteTyped(path, text);
  publishTexts();
  scheduleDocumentChange(path, text);
  return true;
}
