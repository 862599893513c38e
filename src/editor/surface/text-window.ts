import { offsetForLineColumn } from "../../workspace/model/text-position.ts";

/** Lines count from 1; both belong to the range. */
export interface LineRange {
  readonly first: number;
  readonly last: number;
}

/** Whole lines of a text, from the first one's start to the last one's end before its line feed. */
export interface TextWindow extends LineRange {
  readonly start: number;
  readonly end: number;
}

export function windowOfLines(text: string, { first, last }: LineRange): TextWindow {
  const from = offsetForLineColumn(text, first, 1);
  const to = offsetForLineColumn(text, last, Number.POSITIVE_INFINITY);
  return { first: from.line, last: to.line, start: from.offset, end: to.offset };
}

export function union(one: LineRange, other: LineRange): LineRange {
  return { first: Math.min(one.first, other.first), last: Math.max(one.last, other.last) };
}

export function grown({ first, last }: LineRange, by: number): LineRange {
  return { first: Math.max(1, first - by), last: last + by };
}

/** Whether the window reaches `margin` lines beyond the range, or to the text's own edge. */
export function holds(
  text: string,
  window: TextWindow,
  { first, last }: LineRange,
  margin: number,
): boolean {
  return (
    (window.start === 0 || window.first <= first - margin) &&
    (window.end === text.length || window.last >= last + margin)
  );
}
