/**
 * Takes in what others have done to the project's files: a program or the shell through the file system
 * in memory, the terminal or git through a new scan of the disk. Runs inside the call that changes the
 * memory.
 */
import { pushInfo } from "./console-lines.ts";
import { refreshFile, refreshLists } from "./file-list.ts";
import { recordStep } from "./histories.ts";
import { forgetTexts, type KnownText, knownPaths, knownText, noteText } from "./known-texts.ts";
import {
  closeDocument,
  dropDiagnostics,
  isDocumentOpen,
  openDocumentPaths,
  scheduleDocumentChange,
} from "./language-documents.ts";
import { reasonNotText } from "./openable.ts";
import { absPath, currentProject, fileExists, fileText } from "./project.ts";
import { noteSuccess } from "./save-status.ts";
import { getState, publish } from "./state.ts";
import { closeTabs, notOpened } from "./tabs.ts";
import { getText, holdsText, isWriting, noteDiskText, publishTexts } from "./texts.ts";

/** The path of the file whose text was replaced, or null when anything may have changed. */
export function takeInChange(path: string | null): void {
  if (isWriting()) return;
  if (path === null) refreshLists();
  else refreshFile(path);
  if (!getState().ready) return;

  const { openTabs } = getState();
  const paths = path === null ? [...knownPaths(), ...openDocumentPaths(), ...openTabs] : [path];
  const changed = [...new Set(paths)].filter(takeInFile);
  const noLongerText = new Map<string, string>();
  for (const file of changed) {
    const reason = openTabs.includes(file) && !holdsText(file) ? reasonNotText(file) : null;
    if (reason !== null) noLongerText.set(file, reason);
  }
  for (const [file, reason] of noLongerText) pushInfo(notOpened(file, reason));
  dropDiagnostics((file) => !fileExists(file));
  closeTabs((file) => noLongerText.has(file) || !(fileExists(file) || holdsText(file)));
  if (changed.length > 0) publishTexts({ save: noteSuccess() });
  else publish({ save: noteSuccess() });
}

/** True when the file has another text than the store knew, or none any more. */
function takeInFile(path: string): boolean {
  const known = knownText(path);
  if (!fileExists(path)) {
    forgetTexts((other) => other === path);
    noteDiskText(path, null);
    if (!holdsText(path)) closeDocument(path);
    return known !== undefined;
  }
  const isShown = isDocumentOpen(path) || getState().openTabs.includes(path);
  const loaded = currentProject()?.memory.loadedText(absPath(path)) ?? null;
  if (!isShown && !known) return false;
  if (known && loaded === known.text) return false;
  if (known && !isShown && loaded === null) {
    // Nobody looks at it: its text is read when somebody does.
    keepReplaced(path, known);
    forgetTexts((other) => other === path);
    return true;
  }
  const text = fileText(path);
  if (known?.text === text) return false;
  noteText(path, text);
  noteDiskText(path, text);
  if (known) keepReplaced(path, known);
  if (isDocumentOpen(path)) scheduleDocumentChange(path, getText(path));
  return true;
}

/** One undo brings back what somebody else has replaced. */
function keepReplaced(path: string, { text }: KnownText): void {
  recordStep(path, text);
}
