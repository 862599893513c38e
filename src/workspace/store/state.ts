/**
 * The one record of the IDE's state. It is replaced, never changed in place, and only the modules of
 * this folder publish; screens read it and call the operations that `../store.ts` offers.
 */
import type { Diagnostik } from "../../engine/lsp/protokol.ts";
import { createStore, useStore } from "../../platform/store.ts";
import type { SkippedEntry } from "../disk/disk-scan.ts";
import { SAMPLE_WORKSPACE_NAME } from "../model/app-constants.ts";
import { keysWithout, moveKeys, rememberByPath } from "./path-memory.ts";

export interface WorkspaceState {
  /** False before the start-up has finished, after one that failed, and during a reset. */
  readonly ready: boolean;
  /** Why the last start-up failed. */
  readonly initError: string | null;
  /** What the editor may open. All paths are relative to the workspace, with "/" and none in front. */
  readonly files: readonly string[];
  readonly dirs: readonly string[];
  readonly activePath: string | null;
  /** In the order in which the tabs stand. */
  readonly openTabs: readonly string[];
  /** The language server's latest, by path. */
  readonly diagnostics: ReadonlyMap<string, readonly Diagnostik[]>;
  readonly consoleLines: readonly ConsoleLine[];
  /** "~" at the workspace's root, else "~/" and the folder. */
  readonly prompt: string;
  /** A console command is running. */
  readonly running: boolean;
  readonly workspaceName: string;
  /** Whether the workspace's code may run. */
  readonly trusted: boolean;
  /** Of the active file. */
  readonly canUndo: boolean;
  readonly canRedo: boolean;
  readonly save: SaveStatus;
  /** Rises whenever a file says something else, comes or goes, whoever did it. */
  readonly textVersion: number;
  /** What the user waits for, as soon as that takes long. */
  readonly slowWork: string | null;
  /** Files whose copy on disk changed under the editor, by path. */
  readonly externalConflicts: ReadonlyMap<string, ExternalConflict>;
  /** On disk, but not opened by the editor. */
  readonly skippedFiles: readonly SkippedEntry[];
}

export interface ConsoleLine {
  /** Rises by one with each line; -1 is the notice that stands for dropped lines. */
  readonly id: number;
  /** "cmd" is the echo of an accepted command. */
  readonly kind: "cmd" | "out" | "err" | "info";
  readonly text: string;
}

export type SaveStatus =
  | { readonly status: "idle" }
  /** Typed text is not in its file yet. */
  | { readonly status: "saving" }
  | { readonly status: "saved"; readonly at: number }
  | { readonly status: "error"; readonly message: string };

export interface ExternalConflict {
  /** Null when the file is missing or no text. */
  readonly diskText: string | null;
  /** It is missing. */
  readonly isDeleted?: true;
  /** What the editor last wanted to write. */
  readonly editorText: string;
}

/** Outcome of an operation; the message is for the user. */
export type OperationResult = { ok: true; message?: string } | Refusal;

export interface Refusal {
  ok: false;
  message: string;
}

export function refuse(message: string): Refusal {
  return { ok: false, message };
}

export const INITIAL_STATE: WorkspaceState = {
  ready: false,
  initError: null,
  files: [],
  dirs: [],
  activePath: null,
  openTabs: [],
  diagnostics: new Map(),
  consoleLines: [],
  prompt: "~",
  running: false,
  workspaceName: SAMPLE_WORKSPACE_NAME,
  trusted: true,
  canUndo: false,
  canRedo: false,
  save: { status: "idle" },
  textVersion: 0,
  slowWork: null,
  externalConflicts: new Map(),
  skippedFiles: [],
};

const store = createStore(INITIAL_STATE);

export const getState = store.get;
export const subscribeWorkspace = store.subscribe;

/** Replaces the given fields and tells everybody who subscribes, at once. */
export function publish(fields: Partial<WorkspaceState>): void {
  store.set({ ...store.get(), ...fields });
}

rememberByPath({
  forget(isGone) {
    const { externalConflicts, diagnostics } = getState();
    publish({
      externalConflicts: keysWithout(externalConflicts, isGone),
      diagnostics: keysWithout(diagnostics, isGone),
    });
  },
  move(newPath) {
    const { externalConflicts, diagnostics } = getState();
    publish({
      externalConflicts: moveKeys(externalConflicts, newPath),
      diagnostics: moveKeys(diagnostics, newPath),
    });
  },
});

/** With `select`, the component renders again only when the picked part changes. */
export function useWorkspace(): WorkspaceState;
export function useWorkspace<Part>(select: (state: WorkspaceState) => Part): Part;
export function useWorkspace<Part>(select?: (state: WorkspaceState) => Part) {
  return useStore<WorkspaceState, WorkspaceState | Part>(store, select ?? whole);
}

function whole(state: WorkspaceState): WorkspaceState {
  return state;
}
