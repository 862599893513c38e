/**
 * The IDE's workspace: the only door through which screens read and change the project. Operations
 * never throw; they give a result with a message for the user, or say what went wrong in the console.
 */
import type {
  AksiKode,
  Hover,
  ItemLengkapi,
  Lipatan,
  Lokasi,
  NamaTersiap,
  SimbolDokumen,
  Sorotan,
  SuntinganRuangKerja,
} from "../engine/lsp/protokol.ts";
import { contoh } from "../host/engine-texts.ts";
import type { SesiLsp } from "../host/lsp-session.ts";
import { connectDevice } from "../platform/device.ts";
import type { FolderHandle } from "../platform/files.ts";
import type { Staging } from "./disk/disk-commit.ts";
import { DiskWorkspace } from "./disk/disk-workspace.ts";
import { SAMPLE_WORKSPACE_NAME } from "./model/app-constants.ts";
import { getState, type OperationResult, publish } from "./store/state.ts";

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
  isTerminalSessionRunning,
  registerTerminalSessionStopper,
  setTerminalSessionRunning,
  stopTerminalSessionForWorkspaceOp,
} from "./store/terminal-registry.ts";

/** The shell's answer to Tab: what replaces the characters `dari` to `sampai`. */
export interface ShellCompletion {
  dari: number;
  sampai: number;
  pilihan: string[];
}

export interface SemanticTokens {
  data: readonly number[];
  legend: readonly string[];
}

/** One file of an all-or-nothing change: `before` is the text that it must still have. */
export interface TextChange {
  readonly path: string;
  readonly before: string;
  readonly after: string;
}

export type RunGate = { ok: true } | { ok: false; reason: string };

let disk: DiskWorkspace | null = null;
let pendingInit: Promise<void> | null = null;

/** Never rejects: a failure shows in `initError`, and the next call starts anew. */
export function initWorkspace(_restoreEngine?: () => Promise<void>): Promise<void> {
  if (getState().ready) return Promise.resolve();
  pendingInit ??= openWorkspace().finally(() => {
    pendingInit = null;
  });
  return pendingInit;
}

async function openWorkspace(): Promise<void> {
  publish({ ready: false, initError: null });
  try {
    await connectDevice();
    const opened = new DiskWorkspace();
    opened.loadOrInitialize({
      legacy: null,
      seed: { data: { files: { ...contoh }, dirs: [] }, name: SAMPLE_WORKSPACE_NAME },
    });
    disk = opened;
    publish({ ready: true, initError: null });
  } catch (error) {
    publish({ ready: false, initError: error instanceof Error ? error.message : String(error) });
  }
}

export function getDiskWorkspace(): DiskWorkspace | null {
  return disk;
}

/** The project's folder as the terminal sees it. */
export function workspaceDiskPath(): string | null {
  return disk?.rootPath ?? null;
}

/** What stands below this line has its final form for callers, but nothing behind it yet. */
function planned(): never {
  throw new Error("Bagian workspace ini belum ada.");
}

/** Language server and shell start again with the engine that is active now. */
export const reloadEngineServices = (): void => planned();
/** False when refused. The start-up that follows may still fail, see `initError`. */
export const resetWorkspace = (): Promise<boolean> => planned();

/** An editor that holds typed text registers how to hand it over, under the path that it shows. */
export const registerEditorFlusher = (_path: string, _flush: () => void): (() => void) => planned();
export const flushPendingEditorEdits = (): void => planned();
/** Rises when the whole workspace is replaced: text typed before that belongs nowhere. */
export const currentEditorEpoch = (): number => planned();

export const openFile = (_path: string): void => planned();
export const closeTab = (_path: string): void => planned();

/** The empty text for a file that is missing or cannot be read. */
export const getText = (_path: string): string => planned();
/** Where the engine sees the file: below "/workspace". */
export const absPath = (_path: string): string => planned();
/** The editor's write of a whole text; false when it was not written. */
export const setContent = (_path: string, _text: string): boolean => planned();
/** Of the active file unless told otherwise. */
export const undoContent = (_path?: string | null): void => planned();
export const redoContent = (_path?: string | null): void => planned();
export const resolveExternalConflict = (
  _path: string,
  _choice: "disk" | "editor",
): OperationResult => planned();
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

export const refreshFromDisk = (): { changed: boolean; skipped: number } => planned();
export const flushWorkspace = (): boolean => planned();
/** In bytes; undefined for a path that is not indexed. */
export const workspaceFileSize = (_path: string): number | undefined => planned();
export const storageStats = (): {
  indexedFiles: number;
  indexedBytes: number;
  editorFiles: number;
  skippedEntries: number;
} => planned();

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

export const pushInfo = (_text: string): void => planned();
export const clearConsole = (): void => planned();
/** The exit code, or null when the line was refused. */
export const runCommand = (_line: string): Promise<number | null> => planned();
export const stopRun = (): void => planned();
export const completeLine = (_line: string, _cursor: number): ShellCompletion => planned();
/** Oldest first. */
export const historyOf = (): readonly string[] => planned();

/** Language requests. Lines and characters count from 0; they reject with the server's message. */
export const lspSession = (): SesiLsp | null => planned();
export const flushLspChanges = (): void => planned();
export const complete = (_path: string, _line: number, _char: number): Promise<ItemLengkapi[]> =>
  planned();
export const lspHover = (_path: string, _line: number, _char: number): Promise<Hover | null> =>
  planned();
export const lspDefinition = (
  _path: string,
  _line: number,
  _char: number,
): Promise<Lokasi | null> => planned();
export const lspReferences = (_path: string, _line: number, _char: number): Promise<Lokasi[]> =>
  planned();
export const lspHighlights = (_path: string, _line: number, _char: number): Promise<Sorotan[]> =>
  planned();
export const lspPrepareRename = (
  _path: string,
  _line: number,
  _char: number,
): Promise<NamaTersiap | null> => planned();
export const lspRename = (
  _path: string,
  _line: number,
  _char: number,
  _name: string,
): Promise<SuntinganRuangKerja | null> => planned();
export const lspSymbols = (_path: string): Promise<SimbolDokumen[]> => planned();
export const lspFolding = (_path: string): Promise<Lipatan[]> => planned();
export const lspSemanticTokens = (_path: string): Promise<SemanticTokens | null> => planned();
export const lspQuickFixes = (_path: string, _line: number, _char: number): Promise<AksiKode[]> =>
  planned();
