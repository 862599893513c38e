/**
 * Where the user goes on in a text that was changed under him: by a new name, by the formatter, by
 * somebody else. What he types next must take away nothing but what he has selected himself.
 */
import { diffRange } from "../../workspace/model/changed-range.ts";
import { clampOffset, lineStartAt, selectedRange, type TextSelection } from "./text-selection.ts";

/** The character that a place goes with, when something comes between the two around it. */
type Side = "previous" | "next";

const WORD_OR_SIGN = /[\p{L}\p{N}_$]+|\s+|\S/gu;

/** What was selected, wherever it stands now, or else a bare caret where the selection ended. */
export function selectionAfterChange(
  before: string,
  after: string,
  selection: TextSelection,
): TextSelection {
  const { low, high } = selectedRange(before, selection);
  if (low < high) {
    const start = offsetAfterChange(before, after, low, "next");
    // A line feed at the end goes with its own line, not with the next one.
    const feed = before[high - 1] === "\n" ? 1 : 0;
    const end = offsetAfterChange(before, after, high - feed, "previous") + feed;
    if (after.slice(start, end) === before.slice(low, high)) return { start, end };
  }
  const side = isBlank(before, high - 1) ? "next" : "previous";
  const caret = clampOffset(after, offsetAfterChange(before, after, high, side));
  return { start: caret, end: caret };
}

/** Looks only at the lines from the first difference to the last. */
function offsetAfterChange(before: string, after: string, offset: number, side: Side): number {
  const { a, b, ins } = diffRange(before, after);
  // With the line above: it may be the one that is left of several empty ones.
  const start = lineStartAt(before, Math.max(lineStartAt(before, a) - 1, 0));
  const lineFeed = before.indexOf("\n", b);
  const end = lineFeed < 0 ? before.length : lineFeed;
  const growth = ins - (b - a);
  if (offset < start) return offset;
  if (offset > end) return offset + growth;
  const old = before.slice(start, end);
  const now = after.slice(start, end + growth);
  const isOnlyLaidOut = withoutBlanks(old) === withoutBlanks(now);
  const follow = isOnlyLaidOut ? followAmongBlanks : followByLine;
  return start + follow(old, now, offset - start, side);
}

/** Only blanks differ, as a formatter leaves it: the caret stays between the same two characters. */
function followAmongBlanks(old: string, now: string, offset: number, side: Side): number {
  const left = old.slice(0, offset);
  const [gapStart, gapEnd] = gapAfter(now, withoutBlanks(left).length);
  if (side === "next" && !isBlank(old, offset)) return gapEnd;
  // Whoever was about to write at the end of a line, or on an empty one, is not put in front of the "}" below.
  const lineFeed = /^[^\S\n]*\n/.test(old.slice(offset)) ? now.lastIndexOf("\n", gapEnd - 1) : -1;
  const last = lineFeed < gapStart ? gapEnd : lineFeed;
  return Math.min(gapStart + left.length - left.trimEnd().length, last);
}

/** The blanks between the n-th character that is none and the next. */
function gapAfter(text: string, n: number): [number, number] {
  let start = 0;
  for (let solid = 0; solid < n; start++) if (!isBlank(text, start)) solid++;
  let end = start;
  while (end < text.length && isBlank(text, end)) end++;
  return [start, end];
}

function followByLine(old: string, now: string, offset: number, side: Side): number {
  const oldLines = old.split("\n");
  const lines = now.split("\n");
  const oldStart = lineStartAt(old, offset);
  const oldLine = old.slice(0, oldStart).split("\n").length - 1;
  const line = lineAfterChange(oldLines, lines, oldLine);
  const start = lines.slice(0, line).reduce((sum, { length }) => sum + length + 1, 0);
  return start + followByWord(oldLines[oldLine], lines[line], offset - oldStart, side);
}

/**
 * A line that stands once in both texts is the same one, also where it was moved to. Any other is as far
 * as before from the nearest of those, or from the edge of the change.
 */
function lineAfterChange(old: readonly string[], lines: readonly string[], line: number): number {
  const oldPlaces = placesOfLines(old);
  const places = placesOfLines(lines);
  const shift = (neighbour: number): number | undefined => {
    if (neighbour < 0) return 0;
    if (neighbour >= old.length) return lines.length - old.length;
    const text = old[neighbour].trim();
    const place = places.get(text);
    return oldPlaces.get(text) === neighbour && place !== undefined && place >= 0
      ? place - neighbour
      : undefined;
  };
  let distance = 0;
  let found = shift(line);
  while (found === undefined) {
    distance++;
    found = shift(line - distance) ?? shift(line + distance);
  }
  return Math.min(Math.max(line + found, 0), lines.length - 1);
}

/** Without their indentation; -1 for a line that stands there twice, and none for an empty one. */
function placesOfLines(lines: readonly string[]): ReadonlyMap<string, number> {
  const places = new Map<string, number>();
  lines.forEach((line, place) => {
    const text = line.trim();
    if (text !== "") places.set(text, places.has(text) ? -1 : place);
  });
  return places;
}

/**
 * After a new name the line has the same signs as before, and as many words: the caret stays at its own, and goes behind
 * what has taken its place. In any other line it goes behind the change that it stood in.
 */
function followByWord(old: string, now: string, offset: number, side: Side): number {
  const words = old.match(WORD_OR_SIGN) ?? [];
  const newWords = now.match(WORD_OR_SIGN) ?? [];
  const isRenamed =
    words.length === newWords.length &&
    words.every((word, i) => word === newWords[i] || /[\p{L}\p{N}_$\s]/u.test(word));
  if (!isRenamed) return followByChange(old, now, offset);
  const at = side === "previous" ? offset - 1 : offset;
  let start = 0;
  let newStart = 0;
  for (const [i, word] of words.entries()) {
    if (at < start + word.length) {
      const inWord = offset - start;
      const isBehind = inWord === word.length;
      return newStart + (isBehind ? newWords[i].length : followByChange(word, newWords[i], inWord));
    }
    start += word.length;
    newStart += newWords[i].length;
  }
  return newStart;
}

function followByChange(old: string, now: string, offset: number): number {
  const { a, b, ins } = diffRange(old, now);
  // Where a ";" was missing at the end of his line, he goes on behind it.
  const isBefore = offset < a || (offset === a && (a < b || a === 0));
  return isBefore ? offset : Math.max(offset, b) + ins - (b - a);
}

/** True also before the text's start and behind its end. */
function isBlank(text: string, at: number): boolean {
  return text.charAt(at).trim() === "";
}

function withoutBlanks(text: string): string {
  return text.replace(/\s+/g, "");
}
