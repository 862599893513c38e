/** The console's lines in the form in which they outlive the page. */
import { parseObject } from "../../platform/json.ts";

export interface PrintedLine {
  readonly kind: "cmd" | "out" | "err" | "info";
  readonly text: string;
}

export interface PrintedLines {
  /** How many came before the first of them and are no longer shown. */
  readonly dropped: number;
  readonly lines: readonly PrintedLine[];
}

/** What a load of the page leaves to the next one. */
export interface ConsoleRecord extends PrintedLines {
  readonly workspaceName: string;
  lines: readonly PrintedLine[];
  /** A command was at work. */
  running: boolean;
  /** The folder in which the console stands, as its prompt names it. */
  prompt: string;
}

/** What has come behind these lines. */
export type ConsoleChange = Pick<ConsoleRecord, "lines" | "running" | "prompt">;

/** UTF-16 units; the oldest lines beyond it are dropped. */
export const MAX_CONSOLE_RECORD = 200_000;

const HOME = "~";
const KINDS: ReadonlySet<unknown> = new Set(["cmd", "out", "err", "info"]);

export function serializeConsole(record: ConsoleRecord): string {
  const lines = fittingLines(record.lines);
  const dropped = record.dropped + record.lines.length - lines.length;
  return JSON.stringify({ ...record, dropped, lines });
}

/** Null when it takes a new record to tell it. */
export function consoleChange(change: ConsoleChange): ConsoleChange | null {
  const lines = fittingLines(change.lines);
  return lines.length < change.lines.length ? null : { ...change, lines };
}

/** Null for a damaged record. */
export function parseConsole(whole: string): ConsoleRecord | null {
  const stored = parseObject(whole);
  if (typeof stored?.workspaceName !== "string" || !isLines(stored.lines)) return null;
  const { workspaceName, dropped, lines, running, prompt } = stored;
  return {
    workspaceName,
    dropped: typeof dropped === "number" ? dropped : 0,
    lines,
    running: running === true,
    prompt: typeof prompt === "string" ? prompt : HOME,
  };
}

/** False when the change makes no sense. */
export function applyConsoleChange(record: ConsoleRecord, change: unknown): boolean {
  if (typeof change !== "object" || change === null || !("lines" in change)) return false;
  if (!isLines(change.lines)) return false;
  record.lines = [...record.lines, ...change.lines];
  record.running = "running" in change && change.running === true;
  if ("prompt" in change && typeof change.prompt === "string") record.prompt = change.prompt;
  return true;
}

/** Also takes off whatever else a line carries. */
function fittingLines(lines: readonly PrintedLine[]): PrintedLine[] {
  let first = lines.length;
  let room = MAX_CONSOLE_RECORD;
  while (first > 0) {
    room -= lines[first - 1]?.text.length ?? 0;
    if (room < 0) break;
    first--;
  }
  return lines.slice(first).map(({ kind, text }) => ({ kind, text }));
}

function isLines(value: unknown): value is PrintedLine[] {
  return (
    Array.isArray(value) &&
    value.every((line) => KINDS.has(line?.kind) && typeof line?.text === "string")
  );
}
