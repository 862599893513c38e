import { diffRange } from "../../workspace/model/changed-range.ts";
import type { Caret } from "./caret.ts";
import { lineStartAt } from "./text-selection.ts";

/** The room that a text takes. */
export interface TextExtent {
  readonly lineCount: number;
  /** Of the longest line, in characters of the monospaced font; rather too many than too few. */
  readonly columns: number;
}

/** In characters. */
export const TAB_SIZE = 2;
/** What other fonts draw, or a tab leaves free, is at most so many characters wide. */
const WIDEST = 2;
const MAY_BE_WIDE = /[^\0-\x08\x0a-\u024f]/;

/** One pass over the text; only lines that could be the longest are looked into. */
export function textExtent(text: string): TextExtent {
  let lineCount = 1;
  let columns = 0;
  let start = 0;
  for (let end = text.indexOf("\n"); end >= 0; end = text.indexOf("\n", start)) {
    columns = widest(text, start, end, columns);
    lineCount++;
    start = end + 1;
  }
  return { lineCount, columns: widest(text, start, text.length, columns) };
}

/** Of a changed text. Looks at the change alone, so a longest line that got shorter keeps its room. */
export function extentAfterEdit(old: TextExtent, before: string, after: string): TextExtent {
  const { a, b, ins } = diffRange(before, after);
  const lineEnd = after.indexOf("\n", a + ins);
  const changed = after.slice(lineStartAt(after, a), lineEnd < 0 ? after.length : lineEnd);
  const gone = textExtent(before.slice(a, b)).lineCount;
  const come = textExtent(after.slice(a, a + ins)).lineCount;
  return {
    lineCount: old.lineCount + come - gone,
    columns: Math.max(old.columns, textExtent(changed).columns),
  };
}

/** How many characters wide the line is up to the caret, with the room that tabs leave free. */
export function columnsBefore(text: string, { offset, col }: Caret): number {
  const [start, ...rest] = text.slice(offset - col + 1, offset).split("\t");
  return rest.reduce(
    (columns, piece) => columns + TAB_SIZE - (columns % TAB_SIZE) + piece.length,
    start.length,
  );
}

function widest(text: string, start: number, end: number, columns: number): number {
  const length = end - start;
  if (length * WIDEST <= columns) return columns;
  return Math.max(columns, MAY_BE_WIDE.test(text.slice(start, end)) ? length * WIDEST : length);
}
