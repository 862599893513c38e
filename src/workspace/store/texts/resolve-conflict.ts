/** The user's choice between his own version of a file and the one that somebody else has written. */
import { rescan } from "../project/disk-refresh.ts";
import { currentProject, fileExists, fileText } from "../project/project.ts";
import { closeStaleTabs } from "../project/tabs.ts";
import { snapshotHistory } from "../records/local-history.ts";
import { scheduleDocumentChange } from "../services/language-documents.ts";
import { getState, type OperationResult } from "../state.ts";
import { conflictOf, conflictsWithout } from "./conflicts.ts";
import { recordStep } from "./histories.ts";
import { noteText } from "./known-texts.ts";
import { DISK_SCAN, failureOf, noteSuccess } from "./save-status.ts";
import { flushPendingEditorEdits, writeText } from "./saving.ts";
import { publishHistoryAvailability, publishTexts } from "./text-changes.ts";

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

function keepConflict(subject: string, otherwise: string): OperationResult {
  return { ok: false, message: `${failureOf(subject) ?? otherwise} Konflik dipertahankan.` };
}
