/** What a key means to the fields that the text is typed into. */

export type HistoryStep = "undo" | "redo";

export function stepOfKey({
  key,
  ctrlKey,
  metaKey,
  shiftKey,
  altKey,
}: KeyboardEvent): HistoryStep | null {
  if (altKey || ctrlKey === metaKey) return null;
  if (key.toLowerCase() === "z") return shiftKey ? "redo" : "undo";
  return key.toLowerCase() === "y" && !shiftKey ? "redo" : null;
}

/** It writes nothing, and may mean something to the rest of the app. */
export function isCommand({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return ctrlKey || metaKey || altKey || key === "Escape" || /^F\d/.test(key);
}

/** -1 for a page up, 1 for a page down. */
export function pageOfKey({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): number {
  if (ctrlKey || metaKey || altKey) return 0;
  return key === "PageUp" ? -1 : key === "PageDown" ? 1 : 0;
}
