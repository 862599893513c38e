import { grownOverWord } from "./selection-commands.ts";
import {
  type EditResult,
  type SelectedRange,
  selectedRange,
  type TextSelection,
} from "./text-selection.ts";

// Commands that rewrite the word, the selection or the number at the caret.

export type CaseMode = "upper" | "lower" | "title";

/** Letters and numbers of the basic plane, as the editor counts characters by UTF-16 units. */
const WORD_IN_TITLE = /(?:(?![\u{10000}-\u{10FFFF}])[\p{L}\p{N}])+/gu;
const NUMBER = /-?\d+(?:\.\d+)?/g;
const GLUED_TO_NAME = /^[\p{L}_$]$/u;
/** After one of these a "-" may be a subtraction or part of a date. */
const ENDS_OPERAND = /^[\d)\]]$/;
/** Numbers with more can't be calculated with exactly. */
const MAX_DIGITS = 15;

export function transformCase(
  text: string,
  selection: TextSelection,
  mode: CaseMode,
): EditResult | null {
  const selected = selectedRange(text, selection);
  const range = selected.low === selected.high ? grownOverWord(text, selected) : selected;
  const old = text.slice(range.low, range.high);
  const changed = inCase(old, mode);
  return changed === old ? null : replaced(text, range, changed, selection);
}

/**
 * Adds the step to the number that holds the caret or is selected, and keeps its count of digits:
 * "007" becomes "008", "1.50" becomes "2.50".
 */
export function adjustNumber(
  text: string,
  selection: TextSelection,
  step: number,
): EditResult | null {
  const { low, high } = selectedRange(text, selection);
  for (const match of text.matchAll(NUMBER)) {
    const range = { low: match.index, high: match.index + match[0].length };
    if (range.low > low) return null;
    const isChosen = low === high ? range.high >= low : range.low === low && range.high === high;
    if (!isChosen) continue;
    const before = text[range.low - 1] ?? "";
    const after = text[range.high] ?? "";
    if (GLUED_TO_NAME.test(before) || GLUED_TO_NAME.test(after)) return null;
    if (match[0].replace(/\D/g, "").length > MAX_DIGITS) return null;
    const stepped = steppedNumber(match[0], step);
    // "5-1" must not become "50", nor "2024-01-15" "202400-15".
    const losesMinus = match[0].startsWith("-") && !stepped.startsWith("-");
    if (losesMinus && ENDS_OPERAND.test(before)) return null;
    return replaced(text, range, stepped, selection);
  }
  return null;
}

function inCase(text: string, mode: CaseMode): string {
  switch (mode) {
    case "upper":
      return text.toUpperCase();
    case "lower":
      return text.toLowerCase();
    default:
      return text.replace(
        WORD_IN_TITLE,
        (word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase(),
      );
  }
}

function steppedNumber(number: string, step: number): string {
  const value = Number(number) + step;
  const fraction = number.split(".")[1] ?? "";
  const width = number.replace("-", "").length;
  const written = Math.abs(value).toFixed(fraction.length).padStart(width, "0");
  return value < 0 ? `-${written}` : written;
}

/** What was selected stays selected. A caret goes behind the word, which the next key must not replace. */
function replaced(
  text: string,
  { low, high }: SelectedRange,
  by: string,
  selection: TextSelection,
): EditResult {
  const end = low + by.length;
  return {
    text: text.slice(0, low) + by + text.slice(high),
    selection: { start: selection.start === selection.end ? end : low, end },
  };
}
