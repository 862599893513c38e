/**
 * Whether a shell works in the project's folder, and how to end it: a folder is only replaced when
 * none does.
 */

let running = false;
let stopper: (() => Promise<boolean>) | null = null;

export function setTerminalSessionRunning(flag: boolean): void {
  running = flag;
}

export function isTerminalSessionRunning(): boolean {
  return running;
}

/** The terminal's own way to end all its sessions; null when it goes away. */
export function registerTerminalSessionStopper(stop: (() => Promise<boolean>) | null): void {
  stopper = stop;
}

/** Resolves with true when no session is left. */
export async function stopTerminalSessionForWorkspaceOp(): Promise<boolean> {
  if (!running) return true;
  return stopper === null ? false : stopper();
}
