/**
 * Files that somebody else changed under the editor: both versions are kept until the user chooses, also over the
 * end of the page (`operations/kept-texts.ts`).
 */
import { keysWithout, type PathTest } from "../path-memory.ts";
import { reasonNotText } from "../project/openable.ts";
import { fileExists, fileText } from "../project/project.ts";
import { type ExternalConflict, getState, publish, type WorkspaceState } from "../state.ts";
import { scheduleDocumentChange } from "./language-documents.ts";
import { noteFailure, noteSuccess } from "./save-status.ts";
import { publishTexts } from "./text-changes.ts";
import { dropUnsavedText } from "./unsaved-texts.ts";

type Conflicts = WorkspaceState["externalConflicts"];
type DiskVersion = Omit<ExternalConflict, "editorText">;

export const DELETED: DiskVersion = { diskText: null, isDeleted: true };

/** What the user is just deleting himself. */
let isLeaving: PathTest = () => false;

/** Nobody is asked whether the files that go may go. */
export async function whileDeleting(isGone: PathTest, work: Promise<unknown>): Promise<void> {
  isLeaving = isGone;
  try {
    await work;
    isLeaving = () => false;
  } catch (error) {
    isLeaving = () => false;
    // Some of a folder's files may be gone even so.
    for (const path of getState().externalConflicts.keys()) noteDiskVersion(path);
    throw error;
  }
}

export function isDeletedByUser(path: string): boolean {
  return isLeaving(path) && !fileExists(path);
}

export function conflictOf(path: string): ExternalConflict | undefined {
  return getState().externalConflicts.get(path);
}

export function noteConflict(path: string, editorText: string, disk = diskVersion(path)): void {
  dropUnsavedText(path);
  replace(path, { ...disk, editorText }, { save: noteFailure(path, messageOf(path, disk)) });
}

/** The editor went on typing. */
export function noteEditorText(path: string, editorText: string): void {
  const conflict = conflictOf(path);
  if (conflict && conflict.editorText !== editorText) replace(path, { ...conflict, editorText });
}

/** The file may have changed on disk once more, and even have the user's version now. */
export function noteDiskVersion(path: string): void {
  const conflict = conflictOf(path);
  if (!conflict) return;
  const disk = diskVersion(path);
  if (disk.diskText === conflict.editorText) {
    publish({ externalConflicts: conflictsWithout(path), save: noteSuccess(path) });
    return;
  }
  if (conflict.diskText === disk.diskText && conflict.isDeleted === disk.isDeleted) return;
  publish({
    externalConflicts: conflictsWith(path, { ...disk, editorText: conflict.editorText }),
    save: noteFailure(path, messageOf(path, disk)),
  });
}

export function conflictsWithout(path: string): Conflicts {
  return keysWithout(getState().externalConflicts, (other) => other === path);
}

function conflictsWith(path: string, conflict: ExternalConflict): Conflicts {
  return new Map(getState().externalConflicts).set(path, conflict);
}

/** As the disk was seen last. */
function diskVersion(path: string): DiskVersion {
  if (!fileExists(path)) return DELETED;
  return { diskText: reasonNotText(path) === null ? fileText(path) : null };
}

function messageOf(path: string, { isDeleted }: DiskVersion): string {
  return isDeleted
    ? `Konflik: ${path} dihapus di disk (terminal?) sejak terakhir dibuka. Tulisan Anda masih ada di editor.`
    : `Konflik: ${path} berubah di disk (terminal?) sejak terakhir dibuka. Perubahan editor tidak ditimpa ke disk.`;
}

function replace(
  path: string,
  conflict: ExternalConflict,
  fields: Partial<WorkspaceState> = {},
): void {
  publishTexts({ ...fields, externalConflicts: conflictsWith(path, conflict) });
  scheduleDocumentChange(path, conflict.editorText);
}
