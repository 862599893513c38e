// Two questions about code can only be answered by reading ahead: where a "${" expression ends, and
// whether a "/" starts a regular expression. The answers for all offsets of a line are found in one
// pass from its end, so a line full of openers that nothing closes costs no more than another.

const NONE = -1;
const BACKTICK = "`";

/**
 * For each offset, the "}" that closes an expression of a template literal whose text goes on
 * there; the line's length when none does. Quoted texts are skipped.
 */
export function findExpressionEnds(line: string): Int32Array {
  const { length } = line;
  const closers = new Map(['"', "'", BACKTICK].map((quote) => [quote, findClosers(line, quote)]));
  const ends = new Int32Array(length + 2).fill(length);
  for (let at = length - 1; at >= 0; at--) {
    const character = line[at];
    if (character === "}") {
      ends[at] = at;
      continue;
    }
    const close = character === "{" ? ends[at + 1] : closers.get(character)?.[at + 1];
    ends[at] = ends[close === undefined ? at + 1 : close + 1];
  }
  return ends;
}

/** For each offset in a quoted text, its closing quote; the line's length when there is none. */
function findClosers(line: string, quote: string): Int32Array {
  const { length } = line;
  const closers = new Int32Array(length + 2).fill(length);
  for (let at = length - 1; at >= 0; at--) {
    if (line[at] === quote) closers[at] = at;
    else closers[at] = closers[line[at] === "\\" ? at + 2 : at + 1];
  }
  return closers;
}

/**
 * For each offset, the offset behind the "/" that closes a regular expression whose text goes on
 * there, or -1. A "/" between brackets does not close it; a "[" that leads to no end is an ordinary
 * character, and so is a backslash between brackets that would escape the only "]".
 */
export function findRegexEnds(line: string): Int32Array {
  const { length } = line;
  const ends = new Int32Array(length + 2).fill(NONE);
  /** The same for offsets between brackets. */
  const endsInBrackets = new Int32Array(length + 2).fill(NONE);
  for (let at = length - 1; at >= 0; at--) {
    const isEscape = line[at] === "\\" && at + 1 < length;
    const character = line[at];
    if (character === "/") ends[at] = at + 1;
    else if (character === "\\") ends[at] = isEscape ? ends[at + 2] : NONE;
    else if (character === "[") ends[at] = firstEnd(endsInBrackets[at + 1], ends[at + 1]);
    else if (character !== "\n") ends[at] = ends[at + 1];

    if (character === "]") endsInBrackets[at] = ends[at + 1];
    else if (isEscape)
      endsInBrackets[at] = firstEnd(endsInBrackets[at + 2], endsInBrackets[at + 1]);
    else endsInBrackets[at] = endsInBrackets[at + 1];
  }
  return ends;
}

function firstEnd(preferred: number, other: number): number {
  return preferred === NONE ? other : preferred;
}
