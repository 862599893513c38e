import {
  type EditResult,
  isWordCharacter,
  lineStartAt,
  selectedRange,
  type TextSelection,
} from "./text-selection.ts";

const PAIRING_LANGUAGES = new Set(["Kawung", "JavaScript", "CSS", "HTML", "JSON"]);

/** By opening bracket. */
export const CLOSING_BRACKETS: ReadonlyMap<string, string> = new Map([
  ["(", ")"],
  ["[", "]"],
  ["{", "}"],
]);
/** What an opening bracket or a quote brings along. A quote is its own closer. */
const CLOSER_OF = new Map([...CLOSING_BRACKETS, ['"', '"'], ["'", "'"], ["`", "`"]]);
/** `sapa(nama`, `rak = [1, 2` */
const CALL = /(?:[\p{L}\p{N}_]\(|\[)(?:[^()]|\([^()]*\))*$/u;
/** What a text in quotes stands behind in a program, other than in a sentence between tags. */
const BEFORE_TEXT = /^(?!\s*<)(?:.*(?:[([{,=:?+]|\b(?:dari|kembalikan)))?\s*$/;
/** What already stands there isn't written twice: also the ";" behind a block that a suggestion has closed. */
const CLOSERS = new Set([...CLOSER_OF.values(), ";"]);

/**
 * What typing or deleting one bracket or quote really does: it brings its partner along, wraps the
 * selection or steps over the partner. `null` leaves the change as typed. `selection` is the one
 * before the change.
 */
export function pairEdit(
  before: string,
  after: string,
  language: string,
  selection: TextSelection,
): EditResult | null {
  if (!PAIRING_LANGUAGES.has(language)) return null;
  const { low, high } = selectedRange(before, selection);
  if (low === high && low > 0 && after.length === before.length - 1) {
    return deletedPair(before, after, low);
  }
  const typed = typedUnit(before, after, low, high);
  if (typed === null) return null;
  const closer = CLOSER_OF.get(typed);
  if (low < high) {
    if (closer === undefined) return null;
    const text =
      before.slice(0, low) + typed + before.slice(low, high) + closer + before.slice(high);
    return { text, selection: { start: low + 1, end: high + 1 } };
  }
  const inner = { start: low + 1, end: low + 1 };
  if (CLOSERS.has(typed) && before[low] === typed) return { text: before, selection: inner };
  if (closer === undefined) return closedBelow(before, low, typed);
  const isQuote = closer === typed;
  // An apostrophe in a word stays alone.
  if (isQuote && (isWordAt(before, low - 1) || isWordAt(before, low))) return null;
  return { text: before.slice(0, low) + typed + closer + before.slice(low), selection: inner };
}

/**
 * Whoever types a program off a page ends its blocks himself, on a new line. The "}" that "{" has brought along
 * already waits below that line: he goes on behind it, and not with one too many.
 */
function closedBelow(text: string, caret: number, closer: string): EditResult | null {
  const line = lineStartAt(text, caret);
  const below = caret + text.slice(caret).search(/\S/);
  const lineBelow = lineStartAt(text, below);
  const isWaiting = below > caret && lineBelow > line && text[below] === closer;
  if (!isWaiting || text.slice(line, caret).trim() !== "" || lacksCloser(text, closer)) return null;
  const behind = line + below - lineBelow + 1;
  return {
    text: text.slice(0, line) + text.slice(lineBelow),
    selection: { start: behind, end: behind },
  };
}

/**
 * Where Enter breaks the line: behind the `")` that came with `("`, if nothing else follows. In a sentence such as
 * "Buka (pagi", in a sum and behind a comma it is the caret.
 */
export function behindClosers(text: string, caret: number, language: string): number {
  const head = text.slice(lineStartAt(text, caret), caret);
  const isComment = /(?:^|\s)\/[/*]/.test(head);
  if (isComment || (language !== "Kawung" && language !== "JavaScript")) return caret;
  const [rest] = text.slice(caret).split("\n", 1);
  // Not behind a "}": more may follow in its braces.
  const [signs = "", quote, brackets, brace] =
    /^(["']?)([)\]]*)(?:;?$| ?(\{)$|(?=\}[)\]};]*$))/.exec(rest) ?? [];
  const isCode = brace !== undefined || CALL.test(head) || /^\s*[)\]}]/.test(head);
  const isDone = quote ? isTextDone(head, quote, brackets) : brackets && isCode && endsValue(head);
  return isDone ? caret + signs.length : caret;
}

/** Whoever has written the ");" himself has forgotten the quote before it, and is told so where the line breaks. */
function isTextDone(head: string, quote: string, brackets: string): boolean {
  const start = head.lastIndexOf(quote);
  const isForgotten = /;$|^[^(:]*\)$/.test(head.slice(start + 1));
  return !isForgotten && (brackets !== "" || BEFORE_TEXT.test(head.slice(0, start)));
}

/** Whether what stands before the caret can be ended there: not so behind a comma, "&&" or "dan". */
export function endsValue(head: string): boolean {
  return (
    /(?:[\p{L}\p{N}_"'`\])}]|\+\+|--)\s*$/u.test(head) &&
    !/\s(?:dan|atau|\w+_dengan)\s*$/.test(head)
  );
}

/** Whether the sign would close a bracket that is still open in the text. */
export function lacksCloser(text: string, sign: string): boolean {
  for (const [opener, closer] of CLOSING_BRACKETS) {
    if (closer === sign) return text.split(opener).length > text.split(closer).length;
  }
  return false;
}

export function isQuote(sign: string): boolean {
  return CLOSER_OF.get(sign) === sign;
}

function deletedPair(before: string, after: string, caret: number): EditResult | null {
  const closer = CLOSER_OF.get(before[caret - 1]);
  if (closer === undefined || before[caret] !== closer) return null;
  const head = before.slice(0, caret - 1);
  const isBackspace = after.startsWith(head) && after.slice(caret - 1) === before.slice(caret);
  if (!isBackspace) return null;
  return {
    text: head + before.slice(caret + 1),
    selection: { start: caret - 1, end: caret - 1 },
  };
}

/** The one unit that replaced the selection, when it is a bracket or quote and nothing else changed. */
function typedUnit(before: string, after: string, low: number, high: number): string | null {
  if (after.length !== before.length - (high - low) + 1) return null;
  const typed = after[low];
  if (!CLOSER_OF.has(typed) && !CLOSERS.has(typed)) return null;
  const restUnchanged =
    after.slice(0, low) === before.slice(0, low) && after.slice(low + 1) === before.slice(high);
  return restUnchanged ? typed : null;
}

function isWordAt(text: string, at: number): boolean {
  return at >= 0 && at < text.length && isWordCharacter(text[at]);
}
