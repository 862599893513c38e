/**
 * The one way by which the IDE writes texts. A text goes to the disk first and into memory second, and
 * only where nobody else has written since: otherwise the file is in conflict, both versions are kept,
 * and the user chooses.
 *
 * Whatever an editor hands over is the store's from then on: on disk, in a conflict, or, when the disk
 * refused it, among the unsaved texts, which are offered to the disk again and again.
 */
import type { StatusDisk } from "../../host/vfs.ts";
import { isKawungPath } from "../model/language-packs.ts";
import { registerEditorFlusher } from "./editor-flushers.ts";
import { refreshFile } from "./file-list.ts";
import { hasSteps, recordEdit } from "./histories.ts";
import { noteText } from "./known-texts.ts";
import { scheduleDocumentChange } from "./language-documents.ts";
import { absPath, currentProject, fileExists, fileText, type Project } from "./project.ts";
import { noteFailure, noteSuccess } from "./save-status.ts";
import { type ExternalConflict, getState, publish, type WorkspaceState } from "./state.ts";

interface UnsavedText {
  readonly text: string;
  /** Ends the offers. */
  readonly leave: () => void;
}

type Conflicts = ReadonlyMap<string, ExternalConflict>;

const unsavedTexts = new Map<string, UnsavedText>();
let ownWrites = 0;

/**
 * The text that the IDE shows: of a file in conflict the editor's version, of one that could not be
 * saved the unsaved text. Empty for a file that is missing or cannot be read.
 */
export function getText(path: string): string {
  return (
    getState().externalConflicts.get(path)?.editorText ??
    unsavedTexts.get(path)?.text ??
    fileText(path)
  );
}

/**
 * The editor's write of a whole text. False when it was not written; the store keeps it even so, and
 * `getText` gives it.
 */
export function setContent(path: string, text: string): boolean {
  if (currentProject() === null) return false;
  const conflict = getState().externalConflicts.get(path);
  if (conflict) {
    if (conflict.editorText !== text) publishConflict(path, { ...conflict, editorText: text });
    return false;
  }
  if (!fileExists(path)) {
    noteConflict(path, { diskText: null, editorText: text });
    return false;
  }
  const before = fileText(path);
  if (!writeText(path, text)) {
    if (!getState().externalConflicts.has(path)) keepUnsavedText(path, text);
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
  if (project === null) return false;
  if (!force && getState().externalConflicts.has(path)) return false;
  try {
    if (!force) {
      const before = project.memory.readText(absPath(path));
      if (before === text) {
        if (dropUnsavedText(path)) publishTexts({ save: noteSuccess(path) });
        return true;
      }
      const diskText = readDiskText(project, path, before);
      if (diskText !== before && diskText !== text) {
        noteConflict(path, { diskText, editorText: text });
        return false;
      }
    }
    writeUnseen(project, path, text);
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    publish({ save: noteFailure(path, `Gagal menyimpan ${path} ke disk: ${reason}`) });
    return false;
  }
  noteText(path, text, { isOwn: true });
  dropUnsavedText(path);
  refreshFile(path);
  if (isKawungPath(path)) scheduleDocumentChange(path, text);
  publishTexts({ externalConflicts: conflictsWithout(path), save: noteSuccess(path) });
  return true;
}

function writeUnseen({ memory }: Project, path: string, text: string): void {
  ownWrites++;
  try {
    memory.writeText(absPath(path), text);
  } finally {
    ownWrites--;
  }
}

/** What the IDE shows of the file is not what the disk has, and kept by the store alone. */
export function holdsText(path: string): boolean {
  return getState().externalConflicts.has(path) || unsavedTexts.has(path);
}

/** For a file in conflict: the other version is what the disk has now. */
export function noteDiskText(path: string, diskText: string | null): void {
  const conflict = getState().externalConflicts.get(path);
  if (!conflict || conflict.diskText === diskText) return;
  publish({
    externalConflicts: new Map(getState().externalConflicts).set(path, { ...conflict, diskText }),
  });
}

/** The store itself writes just now, and accounts for it. */
export function isWriting(): boolean {
  return ownWrites > 0;
}

/** For changes of texts: everything that shows one reads it again. */
export function publishTexts(fields: Partial<WorkspaceState> = {}): void {
  const next = { ...getState(), ...fields };
  publish({
    ...fields,
    textVersion: next.textVersion + 1,
    ...historyAvailability(next.activePath, next.externalConflicts),
  });
}

export function historyAvailability(
  path: string | null,
  conflicts: Conflicts = getState().externalConflicts,
): Pick<WorkspaceState, "canUndo" | "canRedo"> {
  if (path === null || conflicts.has(path)) return { canUndo: false, canRedo: false };
  return {
    canUndo: hasSteps(path, "undo") || unsavedTexts.has(path),
    canRedo: hasSteps(path, "redo"),
  };
}

export function publishHistoryAvailability(): void {
  const { activePath, canUndo, canRedo } = getState();
  const next = historyAvailability(activePath);
  if (next.canUndo !== canUndo || next.canRedo !== canRedo) publish(next);
}

/** The file changed under the editor: from now on both versions are kept until the user chooses. */
function noteConflict(path: string, conflict: ExternalConflict): void {
  const message = `Konflik: ${path} berubah di disk (terminal?) sejak terakhir dibuka. Perubahan editor tidak ditimpa ke disk.`;
  const save = noteFailure(path, message);
  dropUnsavedText(path);
  publishConflict(path, conflict, { save });
}

function publishConflict(
  path: string,
  conflict: ExternalConflict,
  fields: Partial<WorkspaceState> = {},
): void {
  const externalConflicts = new Map(getState().externalConflicts).set(path, conflict);
  publishTexts({ ...fields, externalConflicts });
  if (isKawungPath(path)) scheduleDocumentChange(path, conflict.editorText);
}

export function conflictsWithout(path: string): Conflicts {
  const { externalConflicts } = getState();
  if (!externalConflicts.has(path)) return externalConflicts;
  return new Map([...externalConflicts].filter(([other]) => other !== path));
}

/** The next editor of the path gets the text, and whoever asks editors for theirs offers it again. */
function keepUnsavedText(path: string, text: string): void {
  if (unsavedTexts.get(path)?.text === text) return;
  dropUnsavedText(path);
  const leave = registerEditorFlusher(path, () => {
    const unsaved = unsavedTexts.get(path);
    if (unsaved) setContent(path, unsaved.text);
  });
  unsavedTexts.set(path, { text, leave });
  publishTexts();
  if (isKawungPath(path)) scheduleDocumentChange(path, text);
}

function dropUnsavedText(path: string): boolean {
  unsavedTexts.get(path)?.leave();
  return unsavedTexts.delete(path);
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

function isSame(
  { size, mtime }: StatusDisk,
  known: { size: number; mtimeMs: number } | null,
): boolean {
  return known !== null && known.size === size && known.mtimeMs === mtime;
}
