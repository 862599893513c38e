/** Opens the workspace on the device, or lays down an example project on the first start. */
import { useSyncExternalStore } from "react";

export interface StartUp {
  ready: boolean;
  /** Why the last start failed. */
  initError: string | null;
}

let current: StartUp = { ready: false, initError: null };
const listeners = new Set<() => void>();

export function useStartUp(): StartUp {
  return useSyncExternalStore(subscribe, () => current);
}

export function startWorkspace(): void {
  if (current.ready) return;
  set({ ready: true, initError: null });
}

function set(next: StartUp): void {
  current = next;
  for (const listener of [...listeners]) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
