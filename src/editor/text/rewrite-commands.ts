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
/** A point that continues nothing: the digits behind it are a fraction without a whole part. */
const STARTS_FRACTION = /(?:^|[^\p{L}\p{N}_$)\].])\.$/u;
/** Nobody steps a longer number, and arithmetic on very long ones takes more than linear time. */
const MAX_NUMBER_LENGTH = 1000;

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
    if (match[0].length > MAX_NUMBER_LENGTH) return null;
    const stepped = steppedNumber(match[0], step);
    // "5-1" must not become "50", nor "2024-01-15" "202400-15".
    const losesMinus = match[0].startsWith("-") && !stepped.startsWith("-");
    if (losesMinus && ENDS_OPERAND.test(before)) return null;
    // Nor "1.2.0" "1.2.-1", nor ".9" ".10", which is less.
    const gainsMinus = !match[0].startsWith("-") && stepped.startsWith("-");
    if (gainsMinus && before === ".") return null;
    const head = text.slice(Math.max(0, range.low - 2), range.low);
    if (stepped.length > match[0].length && STARTS_FRACTION.test(head)) return null;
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
  const [integer, fraction] = number.replace("-", "").split(".");
  const digits = fraction?.length ?? 0;
  // Counted in units of the last digit, so that a step across zero keeps the right fraction.
  const size = BigInt(integer + (fraction ?? ""));
  const value = (number.startsWith("-") ? -size : size) + BigInt(step) * 10n ** BigInt(digits);
  const written = String(value < 0n ? -value : value).padStart(integer.length + digits, "0");
  const point = written.length - digits;
  const tail = digits > 0 ? `.${written.slice(point)}` : "";
  return `${value < 0n ? "-" : ""}${written.slice(0, point)}${tail}`;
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
