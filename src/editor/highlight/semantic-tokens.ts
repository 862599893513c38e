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

/** By line, from 0. Lines without spans are missing. */
export type SpansByLine = ReadonlyMap<number, readonly SemanticSpan[]>;

/**
 * How the editor colours what the language server tells apart. What is missing here keeps the colours
 * of its line. Only operators that are words have a span.
 */
const KINDS = new Map<string | undefined, TokenKind>([
  ["keyword", "keyword"],
  ["operator", "keyword"],
  ["string", "string"],
  ["regexp", "string"],
  ["number", "number"],
  ["variable", "variable"],
  ["parameter", "variable"],
  ["function", "key"],
  ["method", "key"],
  ["property", "key"],
  ["class", "variable"],
  ["namespace", "variable"],
]);
/** Lines since the last token, characters since it or since the line's start, length, type, modifiers. */
const NUMBERS_PER_TOKEN = 5;

/** Reads the server's answer; `legend` names the types by their numbers. */
export function decodeSemantic(data: readonly number[], legend: readonly string[]): SpansByLine {
  const spansByLine = new Map<number, SemanticSpan[]>();
  let line = 0;
  let start = 0;
  for (let i = 0; i + NUMBERS_PER_TOKEN <= data.length; i += NUMBERS_PER_TOKEN) {
    line += data[i];
    start = data[i] === 0 ? start + data[i + 1] : data[i + 1];
    const type = KINDS.get(legend[data[i + 3]]);
    if (type === undefined) continue;
    const span = { start, length: data[i + 2], type };
    const spans = spansByLine.get(line);
    if (spans) spans.push(span);
    else spansByLine.set(line, [span]);
  }
  return spansByLine;
}

/** The same spans, but in the previous lists where a line's did not change: who drew them need not again. */
export function reuseSemanticSpans(
  previous: SpansByLine | null | undefined,
  next: SpansByLine,
): SpansByLine {
  if (!previous) return next;
  let isSame = previous.size === next.size;
  const reused = new Map<number, readonly SemanticSpan[]>();
  for (const [line, spans] of next) {
    const old = previous.get(line);
    const isKept = old !== undefined && areEqual(old, spans);
    reused.set(line, isKept ? old : spans);
    isSame &&= isKept;
  }
  return isSame ? previous : reused;
}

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
  for (const { start, length, type } of [...spans].sort((one, other) => one.start - other.start)) {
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

function areEqual(one: readonly SemanticSpan[], other: readonly SemanticSpan[]): boolean {
  return (
    one.length === other.length &&
    one.every(({ start, length, type }, i) => {
      const span = other[i];
      return start === span.start && length === span.length && type === span.type;
    })
  );
}
