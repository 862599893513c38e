/** Finds a query in one text. All places count UTF-16 units. */
import { compileOrThrow, type SearchOptions } from "./search-query.ts";

export interface RawMatch {
  start: number;
  /** Just past the last character. */
  end: number;
  text: string;
  /** Undefined for a group that took no part. */
  groups: readonly (string | undefined)[];
  namedGroups?: Readonly<Record<string, string | undefined>>;
}

/** A match as the list shows it. Line and column count from 1. */
export interface SearchMatch extends Omit<RawMatch, "namedGroups"> {
  line: number;
  column: number;
  /** The match's line; of a long one what stands around the match. */
  preview: string;
  /** Where the match begins in it. */
  previewStart: number;
}

const PREVIEW_MAX_LENGTH = 200;
/** So much of a long line stands before the match. */
const PREVIEW_LEAD = 80;

/** A small phone shows two rows of a line. A match that stands further right would lie outside of them … */
const SEEN_COLUMNS = 40;
/** … so what is shown begins so much before it. */
const SEEN_LEAD = 24;

export function findInText(
  text: string,
  options: SearchOptions,
  max = Number.POSITIVE_INFINITY,
): SearchMatch[] {
  return locateMatches(text, scanMatches(text, compileOrThrow(options).regex, max));
}

/** In text order, and never more than `max`: a single file can hold a million matches. */
export function scanMatches(
  text: string,
  regex: RegExp,
  max = Number.POSITIVE_INFINITY,
): RawMatch[] {
  const matches: RawMatch[] = [];
  regex.lastIndex = textStart(text);
  while (matches.length < max) {
    const found = regex.exec(text);
    if (!found) break;
    const { index } = found;
    // Older browsers find an empty match in the middle of an emoji, too. What is put there would destroy it.
    const isWhole = found[0] !== "" || !isPairAt(text, index - 1);
    if (isWhole) matches.push(toRawMatch(found));
    if (found[0] !== "") continue;
    if (index >= text.length) break;
    regex.lastIndex += isPairAt(text, index) ? 2 : 1;
  }
  return matches;
}

/** Behind the byte-order mark: it is neither found nor counted, and what were put before it would break the file. */
function textStart(text: string): number {
  return text.startsWith("\ufeff") ? 1 : 0;
}

/** Two units there are one character. */
function isPairAt(text: string, index: number): boolean {
  return (text.codePointAt(index) ?? 0) > 0xffff;
}

export function toRawMatch(found: RegExpExecArray): RawMatch {
  const [text, ...groups] = found;
  const match = { start: found.index, end: found.index + text.length, text, groups };
  return found.groups ? { ...match, namedGroups: { ...found.groups } } : match;
}

/** Adds lines and previews; only the part of the text that holds matches is read again. */
export function locateMatches(text: string, matches: readonly RawMatch[]): SearchMatch[] {
  let line = 1;
  let lineStart = textStart(text);
  let lineEnd = endOfLine(text, 0);
  return matches.map(({ start, end, text: matched, groups }) => {
    while (start > lineEnd) {
      line++;
      lineStart = lineEnd + 1;
      lineEnd = endOfLine(text, lineStart);
    }
    const preview = cutPreview(text, lineStart, lineEnd, start);
    return { start, end, line, column: start - lineStart + 1, text: matched, groups, ...preview };
  });
}

/** The first match behind the place, from the end on to the first of all. */
export function nextMatch<T extends { start: number }>(
  matches: readonly T[],
  offset: number,
  { inclusive = false }: { inclusive?: boolean } = {},
): T | null {
  const isBehind = ({ start }: T) => (inclusive ? start >= offset : start > offset);
  return matches.find(isBehind) ?? matches[0] ?? null;
}

/** The last match before the place, from the beginning on to the last of all. */
export function prevMatch<T extends { start: number }>(
  matches: readonly T[],
  offset: number,
  { inclusive = false }: { inclusive?: boolean } = {},
): T | null {
  const isBefore = ({ start }: T) => (inclusive ? start <= offset : start < offset);
  return matches.findLast(isBefore) ?? matches.at(-1) ?? null;
}

/** Where the line break stands, or the end of the text. */
export function endOfLine(text: string, from: number): number {
  const end = text.indexOf("\n", from);
  return end < 0 ? text.length : end;
}

/** Where the line really ends when its break is a CR LF. */
export function beforeReturn(text: string, lineStart: number, lineEnd: number): number {
  return lineEnd > lineStart && text[lineEnd - 1] === "\r" ? lineEnd - 1 : lineEnd;
}

/** Where an excerpt of the line begins, so that the match is seen on a small phone. */
export function excerptStart(lineStart: number, matchStart: number): number {
  return matchStart - lineStart <= SEEN_COLUMNS ? lineStart : matchStart - SEEN_LEAD;
}

function cutPreview(
  text: string,
  lineStart: number,
  lineEnd: number,
  matchStart: number,
): Pick<SearchMatch, "preview" | "previewStart"> {
  const stop = beforeReturn(text, lineStart, lineEnd);
  const lead = Math.max(lineStart, Math.min(matchStart, stop) - PREVIEW_LEAD);
  const end = Math.min(stop, lead + PREVIEW_MAX_LENGTH);
  const start = Math.max(lineStart, end - PREVIEW_MAX_LENGTH);
  const before = start > lineStart ? "…" : "";
  return {
    preview: `${before}${text.slice(start, end)}${end < stop ? "…" : ""}`,
    previewStart: before.length + matchStart - start,
  };
}
