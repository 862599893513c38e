/** The console's lines in the form in which they outlive the page. */

export interface PrintedLines {
  /** How many came before the first of them and are no longer shown. */
  readonly dropped: number;
  readonly lines: readonly PrintedLine[];
}

/** What a load of the page leaves to the next one. */
export interface ConsoleRecord extends PrintedLines {
  /** A command was at work. */
  readonly running: boolean;
}

export interface PrintedLine {
  readonly kind: "cmd" | "out" | "err" | "info";
  readonly text: string;
}

/** UTF-16 units; the oldest lines beyond it are dropped. */
export const MAX_CONSOLE_RECORD = 200_000;

const KINDS: ReadonlySet<unknown> = new Set(["cmd", "out", "err", "info"]);

export function serializeConsole(
  workspaceName: string,
  { dropped, lines, running }: ConsoleRecord,
): string {
  let first = lines.length;
  let room = MAX_CONSOLE_RECORD;
  while (first > 0) {
    room -= lines[first - 1]?.text.length ?? 0;
    if (room < 0) break;
    first--;
  }
  const kept = lines.slice(first).map(({ kind, text }) => ({ kind, text }));
  return JSON.stringify({ workspaceName, dropped: dropped + first, lines: kept, running });
}

/** Null when there is nothing to show of this workspace. */
export function parseConsole(record: string | null, workspaceName: string): ConsoleRecord | null {
  try {
    const stored = JSON.parse(record ?? "");
    if (stored.workspaceName !== workspaceName || !stored.lines.every(isLine)) return null;
    const dropped = Number.isSafeInteger(stored.dropped) ? stored.dropped : 0;
    const { lines, running } = stored;
    return lines.length > 0 ? { dropped, lines, running: running === true } : null;
  } catch {
    return null;
  }
}

function isLine(value: PrintedLine | null): boolean {
  return KINDS.has(value?.kind) && typeof value?.text === "string";
}
