import {
  type HighlightToken,
  type LineState,
  type TokenKind,
  tokenizeLineState,
} from "./highlighter.ts";

/** A part of a line that the language server knows more about. Counts UTF-16 units. */
export type SemanticSpan = {
  readonly start: number;
  readonly length: number;
  readonly type: TokenKind;
};

/**
 * Lays spans over a line's tokens. The text between them is coloured as lines of their own; of
 * spans that overlap the first one counts.
 */
export function mergeSemanticTokens(
  line: string,
  language: string,
  spans?: readonly SemanticSpan[] | null,
  state: LineState = "code",
): readonly HighlightToken[] {
  if (!spans || spans.length === 0) return tokenizeLineState(line, language, state).tokens;
  const tokens: HighlightToken[] = [];
  let covered = 0;
  let gapState = state;
  const takeGap = (end: number) => {
    const gap = tokenizeLineState(line.slice(covered, end), language, gapState);
    for (const { text, type } of gap.tokens) append(tokens, text, type);
  };
  for (const { start, length, type } of spans.toSorted((one, other) => one.start - other.start)) {
    const from = Math.max(covered, Math.min(start, line.length));
    const to = Math.min(start + length, line.length);
    if (to <= from) continue;
    takeGap(from);
    append(tokens, line.slice(from, to), type);
    covered = to;
    gapState = "code";
  }
  takeGap(line.length);
  return tokens;
}

function append(tokens: HighlightToken[], text: string, type: TokenKind): void {
  const last = tokens.at(-1);
  if (last?.type === type) tokens[tokens.length - 1] = { text: last.text + text, type };
  else tokens.push({ text, type });
}
