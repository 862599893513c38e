import { type HighlightToken, LineScanner, type LineState } from "./line-scanner.ts";
import {
  type CodeLanguage,
  JAVASCRIPT,
  KAWUNG,
  scanCode,
  scanTagAttrs,
  scanTemplate,
} from "./scan-code.ts";
import { scanCss } from "./scan-css.ts";
import { scanHtml, scanHtmlAttrs } from "./scan-html.ts";
import { scanJson } from "./scan-json.ts";
import { scanFencedLine, scanMarkdown } from "./scan-markdown.ts";

export { JAVASCRIPT_KEYWORDS, KAWUNG_KEYWORDS } from "./highlight-keywords.ts";
export type { HighlightToken, LineState, TokenKind } from "./line-scanner.ts";

/** A line's tokens and the state in which the next line starts. Shared: nobody changes it. */
export type LineResult = { readonly tokens: readonly HighlightToken[]; readonly state: LineState };

const CODE_LANGUAGES = new Map<string, CodeLanguage>([
  ["Kawung", KAWUNG],
  ["JavaScript", JAVASCRIPT],
]);
const OTHER_LANGUAGES = new Map<string, (scanner: LineScanner) => void>([
  ["HTML", scanHtml],
  ["CSS", scanCss],
  ["JSON", scanJson],
  ["Markdown", scanMarkdown],
]);

const LINE_MEMO_LIMIT = 4000;
/**
 * UTF-16 units of all lines in the memo. A file may be one line of tens of thousands, and every letter
 * typed into it makes a new one, whose tokens take a megabyte.
 */
const LINE_MEMO_CHARS = 1_000_000;
/** By language and entry state, then by the line's text. Emptied whole when it is full. */
const lineMemo = new Map<string, Map<string, LineResult>>();
let memoSize = 0;
let memoChars = 0;

/** Colours one line, given the display name of its language and what the line before left open. */
export function tokenizeLineState(
  text: string,
  language: string,
  state: LineState = "code",
): LineResult {
  if (text === "") return { tokens: [], state };
  const key = `${language}\0${state}`;
  const known = lineMemo.get(key)?.get(text);
  if (known !== undefined) return known;
  if (memoSize > LINE_MEMO_LIMIT || memoChars > LINE_MEMO_CHARS) {
    lineMemo.clear();
    memoSize = 0;
    memoChars = 0;
  }
  const scanner = new LineScanner(text);
  scanLine(scanner, language, state);
  const result = { tokens: scanner.finish(), state: scanner.state };
  const memo = lineMemo.get(key) ?? new Map<string, LineResult>();
  lineMemo.set(key, memo.set(text, result));
  memoSize++;
  memoChars += text.length;
  return result;
}

export function tokenizeLine(text: string, language: string): readonly HighlightToken[] {
  return tokenizeLineState(text, language).tokens;
}

/** First goes on with what the line before left open. A state that the language has not is none. */
function scanLine(scanner: LineScanner, language: string, state: LineState): void {
  const code = CODE_LANGUAGES.get(language);
  const { length } = scanner.line;
  if (state === "blockComment") endComment(scanner, "*/", state);
  else if (state === "htmlComment") endComment(scanner, "-->", state);
  else if (state === "template" && code !== undefined) scanTemplate(scanner, code);
  else if (state === "tag" && code?.hasMarkup) scanTagAttrs(scanner, code, length);
  else if (state === "tag" && language === "HTML") scanHtmlAttrs(scanner);
  else if (state === "markdownFence" && language === "Markdown") scanFencedLine(scanner);
  if (scanner.at === length) return;
  if (code !== undefined) scanCode(scanner, code, length);
  else scanOther(scanner, language);
}

function endComment(scanner: LineScanner, closer: string, state: LineState): void {
  const end = scanner.line.indexOf(closer);
  if (end >= 0) {
    scanner.take(end + closer.length, "comment");
    return;
  }
  scanner.takeRest("comment");
  scanner.leaveOpen(state);
}

function scanOther(scanner: LineScanner, language: string): void {
  const scan = OTHER_LANGUAGES.get(language);
  if (scan === undefined) scanner.takeRest("plain");
  else scan(scanner);
}
