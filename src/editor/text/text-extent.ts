/** The room that a text takes. */
export interface TextExtent {
  readonly lineCount: number;
  /** Of the longest line, in characters of the monospaced font; rather too many than too few. */
  readonly columns: number;
}

/** What other fonts draw, or a tab leaves free, is at most this many characters wide. */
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

function widest(text: string, start: number, end: number, columns: number): number {
  const length = end - start;
  if (length * WIDEST <= columns) return columns;
  return Math.max(columns, MAY_BE_WIDE.test(text.slice(start, end)) ? length * WIDEST : length);
}
