/**
 * Whether everything is saved. What went wrong with one file is not healed by saving another, so the
 * status tells of a failure until that very thing has succeeded.
 */
import { pathTable, rememberByPath } from "../path-memory.ts";
import { publish, type SaveStatus } from "../state.ts";

/** So long a text may take to its file before its user hears that it is not there. */
const LATE_MS = 3000;

/** Names for what is no file; no workspace path begins with "/". */
export const DISK_SCAN = "/scan";
export const META_FILE = "/meta";

/** Messages by path, the latest last. */
const failures = pathTable<string>();
rememberByPath({ forget: () => publish({ save: noteSuccess() }), move: () => {} });

export function noteFailure(subject: string, message: string): SaveStatus {
  failures.delete(subject);
  failures.set(subject, message);
  return { status: "error", message };
}

/** Phones freeze the host, and then no answer comes for long. Whoever has saved the file notes the success. */
export async function saidWhenLate<Result>(path: string, work: Promise<Result>): Promise<Result> {
  const timer = setTimeout(() => {
    const message = `${path} belum tersimpan: perangkat belum menjawab.`;
    publish({ save: noteFailure(path, message) });
  }, LATE_MS);
  try {
    return await work;
  } finally {
    clearTimeout(timer);
  }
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

export function forgetFailures(): void {
  failures.clear();
}
