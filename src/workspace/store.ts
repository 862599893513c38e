/** The IDE's workspace: started once, then the same folder for editor, terminal and git. */
import { useSyncExternalStore } from "react";
import { contoh } from "../host/engine-texts.ts";
import { connectDevice } from "../platform/device.ts";
import { SAMPLE_WORKSPACE_NAME } from "./app-constants.ts";
import { DiskWorkspace } from "./disk-workspace.ts";

export interface WorkspaceState {
  ready: boolean;
  /** Why the last start failed. */
  initError: string | null;
}

let state: WorkspaceState = { ready: false, initError: null };
let disk: DiskWorkspace | null = null;
let pendingInit: Promise<void> | null = null;
const listeners = new Set<() => void>();

export function useWorkspace(): WorkspaceState {
  return useSyncExternalStore(subscribe, () => state);
}

/** Never rejects: a failure shows in `initError`, and the next call starts anew. */
export function initWorkspace(): Promise<void> {
  if (state.ready) return Promise.resolve();
  pendingInit ??= openWorkspace().finally(() => {
    pendingInit = null;
  });
  return pendingInit;
}

export function getDiskWorkspace(): DiskWorkspace | null {
  return disk;
}

/** The project's folder as the terminal sees it. */
export function workspaceDiskPath(): string | null {
  return disk?.rootPath ?? null;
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

function publish(next: WorkspaceState): void {
  state = next;
  for (const listener of [...listeners]) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
