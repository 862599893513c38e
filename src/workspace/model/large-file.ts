/**
 * From which size on a file is kept away from the language server and drawn in the simple way, and which one the
 * editor neither opens nor comes to hold.
 */

/** UTF-16 units. */
export const LARGE_FILE_CHARS = 60_000;
export const LARGE_FILE_LINES = 1500;
/** UTF-16 units. With each key browsers lay out the whole line anew, which takes a phone a second for 1 MB. */
export const MAX_LINE_CHARS = 256 * 1024;

export function isLargeFileText(text: string): boolean {
  return (
    text.length > LARGE_FILE_CHARS || countLinesUpTo(text, LARGE_FILE_LINES) > LARGE_FILE_LINES
  );
}

/** Looks at one place for each stretch of the longest line's length. */
export function hasHugeLine(text: string): boolean {
  for (let start = 0; text.length - start > MAX_LINE_CHARS; ) {
    const end = text.lastIndexOf("\n", start + MAX_LINE_CHARS);
    if (end < start) return true;
    start = end + 1;
  }
  return false;
}

/** Whoever had the text before in the editor could not open the next one again. */
export function bringsHugeLine(before: string, after: string): boolean {
  return hasHugeLine(after) && !hasHugeLine(before);
}

/** A line feed at the end starts one more, empty line. */
export function countLines(text: string): number {
  return countLinesUpTo(text, Number.POSITIVE_INFINITY);
}

/** Stops counting as soon as there are more lines than the limit. */
export function countLinesUpTo(text: string, limit: number): number {
  let lines = 1;
  for (let at = text.indexOf("\n"); at >= 0 && lines <= limit; at = text.indexOf("\n", at + 1)) {
    lines++;
  }
  return lines;
}
