/** What the console shows. All that is printed in one step reaches the record in one change. */
import { noticeAppDialog } from "../../ui/dialog/queue.ts";
import type { PrintedLines } from "../model/console-record.ts";
import { withoutTangles } from "../model/large-file.ts";
import { type ConsoleLine, getState, publish } from "./state.ts";

/** Lines of the panel, the notice included. */
const MAX_LINES = 800;
/** So many lines may wait for the end of a step … */
const MAX_PENDING = 4000;
/** … and beyond them only the newest are kept. */
const KEPT_PENDING = 1000;
const NOTICE_ID = -1;

let pending: ConsoleLine[] = [];
/** Lines left out since the console was last cleared. */
let dropped = 0;
let isFlushQueued = false;
let lastId = 0;

export function pushConsole(kind: ConsoleLine["kind"], text: string): void {
  pending.push({ id: ++lastId, kind, text: withoutTangles(text) });
  if (pending.length > MAX_PENDING) {
    dropped += pending.length - KEPT_PENDING;
    pending = pending.slice(-KEPT_PENDING);
  }
  if (isFlushQueued) return;
  isFlushQueued = true;
  queueMicrotask(flush);
}

export function pushInfo(text: string): void {
  pushConsole("info", text);
}

/** For what its user has to know though the console may be closed. It stands there as well, to be read again. */
export function warn(title: string, warnings: readonly string[]): void {
  if (warnings.length === 0) return;
  for (const warning of warnings) pushInfo(warning);
  noticeAppDialog(title, warnings.join("\n\n"));
}

/** Also of a line that waits for the end of the step. */
export function lastLineId(): number {
  return lastId;
}

export function clearConsole(): void {
  pending = [];
  dropped = 0;
  if (getState().consoleLines.length > 0) publish({ consoleLines: [] });
}

export function printedLines(): PrintedLines {
  return { dropped, lines: getState().consoleLines.filter(({ id }) => id !== NOTICE_ID) };
}

/** Lines of an earlier load of the page; new ones come behind them. */
export function restoreLines(printed: PrintedLines): void {
  dropped += printed.dropped;
  for (const { kind, text } of printed.lines) pushConsole(kind, text);
}

function flush(): void {
  isFlushQueued = false;
  if (pending.length === 0) return;
  let lines = getState().consoleLines.filter(({ id }) => id !== NOTICE_ID);
  lines.push(...pending);
  pending = [];
  if (dropped > 0 || lines.length > MAX_LINES) {
    const kept = lines.slice(-(MAX_LINES - 1));
    dropped += lines.length - kept.length;
    const text = `… ${dropped} baris awal tidak ditampilkan (batas ${MAX_LINES} baris panel)`;
    lines = [{ id: NOTICE_ID, kind: "info", text }, ...kept];
  }
  publish({ consoleLines: lines });
}
