/**
 * The IDE's workspace: the only door through which screens read and change the project. Operations
 * never throw; they give a result with a message for the user, or say what went wrong in the console.
 */

export {
  applyTextChanges,
  type FormatOutcome,
  formatActive,
  type TextChange,
} from "./store/batches.ts";
export { completeLine, runCommand, type ShellCompletion, stopRun } from "./store/commands.ts";
export { clearConsole, pushInfo } from "./store/console-lines.ts";
export { refreshFromDisk } from "./store/disk-refresh.ts";
export {
  currentEditorEpoch,
  flushPendingEditorEdits,
  registerEditorFlusher,
  WORKSPACE_CHANGED,
} from "./store/editor-flushers.ts";
export { cursorFor, rememberCursor } from "./store/editor-session-store.ts";
export {
  type EngineResult,
  type EngineState,
  importEngineFromPicker,
  switchToBundledEngine,
  useEngineState,
} from "./store/engine-state.ts";
export { storageStats, workspaceFileSize } from "./store/file-list.ts";
export {
  createFile,
  createFolder,
  deletePath,
  duplicatePath,
  renamePath,
} from "./store/file-operations.ts";
export { importProjectFiles } from "./store/import-project.ts";
export { lspSession } from "./store/language-documents.ts";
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
export { listHistory, snapshotHistory } from "./store/local-history-store.ts";
export { absPath, getDiskWorkspace, workspaceDiskPath } from "./store/project.ts";
export { readTexts } from "./store/project-texts.ts";
export {
  beginImportStaging,
  commitImportStaging,
  discardImportStaging,
  replaceWorkspace,
} from "./store/replacement.ts";
export { resetWorkspace } from "./store/reset.ts";
export { resolveExternalConflict } from "./store/resolve-conflict.ts";
export { gateActive, type RunGate, runActive } from "./store/run.ts";
export { historyOf } from "./store/services.ts";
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
export { beginTransfer } from "./store/transfer-lock.ts";
export { trustWorkspace } from "./store/trust.ts";
export { redoContent, undoContent } from "./store/undo.ts";
