/** What a key means to the fields that the text is typed into. */
import { offsetForLineColumn } from "../../workspace/model/text-position.ts";
import { type CaretRecord, cursorForOffset } from "../text/caret.ts";
import type { TextSelection } from "../text/text-selection.ts";
import type { LineRange } from "./text-window.ts";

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

interface PageKey {
  readonly direction: number;
  readonly isSelecting: boolean;
  /** The selection's start is the end that the user moves. */
  readonly wasBackward: boolean;
  readonly inView: LineRange;
}

/** The surface scrolls by `lines`; the caret goes along, and so stays where it is on the screen. */
export function turnPage(
  text: string,
  { selection, caret }: { readonly selection: TextSelection; readonly caret: CaretRecord },
  { direction, isSelecting, wasBackward, inView }: PageKey,
): { lines: number; selection: TextSelection; isBackward: boolean } {
  const [moved, fixed] = wasBackward
    ? [selection.start, selection.end]
    : [selection.end, selection.start];
  const { line, col } = cursorForOffset(text, moved, caret);
  const lines = direction * Math.max(1, inView.last - inView.first - 2);
  const { offset } = offsetForLineColumn(text, Math.max(1, line + lines), col);
  const anchor = isSelecting ? fixed : offset;
  return {
    lines,
    selection: { start: Math.min(anchor, offset), end: Math.max(anchor, offset) },
    isBackward: offset < anchor,
  };
}
