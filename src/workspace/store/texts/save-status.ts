/**
 * Whether everything is saved. What went wrong with one file is not healed by saving another, so the
 * status tells of a failure until that very thing has succeeded.
 */

import type { SaveStatus } from "../state.ts";
import { rekey } from "./histories.ts";

/** Names for what is no file; no workspace path begins with "/". */
export const DISK_SCAN = "/scan";
export const META_FILE = "/meta";

/** Messages by path, the latest last. */
const failures = new Map<string, string>();

export function noteFailure(subject: string, message: string): SaveStatus {
  failures.delete(subject);
  failures.set(subject, message);
  return { status: "error", message };
}

/** For a subject that has been saved, read or given up. */
export function noteSuccess(subject?: string): SaveStatus {
  if (subject !== undefined) failures.delete(subject);
  const latest = [...failures.values()].pop();
  return latest === undefined
    ? { status: "saved", at: Date.now() }
    : { status: "error", message: latest };
}

export function failureOf(subject: string): string | null {
  return failures.get(subject) ?? null;
}

export function forgetFailures(isGone: (subject: string) => boolean = () => true): void {
  for (const subject of [...failures.keys()]) if (isGone(subject)) failures.delete(subject);
}

export function moveFailures(map: (path: string) => string): void {
  rekey(failures, map);
}
