/**
 * Takes in what others have done to the project's files: a program or the shell through the file system
 * in memory, the terminal or git through a new scan of the disk. Runs inside the call that changes the
 * memory. The language server hears of all that from the memory itself, everybody else from here.
 */
import { createStore, type ReadableStore } from "../../../platform/store.ts";
import { refreshFile, refreshLists } from "../project/file-list.ts";
import { fileExists, fileText, textInMemory } from "../project/project.ts";
import { snapshotHistory } from "../records/local-history.ts";
import { getState, publish } from "../state.ts";
import { isDeletedByUser, noteConflict, noteDiskVersion } from "./conflicts.ts";
import { tellEditorsOf } from "./editor-flushers.ts";
import { recordStep } from "./histories.ts";
import { forgetText, type KnownText, knownPaths, knownText, noteText } from "./known-texts.ts";
import {
  closeDocument,
  dropDiagnostics,
  isDocumentOpen,
  openDocumentPaths,
  scheduleDocumentChange,
} from "./language-documents.ts";
import { noteSuccess } from "./save-status.ts";
import { filesInMotion } from "./saving.ts";
import { noteOthersText } from "./seen-texts.ts";
import { closeStaleTabs } from "./tabs.ts";
import { publishTexts } from "./text-changes.ts";
import { getText, isUnwritten, textPath } from "./texts.ts";
import { isSentText, unsavedPaths, unsavedText } from "./unsaved-texts.ts";

/** What somebody else has done to the file in the editor. */
export interface ActiveFileNews {
  readonly text: string;
  /** Another file has taken its place there, or none. */
  readonly isGone: boolean;
}

/** Databases and logs: programs write them while they run, also a page that must not be rendered again for that. */
const RECORDS = /\.(?:sqlite(?:-\w+)?|log)$/;

const news = createStore<ActiveFileNews | null>(null);
/** Each one is a new record. */
export const activeFileNews: ReadableStore<ActiveFileNews | null> = news;

/** `isFileOnly`: one file was written, and no folder has come or gone with it. */
export function takeInChange(files: readonly string[], isFileOnly: boolean): void {
  const written = isFileOnly ? files[0] : null;
  if (written !== null && isSentText(written, textInMemory(written))) return;
  if (written === null) refreshLists();
  else refreshFile(written);
  if (!getState().ready) return;
  // Pages are also made of files that nobody has opened.
  const isNews = files.some((path) => !knownText(path) && !RECORDS.test(path));

  const { openTabs, activePath, externalConflicts } = getState();
  const watched = [
    ...knownPaths(),
    ...openDocumentPaths(),
    ...openTabs,
    ...externalConflicts.keys(),
    ...unsavedPaths(),
  ];
  const paths = written === null ? watched : [written];
  const changed = new Set([...new Set(paths)].filter(takeInFile));
  if (written === null) {
    dropDiagnostics((file) => !fileExists(file) && !isUnwritten(file));
  }
  closeStaleTabs(changed);
  if (isNews || changed.size > 0) publishTexts({ save: noteSuccess() });
  else publish({ save: noteSuccess() });
  if (activePath !== null) tellOfActiveFile(activePath, changed.has(activePath));
}

function tellOfActiveFile(path: string, isChanged: boolean): void {
  // The user is deleting, moving or replacing files himself.
  if (filesInMotion()) return;
  if (getState().activePath !== path) news.set({ text: reasonGone(path), isGone: true });
  else if (isChanged && !isUnwritten(path) && knownText(path)?.isOwn === false) {
    news.set({ text: `${path} diubah di luar editor.`, isGone: false });
  }
}

function reasonGone(path: string): string {
  if (!fileExists(path)) return `${path} dihapus atau dipindahkan di luar editor.`;
  const file = textPath(path);
  return file === path
    ? `${path} ditutup: isinya berubah di luar editor.`
    : `${path} kini tautan ke ${file}.`;
}

/** True when the file has another text than the store knew, or none any more. */
function takeInFile(path: string): boolean {
  const known = knownText(path);
  const isDeleted = isDeletedByUser(path);
  if (!isDeleted) noteDiskVersion(path);
  const typed = unsavedText(path);
  if (!fileExists(path)) {
    if (typed !== undefined && !isDeleted) noteConflict(path, typed);
    if (known) keepReplaced(path, known);
    forgetText(path);
    if (!isUnwritten(path)) closeDocument(path);
    return known !== undefined;
  }
  const isShown = isDocumentOpen(path) || getState().openTabs.includes(path) || typed !== undefined;
  const loaded = textInMemory(path);
  if (!isShown && !known) return false;
  if (known && loaded === known.text) return false;
  if (known && !isShown && loaded === null) {
    // Nobody looks at it: its text is read when somebody does.
    keepReplaced(path, known);
    forgetText(path);
    dropDiagnostics((file) => file === path);
    return true;
  }
  const text = fileText(path);
  if (known?.text === text) return false;
  const isOwn = isSentText(path, text);
  noteText(path, text, { isOwn });
  if (known && !isOwn) keepReplaced(path, known);
  if (!isOwn) {
    noteOthersText(path);
    if (typed !== undefined && typed !== text) noteConflict(path, typed);
  }
  if (!isUnwritten(path)) tellEditorsOf(path);
  scheduleDocumentChange(path, getText(path));
  return true;
}

/** One undo brings back what somebody else has replaced, and the local history keeps it as well. */
function keepReplaced(path: string, { text, isOwn }: KnownText): void {
  // Programs empty a file before they write it, and that may have been seen.
  if (text === "" && !isOwn) return;
  recordStep(path, text);
  snapshotHistory(getState().workspaceName, path, text, isOwn);
}
