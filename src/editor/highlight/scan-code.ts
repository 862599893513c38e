import {
  AWAL_TEKS,
  bolehRegexSesudah,
  KATA_JS,
  KATA_KAWUNG,
  type KataPenentu,
  NILAI,
} from "../../engine/inti/garis-miring.ts";
import { bacaRegexBila } from "../../engine/inti/regex.ts";
import { findExpressionEnds, findRegexEnds } from "./code-lookahead.ts";
import { JAVASCRIPT_KEYWORDS, KAWUNG_KEYWORDS } from "./highlight-keywords.ts";
import { type LineScanner, matchEnd, quotedEnd } from "./line-scanner.ts";

// Kawung and JavaScript. A scan covers a region of the line: the rest of it, the inside of a "${" in
// a template literal, or the inside of "{{" and "}}". What is not closed in its region ends with it.
//
// Nothing here nests deeper than three scans, whatever the line holds. A construct that runs to the
// end of its region has nothing behind it, so the scan that met it just goes on; and between "{{" and
// the first "}}" there is no second pair.

/** What the two code languages differ in. */
export type CodeLanguage = {
  readonly keywords: ReadonlySet<string>;
  /** Kawung has "{{ … }}" and tags in its code. */
  readonly hasMarkup: boolean;
  /** The words that tell regular expressions from divisions. A Kawung file may hold JavaScript too. */
  readonly slashWords: readonly KataPenentu[];
};

export const KAWUNG: CodeLanguage = {
  keywords: new Set(KAWUNG_KEYWORDS),
  hasMarkup: true,
  slashWords: [KATA_KAWUNG, KATA_JS],
};
export const JAVASCRIPT: CodeLanguage = {
  keywords: new Set(JAVASCRIPT_KEYWORDS),
  hasMarkup: false,
  slashWords: [KATA_JS],
};

/** After these a "<" starts a tag, and after the others it compares. */
const BEFORE_TAG = new Set([AWAL_TEKS, ..."{([=:,;>?&|", "kembalikan"]);

const NUMBER =
  /0[xX][\da-fA-F_]+n?|0[bB][01_]+n?|0[oO][0-7_]+n?|(?:\.\d[\d_]*|\d[\d_]*(?:\.\d[\d_]*)?)(?:[eE][+-]?\d+)?n?/y;
const NAME = /[\p{L}_$][\p{L}\p{N}_$]*/uy;
const REST_OF_NAME = /[\p{L}\p{N}_$]+/uy;
const PRIVATE_NAME = /#[\p{L}_$][\p{L}\p{N}_$]*/uy;
const SPACE = /\s/y;
const TAG_NAME = /<\/?[A-Za-z][A-Za-z0-9-]*/y;
const ATTRIBUTE_NAME = /[A-Za-z_:][\w:.-]*/y;
const COMMENT_END = /\*\//g;
const INTERPOLATION_END = /\}\}/g;

/** Classes of the ASCII characters. From `NAME_START` on they can stand inside a name. */
const SPACES = 1;
const NAME_START = 2;
const DIGIT = 3;
const CLASSES = new Uint8Array(128);
for (let code = 0; code < 128; code++) {
  const character = String.fromCharCode(code);
  if (/\s/.test(character)) CLASSES[code] = SPACES;
  else if (/[A-Za-z_$]/.test(character)) CLASSES[code] = NAME_START;
  else if (/\d/.test(character)) CLASSES[code] = DIGIT;
}

/** Scans the code up to `to`. */
export function scanCode(scanner: LineScanner, language: CodeLanguage, to: number): void {
  const { line } = scanner;
  /** Set while the inside of an interpolation is read that ends only with the region. */
  let inInterpolation = false;
  while (scanner.at < to) {
    const { at } = scanner;
    const code = line.charCodeAt(at);
    const kind = code < 128 ? CLASSES[code] : 0;
    if (kind === SPACES) {
      scanner.take(at + 1, "plain");
      continue;
    }
    if (kind === NAME_START) {
      scanName(scanner, language, asciiNameEnd(line, at + 1));
      continue;
    }
    if (kind === DIGIT) {
      scanner.takeOperand(matchEnd(NUMBER, line, at), "number");
      continue;
    }
    switch (line[at]) {
      case "/":
        if (scanComment(scanner, to) || scanRegex(scanner, language, to)) continue;
        break;
      case '"':
      case "'":
        scanner.takeOperand(quotedEnd(line, at, to), "string");
        continue;
      case "`":
        if (to < line.length) {
          scanner.takeOperand(quotedEnd(line, at, to), "string");
        } else {
          scanner.take(at + 1, "string");
          scanTemplate(scanner, language);
        }
        continue;
      case "{":
        if (!language.hasMarkup || line[at + 1] !== "{") break;
        if (!scanInterpolation(scanner, language, to)) inInterpolation = true;
        continue;
      case "<": {
        const end = language.hasMarkup && canStartTag(scanner) ? matchEnd(TAG_NAME, line, at) : 0;
        if (end <= at) break;
        scanner.take(end, "tag");
        if (!scanTagAttrs(scanner, language, to)) inInterpolation = true;
        continue;
      }
      case ".": {
        const end = matchEnd(NUMBER, line, at);
        if (end <= at) break;
        scanner.takeOperand(end, "number");
        continue;
      }
      case "#": {
        const end = matchEnd(PRIVATE_NAME, line, at);
        if (end <= at) break;
        scanner.takeOperand(end, "key");
        continue;
      }
    }
    if (code >= 128 && scanOtherScript(scanner, language)) continue;
    scanner.take(at + 1, "plain");
    scanner.mark(line.charAt(at));
  }
  if (inInterpolation) scanner.mark(NILAI);
}

