/** The user's choice between his own version of a file and the one that somebody else has written. */
import { refreshFromDisk, rescan } from "../project/disk-refresh.ts";
import { createFile, freeCopyPath } from "../project/file-operations.ts";
import { currentProject, fileExists, fileText } from "../project/project.ts";
import { closeStaleTabs } from "../project/tabs.ts";
import { snapshotHistory } from "../records/local-history.ts";
import { scheduleDocumentChange } from "../services/language-documents.ts";
import { getState, type OperationResult } from "../state.ts";
import { conflictOf, conflictsWithout } from "./conflicts.ts";
import { handOverEdits } from "./editor-flushers.ts";
import { recordStep } from "./histories.ts";
import { noteText } from "./known-texts.ts";
import { DISK_SCAN, failureOf, noteSuccess } from "./save-status.ts";
import { flushPendingEditorEdits, writeText } from "./saving.ts";
import { publishHistoryAvailability, publishTexts } from "./text-changes.ts";
import { getText, setContent } from "./texts.ts";

/** One undo brings back the version that was not chosen. */
export function resolveExternalConflict(path: string, choice: "disk" | "editor"): OperationResult {
  // What an editor still holds belongs to its version, and is with the store from here on.
  flushPendingEditorEdits();
  if (!conflictOf(path) || currentProject() === null) {
    return { ok: false, message: "Tidak ada konflik untuk berkas ini." };
  }
  // The file may have changed again since the conflict was found.
  if (!rescan()) return keepConflict(DISK_SCAN, "Gagal membaca versi disk.");
  const conflict = conflictOf(path);
  if (!conflict) return { ok: true };
  const { diskText, editorText } = conflict;
  if (choice === "disk") {
    noteText(path, fileText(path));
    scheduleDocumentChange(path, fileText(path));
    const externalConflicts = conflictsWithout(path);
    publishTexts({ externalConflicts, save: noteSuccess(path) });
    closeStaleTabs(new Set([path]));
  } else if (!writeText(path, editorText, { force: true })) {
    return keepConflict(path, "Gagal menulis pilihan editor ke disk.");
  }
  const discarded = choice === "disk" ? editorText : diskText;
  if (discarded !== null) {
    snapshotHistory(getState().workspaceName, path, discarded, true);
    if (fileExists(path)) recordStep(path, discarded);
  }
  publishHistoryAvailability();
  return { ok: true };
}

/** Where the editor's version can go when there is a folder in the file's place; null when there is none. */
export function otherPlaceFor(path: string): string | null {
  refreshFromDisk();
  if (!getState().dirs.includes(path)) return null;
  const copy = freeCopyPath(path);
  return "path" in copy ? copy.path : null;
}

/** Ends the conflict with the editor's version in a file of its own. */
export async function saveEditorVersionAs(path: string, place: string): Promise<OperationResult> {
  const made = await createFile(place);
  if (!made.ok) return made;
  handOverEdits();
  if (!setContent(place, getText(path)))
    return keepConflict(place, "Gagal menulis versi editor ke disk.");
  return resolveExternalConflict(path, "disk");
}

function keepConflict(subject: string, otherwise: string): OperationResult {
  return { ok: false, message: `${failureOf(subject) ?? otherwise} Konflik dipertahankan.` };
}
