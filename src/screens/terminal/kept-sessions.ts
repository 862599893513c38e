/**
 * Sessions that went on while the page was loaded anew. They count as running from the start on, though
 * the terminal's screen may be opened much later: no workspace is replaced under a shell.
 */
import { connectDevice, deviceInformation } from "../../platform/device.ts";
import { isSessionOver, stopTerminal } from "../../workspace/disk/native-bridge.ts";
import {
  registerTerminalSessionStopper,
  setTerminalSessionRunning,
} from "../../workspace/store.ts";

/** To be called before any screen is made: the terminal's own takes this over. */
export async function guardKeptSessions(): Promise<void> {
  const { sessions } = await connectDevice();
  if (sessions.length === 0) return;
  setTerminalSessionRunning(true, "kept");
  registerTerminalSessionStopper(() => endKept(sessions));
}

/**
 * Ends those that no tab shows, and leaves the others to their tabs. A page can be gone before it has learned that
 * its session started, and nobody would ever see that one again. True when none of them is left.
 */
export function endUnseenSessions(shown: readonly (string | null)[]): Promise<boolean> {
  return endKept(deviceInformation().sessions.filter((session) => !shown.includes(session)));
}

/** One that can't be reached may go on, and then it counts. */
async function endKept(sessions: readonly string[]): Promise<boolean> {
  const stops = sessions.map((session) => stopTerminal(session).then(() => true, isSessionOver));
  const areOver = (await Promise.all(stops)).every(Boolean);
  setTerminalSessionRunning(!areOver, "kept");
  return areOver;
}
