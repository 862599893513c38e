/** Files that somebody else changed under the editor: both versions are kept until the user chooses. */
import { keysWithout } from "../path-memory.ts";
import { keepVersion } from "../records/conflict-versions.ts";
import { snapshotHistory } from "../records/local-history.ts";
import { type ExternalConflict, getState, publish, type WorkspaceState } from "../state.ts";
import { scheduleDocumentChange } from "./language-documents.ts";
import { noteFailure } from "./save-status.ts";
import { publishTexts } from "./text-changes.ts";
import { dropUnsavedText } from "./unsaved-texts.ts";

type Conflicts = WorkspaceState["externalConflicts"];

export function conflictOf(path: string): ExternalConflict | undefined {
  return getState().externalConflicts.get(path);
}

export function noteConflict(path: string, conflict: ExternalConflict): void {
  const message = `Konflik: ${path} berubah di disk (terminal?) sejak terakhir dibuka. Perubahan editor tidak ditimpa ke disk.`;
  dropUnsavedText(path);
  // The page may end before the user has chosen.
  snapshotHistory(getState().workspaceName, path, conflict.editorText, true);
  replace(path, conflict, { save: noteFailure(path, message) });
}

/** The editor went on typing. */
export function noteEditorText(path: string, editorText: string): void {
  const conflict = conflictOf(path);
  if (conflict && conflict.editorText !== editorText) replace(path, { ...conflict, editorText });
}

/** The file changed on disk once more. */
export function noteDiskText(path: string, diskText: string | null): void {
  const conflict = conflictOf(path);
  if (!conflict || conflict.diskText === diskText) return;
  const { externalConflicts } = getState();
  publish({ externalConflicts: new Map(externalConflicts).set(path, { ...conflict, diskText }) });
}

export function conflictsWithout(path: string): Conflicts {
  return keysWithout(getState().externalConflicts, (other) => other === path);
}

function replace(
  path: string,
  conflict: ExternalConflict,
  fields: Partial<WorkspaceState> = {},
): void {
  const externalConflicts = new Map(getState().externalConflicts).set(path, conflict);
  keepVersion(path, conflict.editorText);
  publishTexts({ ...fields, externalConflicts });
  scheduleDocumentChange(path, conflict.editorText);
}
