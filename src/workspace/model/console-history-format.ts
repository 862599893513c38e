/** The command lines that the console's arrow keys bring back, oldest first, and their stored form. */
import { layakDiingat, MAKS_RIWAYAT } from "../../host/shell/riwayat.ts";
import { parseJson } from "../../platform/json.ts";

/** Drops what is no usable line, and each line that equals the one kept before it. */
export function normalizeConsoleHistory(value: unknown): string[] {
  if (!Array.isArray(value)) return [];
  const kept: string[] = [];
  for (const entry of value) {
    if (layakDiingat(entry, kept.at(-1))) kept.push(entry);
  }
  return kept.slice(-MAKS_RIWAYAT);
}

/** Null for a damaged record. */
export function parseConsoleHistory(text: string): string[] | null {
  const stored = parseJson(text);
  return Array.isArray(stored) ? normalizeConsoleHistory(stored) : null;
}

export function serializeConsoleHistory(history: readonly string[]): string {
  return JSON.stringify(normalizeConsoleHistory(history));
}
