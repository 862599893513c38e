/** Which tabs the terminal has, how they are called, and which one is shown. */
import { MAX_TERMINAL_SESSIONS } from "../../platform/device-protocol.ts";
import { TerminalModes } from "../../platform/terminal-history/terminal-modes.ts";

/** "starting", "running" and "stopping" count as running; only "running" takes input. */
export type TerminalTabStatus = "idle" | "starting" | "running" | "stopping" | "exited" | "error";

/** Each may have a session. */
export const MAX_TERMINAL_TABS = MAX_TERMINAL_SESSIONS;

/** Breaks off a sequence that was not sent to its end. */
const CANCEL = "\x18";
/** Colours, character set, scrolling region, keypad, shape of the cursor. */
const SOFT_RESET = "\x1b[!p";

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

/**
 * Written into a tab when its session is over. A program that was killed has cleaned up nothing, and the
 * tab's next shell would suffer from that: modes that are still on are switched off. Only those, because to
 * leave the alternate screen also puts the cursor back to where it was before.
 */
export function terminalEndSequence(label: string, output: Uint8Array): string {
  const modes = new TerminalModes();
  modes.feed(output);
  return `${CANCEL}${modes.toUndoSequence()}${SOFT_RESET}\r\n\x1b[2m— ${label} —\x1b[0m\r\n`;
}
