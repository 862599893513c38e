/**
 * Whether everything is saved. What went wrong with one file is not healed by saving another, so the
 * status tells of a failure until that very thing has succeeded.
 */
import { pathTable, rememberByPath } from "../path-memory.ts";
import { publish, type SaveStatus } from "../state.ts";

/** So long a text may take to its file before its user hears that it is not there. */
const LATE_MS = 3000;
/** What is said of typed text holds for so long at least, or the words would change with every few keys. */
const STEADY_MS = 500;

/** Stands for what is no file; no workspace path begins with "/". */
export const DISK_SCAN = "/scan";

/** Messages by path, the latest last. */
const failures = pathTable<string>();
/** Who has typed text that is in no file yet: editors and the store. */
const keepers = new Set<object>();
/** What is said of it, which may be true no longer for a moment. */
let isSaving = false;
let turn: ReturnType<typeof setTimeout> | undefined;
rememberByPath({ forget: () => publish({ save: noteSuccess() }), move: () => {} });

/** To be called with each key, too. */
export function noteUnsaved(keeper: object, isUnsaved: boolean): void {
  if (isUnsaved) keepers.add(keeper);
  else keepers.delete(keeper);
  if (keepers.size > 0 === isSaving) {
    clearTimeout(turn);
    turn = undefined;
  } else turn ??= setTimeout(tellSaving, STEADY_MS);
}

function tellSaving(): void {
  turn = undefined;
  isSaving = keepers.size > 0;
  publish({ save: noteSuccess() });
}

export function noteFailure(subject: string, message: string): SaveStatus {
  failures.delete(subject);
  failures.set(subject, message);
  return { status: "error", message };
}

/**
 * Phones freeze the host, and then no answer comes for long. A text that was sent later may be in the file even so:
 * `isUnsaved` tells. Whoever has saved the file notes the success.
 */
export async function saidWhenLate<Result>(
  path: string,
  isUnsaved: () => boolean,
  work: Promise<Result>,
): Promise<Result> {
  const timer = setTimeout(() => {
    if (!isUnsaved()) return;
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
  // A failure is over at once.
  if (subject !== undefined && failures.delete(subject)) isSaving = keepers.size > 0;
  const latest = [...failures.values()].pop();
  if (latest !== undefined) return { status: "error", message: latest };
  return isSaving ? { status: "saving" } : { status: "saved", at: Date.now() };
}

/** In a line with room for the reason of a failure. */
export function saveText(save: SaveStatus, saved: string): string {
  if (save.status === "error") return save.message;
  return save.status === "saving" ? "menyimpan…" : saved;
}

export function failureOf(subject: string): string | null {
  return failures.get(subject) ?? null;
}

/** For whoever looks at one file: what went wrong with another is told there. Null stands for the whole project. */
export function saveStatusOf(path: string | null): "error" | "saving" | "saved" {
  const isFailed =
    path === null ? failures.size > 0 : failures.has(path) || failures.has(DISK_SCAN);
  if (isFailed) return "error";
  return isSaving ? "saving" : "saved";
}

export function forgetFailures(): void {
  failures.clear();
}