/** Scans the text of a template literal, which is at the top level and may go on in the next line. */
export function scanTemplate(scanner: LineScanner, language: CodeLanguage): void {
  const { line } = scanner;
  let at = scanner.at;
  while (at < line.length) {
    const character = line[at];
    if (character === "`") {
      scanner.takeOperand(at + 1, "string");
      return;
    }
    if (character === "$" && line[at + 1] === "{") {
      scanner.take(at, "string");
      scanner.take(at + 2, "tag");
      scanner.expressionEnds ??= findExpressionEnds(line);
      const end = scanner.expressionEnds[at + 2];
      // Then the expression has the rest of the line, which the caller scans as code.
      if (end === line.length) {
        scanner.leaveOpen("template");
        return;
      }
      scanCode(scanner, language, end);
      scanner.take(end + 1, "tag");
      at = end;
    }
    at += character === "\\" ? 2 : 1;
  }
  scanner.takeRest("string");
  scanner.leaveOpen("template");
}

/**
 * Scans the attributes of a tag, through its ">". False when an interpolation among them ends only
 * with the region: its inside is what follows up to `to`.
 */
export function scanTagAttrs(scanner: LineScanner, language: CodeLanguage, to: number): boolean {
  const { line } = scanner;
  let afterEquals = false;
  while (scanner.at < to) {
    const { at } = scanner;
    const character = line[at];
    if (character === ">" || (character === "/" && line[at + 1] === ">")) {
      scanner.take(character === ">" ? at + 1 : at + 2, "tag");
      scanner.mark(">");
      return true;
    }
    if (character === "{" && line[at + 1] === "{") {
      if (!scanInterpolation(scanner, language, to)) {
        if (to === line.length) scanner.leaveOpen("tag");
        return false;
      }
      afterEquals = false;
      continue;
    }
    if (character === '"' || character === "'") {
      scanner.take(quotedEnd(line, at, to), "string");
      afterEquals = false;
      continue;
    }
    const nameEnd = matchEnd(ATTRIBUTE_NAME, line, at);
    if (nameEnd > at) {
      scanner.take(nameEnd, afterEquals ? "string" : "key");
      afterEquals = false;
      continue;
    }
    if (character === "=") afterEquals = true;
    scanner.take(at + 1, "plain");
  }
  if (to === line.length) scanner.leaveOpen("tag");
  return true;
}

/** Scans "{{ … }}". False when it ends only with the region: its inside follows up to `to`. */
function scanInterpolation(scanner: LineScanner, language: CodeLanguage, to: number): boolean {
  scanner.take(scanner.at + 2, "tag");
  const end = scanner.find(INTERPOLATION_END, scanner.at);
  if (end < 0 || end + 2 > to) return false;
  scanCode(scanner, language, end);
  scanner.takeOperand(end + 2, "tag");
  return true;
}

function scanComment(scanner: LineScanner, to: number): boolean {
  const { line, at } = scanner;
  if (line[at + 1] === "/") {
    scanner.take(to, "comment");
    return true;
  }
  if (line[at + 1] !== "*") return false;
  const end = scanner.find(COMMENT_END, at + 2);
  if (end >= 0 && end + 2 <= to) {
    scanner.take(end + 2, "comment");
    return true;
  }
  scanner.take(to, "comment");
  if (to === line.length) scanner.leaveOpen("blockComment");
  return true;
}

function scanRegex(scanner: LineScanner, language: CodeLanguage, to: number): boolean {
  const { line, at } = scanner;
  if (!canStartRegex(scanner, language)) return false;
  scanner.regexEnds ??= findRegexEnds(line);
  let end = scanner.regexEnds[at + 1];
  if (end < 0 || end > to) return false;
  while (line[end] >= "a" && line[end] <= "z") end++;
  scanner.takeOperand(end, "string");
  return true;
}

/** A bracket may have been opened on another line, so a "/" behind it is taken for a division. */
function canStartRegex(scanner: LineScanner, { slashWords }: CodeLanguage): boolean {
  const { line, at, last, beforeLast, regexTrace } = scanner;
  return slashWords.some((words) => {
    const decision = bolehRegexSesudah(words, last, beforeLast, false);
    return decision === "boleh" || bacaRegexBila(decision, line, at, regexTrace) !== null;
  });
}

function canStartTag({ line, at, last }: LineScanner): boolean {
  return line[at + 1] === "/" || BEFORE_TAG.has(last);
}

function asciiNameEnd(line: string, from: number): number {
  let end = from;
  while (CLASSES[line.charCodeAt(end)] >= NAME_START) end++;
  return end;
}

function scanName(scanner: LineScanner, { keywords }: CodeLanguage, asciiEnd: number): void {
  const { line, at } = scanner;
  // Most names end at an ASCII character; only the others need the tables of all scripts.
  const end =
    line.charCodeAt(asciiEnd) >= 128
      ? Math.max(asciiEnd, matchEnd(REST_OF_NAME, line, asciiEnd))
      : asciiEnd;
  const name = line.slice(at, end);
  scanner.takeOperand(end, keywords.has(name) ? "keyword" : "plain", name);
}

/** A letter or a space that is not ASCII. */
function scanOtherScript(scanner: LineScanner, language: CodeLanguage): boolean {
  const { line, at } = scanner;
  const nameEnd = matchEnd(NAME, line, at);
  if (nameEnd > at) {
    scanName(scanner, language, nameEnd);
    return true;
  }
  if (matchEnd(SPACE, line, at) <= at) return false;
  scanner.take(at + 1, "plain");
  return true;
}
