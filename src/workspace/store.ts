/**
 * The IDE's workspace: the only door through which screens read and change the project. Operations
 * never throw; they give a result with a message for the user, or say what went wrong in the console.
 */

export { clearConsole, lastLineId, pushInfo } from "./store/console-lines.ts";
export {
  createFile,
  createFolder,
  deletePath,
  duplicatePath,
  renamePath,
} from "./store/operations/file-operations.ts";
export { importProjectFiles } from "./store/operations/import-project.ts";
export {
  beginImportStaging,
  commitImportStaging,
  discardImportStaging,
  noteWorkspace,
  reasonToStopFirst,
  replaceWorkspace,
} from "./store/operations/replacement.ts";
export { resetWorkspace } from "./store/operations/reset.ts";
export {
  otherPlaceFor,
  resolveExternalConflict,
  saveEditorVersionAs,
} from "./store/operations/resolve-conflict.ts";
export { initWorkspace } from "./store/operations/start.ts";
export { beginTransfer } from "./store/operations/transfer-lock.ts";
export { trustWorkspace } from "./store/operations/trust.ts";
export { storageStats, workspaceFileSize } from "./store/project/file-list.ts";
export { absPath, getDiskWorkspace, workspaceDiskPath } from "./store/project/project.ts";
export { noteDrawing } from "./store/records/drawn-file.ts";
export { cursorFor, rememberCursor } from "./store/records/editor-session.ts";
export { listHistory, snapshotHistory } from "./store/records/local-history.ts";
export { pruneRecentFiles, touchRecent, useRecentFiles } from "./store/records/recent-files.ts";
export {
  completeLine,
  runCommand,
  type ShellCompletion,
  stopRun,
} from "./store/services/commands.ts";
export {
  type EngineResult,
  type EngineState,
  importEngineFromPicker,
  retryKeptEngine,
  switchToBundledEngine,
  useEngineState,
} from "./store/services/engine-state.ts";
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
} from "./store/services/language-requests.ts";
export { gateActive, type RunGate, runActive, runInActiveProject } from "./store/services/run.ts";
export { historyOf } from "./store/services/services.ts";
export {
  ensureTerminalStoppedFor,
  type TerminalGateResult,
} from "./store/services/terminal-gate.ts";
export {
  isTerminalSessionRunning,
  registerTerminalSessionStopper,
  setTerminalSessionRunning,
  stopTerminalSessionForWorkspaceOp,
} from "./store/services/terminal-registry.ts";
export { hideSlowWork } from "./store/slow-work.ts";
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
export {
  applyTextChanges,
  type FormatOutcome,
  formatActive,
  type TextChange,
} from "./store/texts/batches.ts";
export { refreshFromDisk } from "./store/texts/disk-refresh.ts";
export {
  currentEditorEpoch,
  handOverEdits,
  registerEditorFlusher,
  subscribeEditorEdits,
  tellOfEditorEdit,
  WORKSPACE_CHANGED,
} from "./store/texts/editor-flushers.ts";
export { lspSession } from "./store/texts/language-documents.ts";
export { activeFileNews } from "./store/texts/outside-changes.ts";
export { readTexts } from "./store/texts/project-texts.ts";
export { failureOf, noteUnsaved, saveStatusOf, saveText } from "./store/texts/save-status.ts";
export { editsSaved, filesInMotion } from "./store/texts/saving.ts";
export { seenTexts } from "./store/texts/seen-texts.ts";
export { closeTab, openFile } from "./store/texts/tabs.ts";
export { getText, setContent, textPath, typeText, unwrittenTexts } from "./store/texts/texts.ts";
export { redoContent, undoChanges, undoContent } from "./store/texts/undo.ts";
export { refusedPaths } from "./store/texts/unsaved-texts.ts";
export { watchUser } from "./store/texts/waiting-user.ts";
