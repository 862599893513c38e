/*
 * Cuts a JSON line into keys, strings, numbers and literals without checking that they form valid
 * JSON. Nothing is left open, so an unclosed string just ends with its line.
 */
import { type LineScanner, matchEnd, quotedEnd } from "./line-scanner.ts";

const COLON_FOLLOWS = /\s*:/y;
const NUMBER = /-?(?:0|[1-9]\d*)(?:\.\d+)?(?:[eE][+-]?\d+)?/y;
const LITERAL = /true|false|null/y;

/** Scans the rest of a JSON line. */
export function scanJson(scanner: LineScanner): void {
  const { line } = scanner;
  while (scanner.at < line.length) {
    const { at } = scanner;
    if (line[at] === '"') {
      const end = quotedEnd(line, at, line.length);
      // Only a colon in the same line makes a string a key, with or without spaces before it.
      scanner.take(end, matchEnd(COLON_FOLLOWS, line, end) > end ? "key" : "string");
      continue;
    }
    const numberEnd = matchEnd(NUMBER, line, at);
    if (numberEnd > at) {
      scanner.take(numberEnd, "number");
      continue;
    }
    const literalEnd = matchEnd(LITERAL, line, at);
    if (literalEnd > at) scanner.take(literalEnd, "keyword");
    else scanner.take(at + 1, "plain");
  }
}
