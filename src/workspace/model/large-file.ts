/**
 * From which size on a file is kept away from the language server and drawn in the simple way, and which one the
 * editor neither opens nor comes to hold.
 */

/** UTF-16 units. */
export const LARGE_FILE_CHARS = 60_000;
export const LARGE_FILE_LINES = 1500;
/** UTF-16 units. With each key browsers lay out the whole line anew, which takes a phone a second for 1 MB. */
export const MAX_LINE_CHARS = 256 * 1024;
/**
 * For marks that pile up on one letter, and for changes of direction in a line, browsers take the square of the time:
 * minutes for a file of 256 KB. No script needs more than a few marks, and Unicode itself stops at 30.
 */
const PILE = /\p{M}{31}/u;
const MAX_TURNS = 5000;
const SHOWN_OF_TANGLE = 1000;
/** Text that runs from right to left, or is made to, up to the next letter or digit of the other direction. */
const TURN =
  /[\u0590-\u08ff\u202b\u202e\u2067\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}](?:[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]|[^\p{L}\p{N}])*/gu;

export function isLargeFileText(text: string): boolean {
  return (
    text.length > LARGE_FILE_CHARS || countLinesUpTo(text, LARGE_FILE_LINES) > LARGE_FILE_LINES
  );
}

/** It is too long, or too tangled for its length. Reads the whole text: for a file that is about to be opened. */
export function hasHugeLine(text: string): boolean {
  return hasTooLongLine(text) || hasTangledLine(text);
}

/** Whoever had the text before in the editor could not open the next one again. Quick enough for each key. */
export function bringsTooLongLine(before: string, after: string): boolean {
  return hasTooLongLine(after) && !hasTooLongLine(before);
}

function hasTooLongLine(text: string): boolean {
  return lineBeyond(text, MAX_LINE_CHARS) !== null;
}

/** Of what is shown as it comes: a text that browsers would not get done with ends early. */
export function withoutTangles(text: string): string {
  return hasTangledLine(text) ? `${text.slice(0, SHOWN_OF_TANGLE)}…` : text;
}

function hasTangledLine(text: string): boolean {
  if (PILE.test(text)) return true;
  // A turn takes two characters at least.
  for (let start: number | null = 0; ; ) {
    start = lineBeyond(text, 2 * MAX_TURNS, start);
    if (start === null) return false;
    const lineFeed = text.indexOf("\n", start);
    const end = lineFeed < 0 ? text.length : lineFeed;
    if ((text.slice(start, end).match(TURN)?.length ?? 0) > MAX_TURNS) return true;
    start = end + 1;
  }
}

/** Where the first line begins that has more characters. Looks at one place for each stretch of that length. */
function lineBeyond(text: string, length: number, from = 0): number | null {
  for (let start = from; text.length - start > length; ) {
    const end = text.lastIndexOf("\n", start + length);
    if (end < start) return start;
    start = end + 1;
  }
  return null;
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
