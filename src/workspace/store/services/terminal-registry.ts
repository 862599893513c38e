/**
 * Whether a shell works in the project's folder, and how to end it: a folder is only replaced when
 * none does.
 */

/** Whose sessions run: those of the terminal's tabs, and those that the last load of the page has left. */
type Owner = "tabs" | "kept";

const running = new Set<Owner>();
let stopper: (() => Promise<boolean>) | null = null;

export function setTerminalSessionRunning(flag: boolean, owner: Owner = "tabs"): void {
  if (flag) running.add(owner);
  else running.delete(owner);
}

export function isTerminalSessionRunning(): boolean {
  return running.size > 0;
}

/** The terminal's own way to end all its sessions; null when it goes away. */
export function registerTerminalSessionStopper(stop: (() => Promise<boolean>) | null): void {
  stopper = stop;
}

/** Resolves with true when no session is left. */
export async function stopTerminalSessionForWorkspaceOp(): Promise<boolean> {
  if (!isTerminalSessionRunning()) return true;
  return stopper === null ? false : stopper();
}
