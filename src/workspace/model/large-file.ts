/** From which size on a file is kept away from the language server and drawn in the simple way. */

/** UTF-16 units. */
export const LARGE_FILE_CHARS = 60_000;
export const LARGE_FILE_LINES = 1500;

export function isLargeFileText(text: string): boolean {
  return (
    text.length > LARGE_FILE_CHARS || countLinesUpTo(text, LARGE_FILE_LINES) > LARGE_FILE_LINES
  );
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
