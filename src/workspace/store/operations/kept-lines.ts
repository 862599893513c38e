/** Keeps the console's lines for the next load of the page. */
import {
  applyConsoleChange,
  type ConsoleChange,
  type ConsoleRecord,
  consoleChange,
  parseConsole,
  serializeConsole,
} from "../../model/console-record.ts";
import { printedLines, pushInfo, restoreLines } from "../console-lines.ts";
import { GrowingRecord } from "../records/growing-record.ts";
import { getState, publish } from "../state.ts";

const record = new GrowingRecord<ConsoleChange>(
  "kawung-ide.console-lines.v1",
  "Baris Konsol",
  () => {
    const { workspaceName, running, prompt } = getState();
    return serializeConsole({ workspaceName, ...printedLines(), running, prompt });
  },
);
/** The last line of which the record tells. */
let toldId: number | undefined;

/** Null without any, and when storage cannot be read. */
export function loadLines(): Promise<ConsoleRecord | null> {
  return record.read(parseConsole, applyConsoleChange).catch(() => null);
}

/** Gives the texts of the lines that are shown again. */
export function restoreConsole(stored: ConsoleRecord | null, workspaceName: string): Set<string> {
  if (stored?.workspaceName !== workspaceName) return new Set();
  restoreLines(stored);
  // The shell begins there, if the folder still exists.
  publish({ prompt: stored.prompt });
  if (stored.running) pushInfo("■ Perintah ini berakhir karena aplikasi dimuat ulang.");
  return new Set(stored.lines.map(({ text }) => text));
}

export function storeLines(): void {
  const { consoleLines, running, prompt } = getState();
  const told = consoleLines.findIndex(({ id }) => id === toldId);
  toldId = consoleLines.at(-1)?.id;
  const change =
    told === -1 ? null : consoleChange({ lines: consoleLines.slice(told + 1), running, prompt });
  if (change === null) record.outdate();
  void record.add(change ? [change] : []);
}

export function clearLines(): void {
  void record.remove();
}
