/**
 * Says what the user waits for. Phones freeze the device host while he looks elsewhere, and then its answer comes
 * late; on most ways it comes before anybody has read that it is awaited.
 */
import { getState, publish } from "./state.ts";

const SLOW_MS = 300;
/** So long after the tap its user hears why. */
const SILENT_MS = 3000;

/** Of several works the latest is the one that the user waits for. */
let latest = 0;

/** `what` is said until the work has ended. */
export async function saidWhileSlow<Result>(what: string, work: Promise<Result>): Promise<Result> {
  const own = ++latest;
  const say = (slowWork: string | null) => {
    if (own === latest && getState().slowWork !== slowWork) publish({ slowWork });
  };
  say(null);
  const timers = [
    setTimeout(() => say(`${what}…`), SLOW_MS),
    setTimeout(() => say(`${what}… Perangkat belum menjawab.`), SILENT_MS),
  ];
  try {
    return await work;
  } finally {
    for (const timer of timers) clearTimeout(timer);
    say(null);
  }
}

/** Its user has read what he waits for. If it takes long he hears more. */
export function hideSlowWork(): void {
  publish({ slowWork: null });
}
