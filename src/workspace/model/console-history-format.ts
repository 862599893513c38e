/** The command lines that the console's arrow keys bring back, oldest first, and their stored form. */

export const MAX_CONSOLE_HISTORY = 200;
/** In UTF-16 units; a longer line is not kept. */
export const MAX_CONSOLE_HISTORY_ENTRY = 1000;

/** Drops what is no usable line, and each line that equals the one kept before it. */
export function normalizeConsoleHistory(value: unknown): string[] {
  if (!Array.isArray(value)) return [];
  const kept: string[] = [];
  for (const entry of value) {
    if (isUsable(entry) && entry !== kept[kept.length - 1]) kept.push(entry);
  }
  return kept.slice(-MAX_CONSOLE_HISTORY);
}

export function parseConsoleHistory(text: string | null): string[] {
  try {
    return normalizeConsoleHistory(JSON.parse(text ?? ""));
  } catch {
    return [];
  }
}

export function serializeConsoleHistory(history: readonly string[]): string {
  return JSON.stringify(normalizeConsoleHistory(history));
}

function isUsable(entry: unknown): entry is string {
  return (
    typeof entry === "string" && entry.trim() !== "" && entry.length <= MAX_CONSOLE_HISTORY_ENTRY
  );
}
