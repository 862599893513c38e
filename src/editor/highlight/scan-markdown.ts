/*
 * Colours a Markdown line, first by how it starts and then, if it is no fence, heading or quote,
 * piece by piece. Code, strong text and links are tried in that order at each stop, and the rest
 * is plain up to the next sign that may open one. Fenced blocks are the only construct that goes
 * on over lines.
 */
import { type LineScanner, matchEnd } from "./line-scanner.ts";

const FENCE = /\s{0,3}(?:```|~~~)/y;
/**
 * Only spaces may follow here, so "```ts" opens a block but does not close one.
 */
const CLOSING_FENCE = /\s{0,3}(?:```|~~~)\s*$/y;
const HEADING = /#{1,6}\s/y;
const QUOTE = /\s*>/y;
const LIST_MARKER = /\s*(?:[-*+]|\d+[.)])\s/y;

const INLINE_CODE = /`[^`]+`/y;
const TWO_STARS = /\*\*/g;
const TWO_UNDERSCORES = /__/g;
const CLOSING_BRACKET = /\]/g;
const TARGET_END = /[)\s]/g;
const TEXT_END = /[`*[]/g;

/** Scans the rest of a Markdown line that is not in a fenced block. */
export function scanMarkdown(scanner: LineScanner): void {
  const { line, at } = scanner;
  if (matchEnd(FENCE, line, at) > at) {
    scanner.takeRest("string");
    scanner.leaveOpen("markdownFence");
  } else if (matchEnd(HEADING, line, at) > at) {
    scanner.takeRest("heading");
  } else if (matchEnd(QUOTE, line, at) > at) {
    scanner.takeRest("comment");
  } else {
    // Without a list marker the match gives 0, the maximum is the current position and nothing is
    // taken.
    scanner.take(Math.max(at, matchEnd(LIST_MARKER, line, at)), "tag");
    while (scanner.at < line.length) scanInline(scanner);
  }
}

/** Scans a line in a fenced block; either fence closes it. */
export function scanFencedLine(scanner: LineScanner): void {
  if (matchEnd(CLOSING_FENCE, scanner.line, 0) > 0) {
    scanner.takeRest("string");
  } else {
    scanner.takeRest("plain");
    scanner.leaveOpen("markdownFence");
  }
}

function scanInline(scanner: LineScanner): void {
  const { line, at } = scanner;
  const codeEnd = matchEnd(INLINE_CODE, line, at);
  const strongEnd = codeEnd > at ? 0 : findStrongEnd(scanner);
  if (codeEnd > at) {
    scanner.take(codeEnd, "string");
  } else if (strongEnd > at) {
    scanner.take(strongEnd, "heading");
  } else if (!scanLink(scanner)) {
    // Starting one further on turns a sign that opened nothing into text and keeps the loop
    // moving.
    const textEnd = scanner.find(TEXT_END, at + 1);
    scanner.take(textEnd < 0 ? line.length : textEnd, "plain");
  }
}

/** Behind "**…**" or "__…__" with no space at its start; 0 when there is none. */
function findStrongEnd(scanner: LineScanner): number {
  const { line, at } = scanner;
  const isStars = line.startsWith("**", at);
  if (!isStars && !line.startsWith("__", at)) return 0;
  if (/\s/.test(line.charAt(at + 2))) return 0;
  const end = scanner.find(isStars ? TWO_STARS : TWO_UNDERSCORES, at + 2);
  return end < 0 ? 0 : end + 2;
}

/** A link "[text](target)" or an image, which has "!" in front. */
function scanLink(scanner: LineScanner): boolean {
  const { line, at } = scanner;
  const bracket = line[at] === "!" ? at + 1 : at;
  if (line[bracket] !== "[") return false;
  const textEnd = scanner.find(CLOSING_BRACKET, bracket + 1);
  if (textEnd < 0 || line[textEnd + 1] !== "(") return false;
  const target = textEnd + 2;
  const targetEnd = scanner.find(TARGET_END, target);
  // This turns down a missing or empty target and one with a space in it. In "[a](b)" the target
  // starts at 4 and ends at 5, so the key is 0 to 3 and the string 3 to 6. Nothing is taken before
  // this point, so a failed link can still become text.
  if (targetEnd <= target || line[targetEnd] !== ")") return false;
  scanner.take(textEnd + 1, "key");
  scanner.take(targetEnd + 1, "string");
  return true;
}
