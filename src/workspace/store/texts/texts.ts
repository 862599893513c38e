/**
 * The one way by which the IDE writes texts. A text goes to the disk first and into memory second, and
 * only where nobody else has written since: otherwise the file is in conflict.
 *
 * Whatever an editor hands over is the store's from then on: on disk, in a conflict, or among the texts
 * that the disk has refused.
 */
import type { DiskStatus } from "../../../host/engine-facade.ts";
import { reasonOf } from "../../../platform/failure.ts";
import { refreshFile } from "../project/file-list.ts";
import { absPath, currentProject, fileExists, fileText, type Project } from "../project/project.ts";
import { snapshotHistory } from "../records/local-history.ts";
import { scheduleDocumentChange } from "../services/language-documents.ts";
import { getState, publish } from "../state.ts";
import { conflictOf, conflictsWithout, noteConflict, noteEditorText } from "./conflicts.ts";
import { recordEdit } from "./histories.ts";
import { knownText, noteText, takeOwnTexts } from "./known-texts.ts";
import { asOwnChange } from "./own-changes.ts";
import { noteFailure, noteSuccess } from "./save-status.ts";
import { publishHistoryAvailability, publishTexts } from "./text-changes.ts";
import { dropUnsavedText, keepUnsavedText, unsavedPaths, unsavedText } from "./unsaved-texts.ts";

/**
 * The text that the IDE shows: of a file in conflict the editor's version, of one that could not be
 * saved the unsaved text. Empty for a file that is missing or cannot be read.
 */
export function getText(path: string): string {
  return conflictOf(path)?.editorText ?? unsavedText(path) ?? fileText(path);
}

/** What `getText` gives is not in the file, and kept by the store alone. */
export function isUnwritten(path: string): boolean {
  return conflictOf(path) !== undefined || unsavedText(path) !== undefined;
}

export function unwrittenPaths(): ReadonlySet<string> {
  return new Set([...getState().externalConflicts.keys(), ...unsavedPaths()]);
}

/** What the file has, as far as the store knows: of files in folded folders memory keeps nothing. */
export function savedText(path: string): string {
  return knownText(path)?.text ?? fileText(path);
}

/**
 * The editor's write of a whole text. False when it was not written: the store keeps it even so, and
 * `getText` gives it, so the editor need not offer it again.
 */
export function setContent(path: string, text: string): boolean {
  if (currentProject() === null) return false;
  if (conflictOf(path)) {
    noteEditorText(path, text);
    return false;
  }
  if (!fileExists(path)) {
    noteConflict(path, { diskText: null, editorText: text });
    return false;
  }
  const before = fileText(path);
  if (!writeText(path, text)) {
    if (!conflictOf(path)) keepUnsaved(path, text);
    return false;
  }
  if (before === text) return true;
  recordEdit(path, before, text);
  publishHistoryAvailability();
  return true;
}

/**
 * True when the disk holds the text afterwards. With `force` also over what others have written, which
 * ends a conflict.
 */
export function writeText(path: string, text: string, { force = false } = {}): boolean {
  const project = currentProject();
  if (project === null || (!force && conflictOf(path))) return false;
  let before = "";
  try {
    if (fileExists(path)) before = project.memory.readText(absPath(path));
    if (!force && before === text) {
      if (!dropUnsavedText(path)) return true;
      scheduleDocumentChange(path, text);
      publishTexts({ save: noteSuccess(path) });
      return true;
    }
    // Of files in folded folders memory keeps nothing, so what the store knew is what counts.
    const baseline = knownText(path)?.text ?? before;
    const diskText = force ? baseline : readDiskText(project, path, before);
    if (diskText !== baseline && diskText !== text) {
      noteConflict(path, { diskText, editorText: text });
      return false;
    }
    asOwnChange(() => project.memory.writeText(absPath(path), text));
  } catch (error) {
    publish({ save: noteFailure(path, `Gagal menyimpan ${path} ke disk: ${reasonOf(error)}`) });
    return false;
  }
  // What somebody else has written is kept in any case, the user's own earlier texts now and then.
  if (before !== "") {
    snapshotHistory(getState().workspaceName, path, before, !knownText(path)?.isOwn);
  }
  noteText(path, text, { isOwn: true });
  dropUnsavedText(path);
  refreshFile(path);
  scheduleDocumentChange(path, text);
  const externalConflicts = conflictsWithout(path);
  publishTexts({ externalConflicts, save: noteSuccess(path) });
  return true;
}

/**
 * Puts all that the user has written into the local history, also what is in no file: the system may end
 * a page that nobody sees, and the next one could not tell what somebody else has replaced.
 */
export function backUpTexts(): void {
  const { workspaceName } = getState();
  const texts = new Map(takeOwnTexts());
  for (const path of unwrittenPaths()) texts.set(path, getText(path));
  for (const [path, text] of texts) snapshotHistory(workspaceName, path, text, true);
}

/**
 * Sends the disk once more what it has not taken: a page that is being left may write only without
 * waiting for the answer. A file that somebody else has changed stays as it is.
 */
export function sendUnsavedTexts(): void {
  const disk = currentProject()?.disk;
  for (const path of unsavedPaths()) {
    disk?.sendText({ path, before: savedText(path), after: getText(path) });
  }
}

function keepUnsaved(path: string, text: string): void {
  if (unsavedText(path) === text) return;
  keepUnsavedText(path, text, setContent);
  publishTexts();
  scheduleDocumentChange(path, text);
}

/** What the file has on disk, or null when it is missing or no text. Throws when nobody can tell. */
function readDiskText({ disk, memory }: Project, path: string, inMemory: string): string | null {
  const status = disk.fingerprint(path);
  if (status === null) return null;
  // Memory keeps each file's size and time of when it took the text in.
  if (isSame(status, memory.status(absPath(path)))) return inMemory;
  const state = disk.readFileState(path);
  return state.kind === "text" ? state.text : null;
}

function isSame(status: DiskStatus, known: { size: number; mtimeMs: number } | null): boolean {
  return known !== null && known.size === status.size && known.mtimeMs === status.mtime;
}
