import { blockLines, blockOf, isBlank } from "./line-block.ts";
import { clampOffset, type EditResult, type TextSelection } from "./text-selection.ts";

/** What starts a comment and, for a block comment, what ends it. */
export type CommentToken = { readonly open: string; readonly close?: string };

/** One replacement; `at` is an offset into the old text. */
type Replacement = { readonly at: number; readonly removed: number; readonly inserted: string };

const LINE_COMMENT: CommentToken = { open: "//" };
const MARKUP_COMMENT: CommentToken = { open: "<!--", close: "-->" };
const COMMENT_TOKENS = new Map<string, CommentToken>([
  ["Kawung", LINE_COMMENT],
  ["JavaScript", LINE_COMMENT],
  ["CSS", { open: "/*", close: "*/" }],
  ["HTML", MARKUP_COMMENT],
  ["Markdown", MARKUP_COMMENT],
]);

export function commentTokenFor(language: string): CommentToken | null {
  return COMMENT_TOKENS.get(language) ?? null;
}

/** Comments the selected lines, or uncomments them when every one of them is a comment. */
export function toggleComment(
  text: string,
  selection: TextSelection,
  token: CommentToken,
): EditResult | null {
  const block = blockOf(text, selection);
  const lines = blockLines(block);
  const filled = lines.filter((line) => !isBlank(line));
  if (filled.length === 0) return null;
  const uncomment = filled.every((line) => isCommented(line, token));
  const column = filled.reduce((least, line) => Math.min(least, leadingSpace(line)), Infinity);
  const replacements: Replacement[] = [];
  let at = block.start;
  for (const line of lines) {
    if (uncomment) replacements.push(...uncommenting(line, at, token));
    else if (!isBlank(line) && !isCommented(line, token)) {
      replacements.push(...commenting(line, at, column, token));
    }
    at += line.length + 1;
  }
  return applied(text, selection, replacements);
}

function isCommented(line: string, { open, close }: CommentToken): boolean {
  const code = line.trim();
  return code.startsWith(open) && (close === undefined || code.endsWith(close));
}

function leadingSpace(line: string): number {
  return line.length - line.trimStart().length;
}

function commenting(
  line: string,
  lineStart: number,
  column: number,
  { open, close }: CommentToken,
): Replacement[] {
  const opening = { at: lineStart + column, removed: 0, inserted: `${open} ` };
  if (close === undefined) return [opening];
  return [opening, { at: lineStart + line.length, removed: 0, inserted: ` ${close}` }];
}

function uncommenting(line: string, lineStart: number, token: CommentToken): Replacement[] {
  if (isBlank(line)) return [];
  const { open, close } = token;
  const openAt = leadingSpace(line);
  const codeAt = openAt + open.length + (line[openAt + open.length] === " " ? 1 : 0);
  const opening = { at: lineStart + openAt, removed: codeAt - openAt, inserted: "" };
  const rest = line.slice(codeAt).trimEnd();
  if (close === undefined || !rest.endsWith(close)) return [opening];
  const code = rest.slice(0, -close.length);
  const end = codeAt + code.length - (code.endsWith(" ") ? 1 : 0);
  return [opening, { at: lineStart + end, removed: line.length - end, inserted: "" }];
}

/** Makes the replacements, which are in text order, and moves the selection along. */
function applied(
  text: string,
  selection: TextSelection,
  replacements: readonly Replacement[],
): EditResult {
  const pieces: string[] = [];
  let copied = 0;
  for (const { at, removed, inserted } of replacements) {
    pieces.push(text.slice(copied, at), inserted);
    copied = at + removed;
  }
  pieces.push(text.slice(copied));
  const moved = (offset: number) => {
    const old = clampOffset(text, offset);
    return replacements.reduce((position, { at, removed, inserted }) => {
      if (old < at) return position;
      return position + inserted.length - Math.min(removed, old - at);
    }, old);
  };
  return {
    text: pieces.join(""),
    selection: { start: moved(selection.start), end: moved(selection.end) },
  };
}
