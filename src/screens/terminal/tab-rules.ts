/** Which tabs the terminal has, how they are called, and which one is shown. */
import { MAX_TERMINAL_SESSIONS } from "../../platform/device-protocol.ts";

/** "starting", "running" and "stopping" count as running; only "running" takes input. */
export type TerminalTabStatus = "idle" | "starting" | "running" | "stopping" | "exited" | "error";

/** Each may have a session. */
export const MAX_TERMINAL_TABS = MAX_TERMINAL_SESSIONS;

/**
 * Leaves what a full-screen program may have switched on: alternate screen, mouse reports, bracketed
 * paste, application cursor keys, hidden cursor, text attributes.
 */
const NORMAL_MODES =
  "\x1b[?1047l\x1b[?1000l\x1b[?1002l\x1b[?1003l\x1b[?1006l\x1b[?2004l\x1b[?1l\x1b[?25h\x1b[0m";

export function canAddTerminalTab(count: number): boolean {
  return count < MAX_TERMINAL_TABS;
}

/** The lowest number that no open tab has. */
export function nextTerminalTabTitle(titles: readonly string[]): string {
  let number = 1;
  while (titles.includes(`Sesi ${number}`)) number++;
  return `Sesi ${number}`;
}

export function terminalStatusCountsAsRunning(status: TerminalTabStatus): boolean {
  return status === "starting" || status === "running" || status === "stopping";
}

export function anyTerminalTabRunning(statuses: readonly TerminalTabStatus[]): boolean {
  return statuses.some(terminalStatusCountsAsRunning);
}

export function terminalTabNeedsCloseConfirm(status: TerminalTabStatus): boolean {
  return terminalStatusCountsAsRunning(status);
}

/** The tab to show after a close: the right neighbour, else the new last one, else null. */
export function activeTabAfterClose(
  ids: readonly number[],
  closed: number,
  active: number,
): number | null {
  if (closed !== active) return active;
  const place = Math.max(0, ids.indexOf(closed));
  const left = ids.filter((id) => id !== closed);
  return left[place] ?? left.at(-1) ?? null;
}

/** Written into a tab when its session is over. */
export function terminalEndSequence(label: string): string {
  return `${NORMAL_MODES}\r\n\x1b[2m— ${label} —\x1b[0m\r\n`;
}
