/** The user's choice between his own version of a file and the one that somebody else has written. */

import { whileOthersAreFaster } from "../../../platform/device-error.ts";
import { absPath, currentProject, fileExists, fileText } from "../project/project.ts";
import { snapshotHistory } from "../records/local-history.ts";
import { saidWhileSlow } from "../slow-work.ts";
import { getState, type OperationResult, publish, refuse } from "../state.ts";
import { conflictOf, conflictsWithout } from "../texts/conflicts.ts";
import { refreshFromDisk } from "../texts/disk-refresh.ts";
import { handOverEdits } from "../texts/editor-flushers.ts";
import { putStepBefore } from "../texts/histories.ts";
import { forgetOrigin, noteText } from "../texts/known-texts.ts";
import { scheduleDocumentChange } from "../texts/language-documents.ts";
import { DISK_SCAN, failureOf, noteFailure, noteSuccess } from "../texts/save-status.ts";
import { whileNothingIsSaved } from "../texts/saving.ts";
import { noteOthersText } from "../texts/seen-texts.ts";
import { failureMessage, sendText } from "../texts/sending.ts";
import { closeStaleTabs } from "../texts/tabs.ts";
import { publishHistoryAvailability, publishTexts } from "../texts/text-changes.ts";
import { getText, setContent, typeText } from "../texts/texts.ts";
import { createFile, freeCopyPath } from "./file-operations.ts";

/** One undo brings back the version that was not chosen. */
export function resolveExternalConflict(
  path: string,
  choice: "disk" | "editor",
): Promise<OperationResult> {
  return saidWhileSlow(
    `Memeriksa ${path}`,
    whileNothingIsSaved(() => resolve(path, choice)),
  );
}

async function resolve(path: string, choice: "disk" | "editor"): Promise<OperationResult> {
  const project = currentProject();
  if (!conflictOf(path) || project === null) return refuse("Tidak ada konflik untuk berkas ini.");
  // The file may have changed again since the conflict was found.
  await refreshFromDisk();
  if (!conflictOf(path)) return { ok: true };
  if (failureOf(DISK_SCAN) !== null) return keepConflict(DISK_SCAN, "Gagal membaca versi disk.");
  // The page may end at any moment: the user's version is kept for as long as its conflict stands.
  let discarded: string | null = null;
  if (choice === "disk") await snapshotHistory(getState().workspaceName, path, getText(path), true);
  else {
    try {
      await whileOthersAreFaster(() => {
        discarded = conflictOf(path)?.diskText ?? null;
        return sendText(project, path, getText(path));
      });
    } catch (error) {
      publish({ save: noteFailure(path, failureMessage(path, error)) });
      return keepConflict(path, "Gagal menulis pilihan editor ke disk.");
    }
  }
  // What an editor still holds belongs to its version, and is with the store from here on.
  handOverEdits({ endsWord: true });
  const typed = getText(path);
  if (choice === "disk") {
    discarded = typed;
    noteText(path, fileText(path));
    noteOthersText(path);
    forgetOrigin(path);
  }
  scheduleDocumentChange(path, fileText(path));
  publishTexts({ externalConflicts: conflictsWithout(path), save: noteSuccess(path) });
  closeStaleTabs(new Set([path]));
  if (discarded !== null) {
    snapshotHistory(getState().workspaceName, path, discarded, true);
    if (fileExists(path)) putStepBefore(path, discarded);
  }
  if (choice === "editor") typeText(path, typed);
  publishHistoryAvailability();
  return { ok: true };
}

/**
 * Where the editor's version can go when the file's place is taken: by a folder, or by a file whose name differs in
 * capital letters only, as git may have renamed it. Null when it is free.
 */
export async function otherPlaceFor(path: string): Promise<string | null> {
  await refreshFromDisk();
  const twin = currentProject()?.memory.twinOf(absPath(path)) ?? null;
  if (twin === null && !getState().dirs.includes(path)) return null;
  const copy = freeCopyPath(path);
  return "path" in copy ? copy.path : null;
}

/** Ends the conflict with the editor's version in a file of its own. */
export async function saveEditorVersionAs(path: string, place: string): Promise<OperationResult> {
  const made = await createFile(place);
  if (!made.ok) return made;
  handOverEdits();
  if (!(await setContent(place, getText(path))))
    return keepConflict(place, "Gagal menulis versi editor ke disk.");
  return resolveExternalConflict(path, "disk");
}

function keepConflict(subject: string, otherwise: string): OperationResult {
  return { ok: false, message: `${failureOf(subject) ?? otherwise} Konflik dipertahankan.` };
}
