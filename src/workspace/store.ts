/**
 * The IDE's workspace: the only door through which screens read and change the project. Operations
 * never throw; they give a result with a message for the user, or say what went wrong in the console.
 */
import type { FolderHandle } from "../platform/files.ts";
import type { Staging } from "./disk/disk-commit.ts";
import type { OperationResult } from "./store/state.ts";

export { completeLine, runCommand, type ShellCompletion, stopRun } from "./store/commands.ts";
export { resolveExternalConflict } from "./store/conflicts.ts";
export { clearConsole, pushInfo } from "./store/console-lines.ts";
export { flushWorkspace, refreshFromDisk } from "./store/disk-refresh.ts";
export {
  currentEditorEpoch,
  flushPendingEditorEdits,
  registerEditorFlusher,
} from "./store/editor-flushers.ts";
export { storageStats, workspaceFileSize } from "./store/file-list.ts";
export { flushLspChanges, lspSession } from "./store/language-documents.ts";
export {
  complete,
  lspDefinition,
  lspFolding,
  lspHighlights,
  lspHover,
  lspPrepareRename,
  lspQuickFixes,
  lspReferences,
  lspRename,
  lspSemanticTokens,
  lspSymbols,
  type SemanticTokens,
} from "./store/language-requests.ts";
export { absPath, getDiskWorkspace, workspaceDiskPath } from "./store/project.ts";
export { historyOf, reloadEngineServices } from "./store/services.ts";
export { initWorkspace } from "./store/start.ts";
export {
  type ConsoleLine,
  type ExternalConflict,
  getState,
  type OperationResult,
  type SaveStatus,
  subscribeWorkspace,
  useWorkspace,
  type WorkspaceState,
} from "./store/state.ts";
export { closeTab, openFile } from "./store/tabs.ts";
export { ensureTerminalStoppedFor, type TerminalGateResult } from "./store/terminal-gate.ts";
export {
  isTerminalSessionRunning,
  registerTerminalSessionStopper,
  setTerminalSessionRunning,
  stopTerminalSessionForWorkspaceOp,
} from "./store/terminal-registry.ts";
export { getText, setContent } from "./store/texts.ts";
export { redoContent, undoContent } from "./store/undo.ts";

/** One file of an all-or-nothing change: `before` is the text that it must still have. */
export interface TextChange {
  readonly path: string;
  readonly before: string;
  readonly after: string;
}

export type RunGate = { ok: true } | { ok: false; reason: string };

/** What stands below this line has its final form for callers, but nothing behind it yet. */
function planned(): never {
  throw new Error("Bagian workspace ini belum ada.");
}

/** False when refused. The start-up that follows may still fail, see `initError`. */
export const resetWorkspace = (): Promise<boolean> => planned();

/** All or nothing; each changed file gets one undo step. */
export const applyTextChanges = (_changes: readonly TextChange[]): OperationResult => planned();
export const formatActive = (): { ok: true; changed: boolean } | { ok: false; message: string } =>
  planned();

export const createFile = (_path: string): OperationResult => planned();
export const createFolder = (_path: string): OperationResult => planned();
/** The message is the copy's path. */
export const duplicatePath = (_path: string): OperationResult => planned();
export const deletePath = (_path: string): OperationResult => planned();
export const renamePath = (_from: string, _to: string): OperationResult => planned();

/** The only operation that throws: when the workspace is not ready. */
export const beginImportStaging = (): Staging => planned();
export const discardImportStaging = (_staging: FolderHandle): void => planned();
export const commitImportStaging = (
  _staging: FolderHandle,
  _id: string,
  _name: string,
  _expected: { count: number; totalBytes: number },
): OperationResult => planned();
export const replaceWorkspace = (
  _files: Readonly<Record<string, string>>,
  _name: string,
): OperationResult => planned();
/** Adds a project as a new folder of the workspace. */
export const importProjectFiles = (
  _name: string,
  _files: Readonly<Record<string, string>>,
  _dirs?: readonly string[],
): OperationResult => planned();

/**
 * One transfer at a time: import, clone, export or reset. Gives the way to end it, or why it must
 * wait; `label` names the work in that reason ("Impor folder").
 */
export const beginTransfer = (
  _label: string,
): { ok: true; end: () => void } | { ok: false; message: string } => planned();

export const trustWorkspace = (): void => planned();
/** Whether the active file can run. */
export const gateActive = (): RunGate => planned();
export const runActive = (): Promise<RunGate> => planned();
