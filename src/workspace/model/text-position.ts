/** Where a line and column stand in a text. Columns and offsets count UTF-16 units. */

export interface TextPosition {
  offset: number;
  /** Counts from 1. */
  line: number;
  /** Counts from 1. */
  column: number;
}

/** What the text doesn't have becomes the nearest place that it has. Takes time up to the line. */
export function offsetForLineColumn(
  text: string,
  line: number,
  column: number | null,
): TextPosition {
  const wantedLine = atLeastOne(line);
  let lineStart = 0;
  let foundLine = 1;
  let lineEnd = text.indexOf("\n");
  while (foundLine < wantedLine && lineEnd >= 0) {
    lineStart = lineEnd + 1;
    foundLine++;
    lineEnd = text.indexOf("\n", lineStart);
  }
  const lineLength = (lineEnd < 0 ? text.length : lineEnd) - lineStart;
  const foundColumn = Math.min(atLeastOne(column ?? 1), lineLength + 1);
  return { offset: lineStart + foundColumn - 1, line: foundLine, column: foundColumn };
}

function atLeastOne(value: number): number {
  return Math.max(1, Math.floor(value) || 1);
}
