import { diffRange } from "../../workspace/model/changed-range.ts";
import { clampOffset, type TextSelection } from "./text-selection.ts";

/** Lines and columns count from 1, the offset from 0; columns and offsets count UTF-16 units. */
export interface Caret {
  readonly line: number;
  readonly col: number;
  readonly offset: number;
}

/** A caret and the text that it was found in, from which the next one is found. */
export interface CaretRecord extends Caret {
  readonly text: string;
}

export const TEXT_START: Caret = { line: 1, col: 1, offset: 0 };

/**
 * Where an offset stands. From a caret nearby this takes time by the distance, not by the offset; the
 * text may have changed since, before or behind that caret.
 */
export function cursorForOffset(
  text: string,
  offset: number,
  previous?: CaretRecord | null,
): Caret {
  const wanted = clampOffset(text, offset);
  if (!previous || !isUsable(previous)) return moved(text, TEXT_START, wanted);
  if (previous.text === text) return moved(text, previous, wanted);
  // Only what both texts start with lets a place of one be a place of the other.
  const shared = diffRange(previous.text, text).a;
  const anchor = previous.offset <= shared ? previous : moved(previous.text, previous, shared);
  return moved(text, anchor, wanted);
}

/** Where the caret stands after the selection was replaced by whatever makes the new text so long. */
export function predictedCursorOffset(
  before: string,
  after: string,
  selection: TextSelection,
): number {
  const start = clampOffset(before, selection.start);
  const end = Math.max(start, clampOffset(before, selection.end));
  return clampOffset(after, start + after.length - (before.length - (end - start)));
}

function isUsable({ text, offset, line, col }: CaretRecord): boolean {
  return offset >= 0 && offset <= text.length && line >= 1 && col >= 1;
}

/** Walks through the line feeds between two places of one text. */
function moved(text: string, from: Caret, offset: number): Caret {
  const low = Math.min(from.offset, offset);
  const high = Math.max(from.offset, offset);
  let lineFeeds = 0;
  let last = -1;
  for (let at = text.indexOf("\n", low); at >= 0 && at < high; at = text.indexOf("\n", at + 1)) {
    lineFeeds++;
    last = at;
  }
  if (lineFeeds === 0) return { line: from.line, col: from.col + offset - from.offset, offset };
  if (offset === high) return { line: from.line + lineFeeds, col: offset - last, offset };
  const lineStart = offset === 0 ? 0 : text.lastIndexOf("\n", offset - 1) + 1;
  return { line: from.line - lineFeeds, col: offset - lineStart + 1, offset };
}
