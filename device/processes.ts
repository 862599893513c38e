/**
 * Ends what a program has started, too: each program that the host runs leads a session of its own
 * (in the sense of POSIX), and all members of that session go.
 */
import { readdirSync, readFileSync } from "node:fs";

/** How long a program may take to clean up before it is killed. */
const GRACE_MS = 1500;
const POLL_MS = 20;

export async function endSession(leader: number, signal: NodeJS.Signals): Promise<void> {
  if (sendSignal(leader, signal) === 0) return;
  for (let waited = 0; waited < GRACE_MS; waited += POLL_MS) {
    await new Promise((resolve) => setTimeout(resolve, POLL_MS));
    if (sendSignal(leader, 0) === 0) return;
  }
  sendSignal(leader, "SIGKILL");
}

export function isAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch {
    return false;
  }
}

/** Returns how many processes were there to take it; the signal 0 only counts them. */
export function sendSignal(leader: number, signal: NodeJS.Signals | 0): number {
  let reached = 0;
  for (const target of membersOf(leader)) {
    try {
      process.kill(target, signal);
      reached += 1;
    } catch {
      // Gone in the meantime.
    }
  }
  return reached;
}

/** Where the system has no process list to read, the leader's own process group has to do. */
function membersOf(leader: number): number[] {
  let names: string[];
  try {
    names = readdirSync("/proc").filter((name) => /^\d+$/.test(name));
  } catch {
    return [-leader];
  }
  if (names.length === 0) return [-leader];
  return names.flatMap((name) => {
    try {
      const status = readFileSync(`/proc/${name}/stat`, "utf8");
      // After the name in brackets: state, parent, process group, session.
      const [state, , , session] = status.slice(status.lastIndexOf(")") + 2).split(" ");
      return Number(session) === leader && state !== "Z" ? [Number(name)] : [];
    } catch {
      return [];
    }
  });
}
