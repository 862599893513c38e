/** The user's choice between his own version of a file and the one that somebody else has written. */
import { rescan } from "./disk-refresh.ts";
import { flushPendingEditorEdits } from "./editor-flushers.ts";
import { recordStep } from "./histories.ts";
import { noteText } from "./known-texts.ts";
import { currentProject, fileExists, fileText } from "./project.ts";
import { DISK_SCAN, failureOf, noteSuccess } from "./save-status.ts";
import { getState, type OperationResult } from "./state.ts";
import { closeTabs } from "./tabs.ts";
import { conflictsWithout, publishTexts, writeText } from "./texts.ts";

/** One undo brings back the version that was not chosen. */
export function resolveExternalConflict(path: string, choice: "disk" | "editor"): OperationResult {
  // What an editor still holds belongs to its version; it then has nothing left to write.
  flushPendingEditorEdits();
  const project = currentProject();
  const conflict = getState().externalConflicts.get(path);
  if (!conflict || project === null) {
    return { ok: false, message: "Tidak ada konflik untuk berkas ini." };
  }
  if (choice === "editor") {
    if (!writeText(path, conflict.editorText, { force: true })) return keep(path);
    if (conflict.diskText !== null) recordStep(path, conflict.diskText);
    publishTexts();
    return { ok: true };
  }
  if (!rescan()) return keep(DISK_SCAN);
  noteText(path, fileText(path));
  publishTexts({ externalConflicts: conflictsWithout(path), save: noteSuccess(path) });
  if (fileExists(path)) recordStep(path, conflict.editorText);
  else closeTabs((other) => other === path);
  publishTexts();
  return { ok: true };
}

function keep(subject: string): OperationResult {
  const message = failureOf(subject) ?? "Gagal menulis pilihan editor ke disk.";
  return { ok: false, message: `${message} Konflik dipertahankan.` };
}
