/** Keeps the console's command history over restarts. One for the whole app, whatever the project. */
import { readKeptRecord } from "../../../platform/kept-record.ts";
import { keyValue } from "../../../platform/key-value.ts";
import {
  parseConsoleHistory,
  serializeConsoleHistory,
} from "../../model/console-history-format.ts";

const STORAGE_KEY = "kawung-ide.console-history.v1";

export async function loadConsoleHistory(): Promise<string[]> {
  try {
    return (
      (await readKeptRecord(STORAGE_KEY, "Riwayat perintah Konsol", parseConsoleHistory)) ?? []
    );
  } catch {
    return [];
  }
}

/** In the background: a failure costs recalled lines, never a command. */
export function saveConsoleHistory(history: readonly string[]): void {
  keyValue.set(STORAGE_KEY, serializeConsoleHistory(history)).catch(() => {});
}

export function clearConsoleHistory(): void {
  keyValue.remove(STORAGE_KEY).catch(() => {});
}
