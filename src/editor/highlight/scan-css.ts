/*
 * Cuts a CSS line into coloured tokens in one pass, with no parser behind it. The loop takes
 * spaces and comments itself and asks for a token everywhere else; what is no token goes as one
 * plain sign. Tokens and signs are marked on the scanner, spaces and comments are not, so the last
 * mark is the only look back for telling properties, selectors and values apart. An unclosed
 * comment is the one thing handed on to the next line.
 */
import { AWAL_TEKS } from "../../engine/inti/garis-miring.ts";
import { type LineScanner, matchEnd, quotedEnd, type TokenKind } from "./line-scanner.ts";

const SPACE = /\s+/y;
const COMMENT_END = "*/";
const CLOSING_PARENTHESIS = /\)/g;
const AT_RULE = /@[A-Za-z-]+/y;
const CUSTOM_PROPERTY = /--[\w-]+/y;
const HASH = /#[\w-]+/y;
const COLOUR = /^#(?:[\da-fA-F]{3,4}|[\da-fA-F]{6}|[\da-fA-F]{8})$/;
const CLASS_SELECTOR = /\.[A-Za-z_-][\w-]*/y;
const PSEUDO_CLASS = /:[A-Za-z-]+/y;
const NUMBER = /(?:\d[\d_]*(?:\.\d+)?|\.\d+)(?:[A-Za-z]+|%)?/y;
const IMPORTANT = /!important/y;
const WORD = /-?[A-Za-z_][\w-]*/y;
const COLON_FOLLOWS = /\s*:/y;

/** After one of these a word before a colon is a property, and the colon starts no pseudo-class. */
const BEFORE_PROPERTY = new Set([AWAL_TEKS, "{", ";"]);
/** After one of these a word selects elements. */
const BEFORE_SELECTOR = new Set([AWAL_TEKS, ",", ">", "+", "~", "}"]);

/** Scans the rest of a CSS line. */
export function scanCss(scanner: LineScanner): void {
  const { line } = scanner;
  while (scanner.at < line.length) {
    const { at } = scanner;
    const spaceEnd = matchEnd(SPACE, line, at);
    if (spaceEnd > at) {
      scanner.take(spaceEnd, "plain");
      continue;
    }
    if (line.startsWith("/*", at)) {
      const end = line.indexOf(COMMENT_END, at + 2);
      if (end < 0) {
        scanner.takeRest("comment");
        scanner.leaveOpen("blockComment");
        return;
      }
      scanner.take(end + COMMENT_END.length, "comment");
      continue;
    }
    const token = tokenAt(scanner);
    if (token !== null) {
      scanner.takeOperand(token.end, token.kind);
      continue;
    }
    scanner.take(at + 1, "plain");
    scanner.mark(line.charAt(at));
  }
}

/** The selector, property or value that starts here; `null` for punctuation. */
function tokenAt(scanner: LineScanner): { end: number; kind: TokenKind } | null {
  const { line, at, last } = scanner;
  const match = (pattern: RegExp, kind: TokenKind) => {
    const end = matchEnd(pattern, line, at);
    return end > at ? { end, kind } : null;
  };
  switch (line[at]) {
    case '"':
    case "'":
      return { end: quotedEnd(line, at, line.length), kind: "string" };
    case "@":
      return match(AT_RULE, "keyword");
    case "#": {
      const end = matchEnd(HASH, line, at);
      if (end <= at) return null;
      // The whole name is cut first and then tested: in "color: #fff" the last mark is ":" and
      // three hex digits fit, so it is a number, while "#fff" at the start of a line is a
      // selector.
      const isColour = last === ":" && COLOUR.test(line.slice(at, end));
      return { end, kind: isColour ? "number" : "tag" };
    }
    case ":": {
      const end = BEFORE_PROPERTY.has(last) ? 0 : matchEnd(PSEUDO_CLASS, line, at);
      return end > at ? { end: argumentsEnd(scanner, end), kind: "keyword" } : null;
    }
    case "!":
      return match(IMPORTANT, "keyword");
    case ".":
      // The class pattern wants no digit behind the dot, so ".5em" falls through to the number.
      return match(CLASS_SELECTOR, "tag") ?? match(NUMBER, "number");
    case "-":
      return match(CUSTOM_PROPERTY, "variable") ?? wordAt(scanner);
    default:
      return match(NUMBER, "number") ?? wordAt(scanner);
  }
}

/** Behind the ")" when there are arguments at `from`. */
function argumentsEnd(scanner: LineScanner, from: number): number {
  if (scanner.line[from] !== "(") return from;
  // Without a ")" the search gives -1, the sum is 0 and the name alone is taken. In "a:not(.b)"
  // the name ends at 5 and the ")" is at 8, so the token ends at 9.
  return Math.max(from, scanner.find(CLOSING_PARENTHESIS, from) + 1);
}

function wordAt({ line, at, last }: LineScanner): { end: number; kind: TokenKind } | null {
  const end = matchEnd(WORD, line, at);
  if (end <= at) return null;
  if (BEFORE_PROPERTY.has(last) && matchEnd(COLON_FOLLOWS, line, end) > end) {
    return { end, kind: "key" };
  }
  if (line[end] === "(") return { end, kind: "variable" };
  return { end, kind: BEFORE_SELECTOR.has(last) ? "tag" : "plain" };
}
