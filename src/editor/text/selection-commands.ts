import { CLOSING_BRACKETS } from "./pairing.ts";
import {
  isWordCharacter,
  lineStartAt,
  type SelectedRange,
  selectedRange,
  type TextSelection,
} from "./text-selection.ts";

/** Selects whole lines; a selection that already is whole lines takes in the next one. */
export function selectLines(text: string, selection: TextSelection): TextSelection {
  const { low, high } = selectedRange(text, selection);
  const start = lineStartAt(text, low);
  const endsLine = high === text.length || text[high - 1] === "\n";
  if (start === low && high > low && endsLine) return { start, end: afterLineFeed(text, high) };
  const within = high > low && text[high - 1] === "\n" ? high - 1 : high;
  return { start, end: afterLineFeed(text, within) };
}

export function selectWord(text: string, selection: TextSelection): TextSelection | null {
  const range = selectedRange(text, selection);
  const word = grownOverWord(text, range);
  return word.low === range.low && word.high === range.high
    ? null
    : { start: word.low, end: word.high };
}

/**
 * Selects the inside of the innermost brackets around the selection, or them too when their
 * inside is selected already. Strings and comments play no part.
 */
export function expandSelection(text: string, selection: TextSelection): TextSelection | null {
  const { low, high } = selectedRange(text, selection);
  const open: { at: number; closer: string }[] = [];
  for (let at = 0; at < text.length; at++) {
    const closer = CLOSING_BRACKETS.get(text[at]);
    if (closer !== undefined) {
      open.push({ at, closer });
      continue;
    }
    const opener = open.at(-1);
    if (opener === undefined || opener.closer !== text[at]) continue;
    open.pop();
    // Pairs close from the inside out, so the first one that holds the selection is innermost.
    if (opener.at >= low || at < high) continue;
    const insideSelected = opener.at + 1 === low && at === high;
    return insideSelected ? { start: opener.at, end: at + 1 } : { start: opener.at + 1, end: at };
  }
  return null;
}

/** The range with the word characters on both sides; what lies inside is not looked at. */
export function grownOverWord(text: string, { low, high }: SelectedRange): SelectedRange {
  let start = low;
  let end = high;
  while (start > 0 && isWordCharacter(text[start - 1])) start--;
  while (end < text.length && isWordCharacter(text[end])) end++;
  return { low: start, high: end };
}

function afterLineFeed(text: string, from: number): number {
  const lineFeed = text.indexOf("\n", from);
  return lineFeed < 0 ? text.length : lineFeed + 1;
}
