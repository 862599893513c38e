/*
 * Cuts an HTML line into comments, tags with their attributes, character references and plain
 * text. The attributes go through the tag scan that Kawung code uses too, and the loop goes on
 * behind the tag's ">".
 */
import { type LineScanner, matchEnd } from "./line-scanner.ts";
import { JAVASCRIPT, scanCode, scanTagAttrs } from "./scan-code.ts";

const TAG = /<\/?[A-Za-z][A-Za-z0-9-]*|<!doctype/iy;
const CHARACTER_REFERENCE = /&(?:[A-Za-z][A-Za-z0-9]+|#\d+|#x[\da-fA-F]+);/y;
const COMMENT_START = "<!--";
const COMMENT_END = "-->";

/** Scans the rest of an HTML line. Scripts and styles in it are text like any other. */
export function scanHtml(scanner: LineScanner): void {
  const { line } = scanner;
  while (scanner.at < line.length) {
    const { at } = scanner;
    if (line.startsWith(COMMENT_START, at)) {
      const end = line.indexOf(COMMENT_END, at + COMMENT_START.length);
      if (end < 0) {
        scanner.takeRest("comment");
        scanner.leaveOpen("htmlComment");
        return;
      }
      scanner.take(end + COMMENT_END.length, "comment");
      continue;
    }
    const tagEnd = matchEnd(TAG, line, at);
    if (tagEnd > at) {
      scanner.take(tagEnd, "tag");
      scanHtmlAttrs(scanner);
      continue;
    }
    const referenceEnd = matchEnd(CHARACTER_REFERENCE, line, at);
    if (referenceEnd > at) {
      scanner.take(referenceEnd, "number");
      continue;
    }
    // Searching behind the current character makes sure that the loop moves on, even from a "<"
    // that starts no tag, as in "a < b".
    const next = line.indexOf("<", at + 1);
    scanner.take(next < 0 ? line.length : next, "plain");
  }
}

/** Interpolations among the attributes hold JavaScript. */
export function scanHtmlAttrs(scanner: LineScanner): void {
  const { length } = scanner.line;
  // False means that an interpolation has no end in this line, so the rest is its code. The state
  // "tag" is already set by then, and nothing opened in that code replaces it.
  if (!scanTagAttrs(scanner, JAVASCRIPT, length)) scanCode(scanner, JAVASCRIPT, length);
}
