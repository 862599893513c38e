import { clampOffset } from "./text-selection.ts";

/** Where the name at an offset starts and ends. */
export interface WordRange {
  readonly start: number;
  readonly end: number;
}

/** The characters of the language's names; a private member's "#" belongs to its name. */
const NAME_CHARACTER = /[A-Za-z0-9_$]/;

export function wordRangeAt(text: string, offset: number): WordRange {
  let start = clampOffset(text, offset);
  let end = start;
  while (start > 0 && NAME_CHARACTER.test(text[start - 1])) start--;
  while (end < text.length && NAME_CHARACTER.test(text[end])) end++;
  if (start < end && text[start - 1] === "#") start--;
  return { start, end };
}

export function wordAt(text: string, offset: number): string {
  const { start, end } = wordRangeAt(text, offset);
  return text.slice(start, end);
}
