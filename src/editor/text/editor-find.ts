import { selectedRange, type TextSelection } from "./text-selection.ts";

export type FindResult = {
  /** How often the query occurs in the text. */
  readonly total: number;
  /** Position of the selected occurrence among all, from 0; -1 when none is selected. */
  readonly currentIndex: number;
  readonly current: TextSelection | null;
  /** The occurrence to select when the query changes; like `next` it wraps to the first one. */
  readonly atOrAfter: TextSelection | null;
  readonly next: TextSelection | null;
  /** Wraps to the last one. */
  readonly prev: TextSelection | null;
};

const NOTHING: FindResult = {
  total: 0,
  currentIndex: -1,
  current: null,
  atOrAfter: null,
  next: null,
  prev: null,
};

/** Where folding differs from lower-casing the upper-case letter. */
const FOLDED = new Map([
  ["\u0131", "\u0131"],
  ["\u1fd3", "\u0390"],
  ["\u1fe3", "\u03b0"],
  ["\ufb05", "\ufb06"],
]);

/** The last search: a caret that moves, or goes to the next occurrence, needs no other. */
let known: {
  readonly text: string;
  readonly query: string;
  readonly caseSensitive: boolean;
  readonly starts: readonly number[];
} | null = null;

/** Looks for the query as it stands, seen from the selection. Occurrences don't overlap. */
export function editorFind(
  text: string,
  query: string,
  caseSensitive: boolean,
  selection: TextSelection,
): FindResult {
  if (query === "") return NOTHING;
  const { low, high } = selectedRange(text, selection);
  const starts = startsOf(text, query, caseSensitive);
  if (starts.length === 0) return NOTHING;
  const match = (index: number): TextSelection => ({
    start: starts[index],
    end: starts[index] + query.length,
  });
  const wrapped = (index: number) => match(Math.max(index, 0));
  const currentIndex = low + query.length === high ? starts.indexOf(low) : -1;
  const last = starts.length - 1;
  const before = starts.findLastIndex((start) => start < low);
  return {
    total: starts.length,
    currentIndex,
    current: currentIndex < 0 ? null : match(currentIndex),
    atOrAfter: wrapped(starts.findIndex((start) => start >= low)),
    next: wrapped(starts.findIndex((start) => start > low)),
    prev: match(before < 0 ? last : before),
  };
}

function startsOf(text: string, query: string, caseSensitive: boolean): readonly number[] {
  if (known?.text !== text || known.query !== query || known.caseSensitive !== caseSensitive) {
    const starts = caseSensitive
      ? occurrences(text, query)
      : occurrences(foldCase(text), foldCase(query));
    known = { text, query, caseSensitive, starts };
  }
  return known.starts;
}

/**
 * Where the query occurs. The text is read once, whatever it holds: after a mismatch the search
 * goes on with the longest start of the query that still fits.
 */
function occurrences(text: string, query: string): number[] {
  const shorterStart = shorterStarts(query);
  const starts: number[] = [];
  let matched = 0;
  for (let at = 0; at < text.length; at++) {
    const unit = text.charCodeAt(at);
    while (matched > 0 && query.charCodeAt(matched) !== unit) matched = shorterStart[matched];
    if (query.charCodeAt(matched) === unit) matched++;
    if (matched < query.length) continue;
    starts.push(at + 1 - matched);
    matched = 0;
  }
  return starts;
}

/** For each length of a start of the query: the longest shorter start that it ends with. */
function shorterStarts(query: string): Uint32Array {
  const lengths = new Uint32Array(query.length + 1);
  let matched = 0;
  for (let at = 1; at < query.length; at++) {
    const unit = query.charCodeAt(at);
    while (matched > 0 && query.charCodeAt(matched) !== unit) matched = lengths[matched];
    if (query.charCodeAt(matched) === unit) matched++;
    lengths[at + 1] = matched;
  }
  return lengths;
}

/** Makes letters equal that differ in case only. The result has the same length. */
function foldCase(text: string): string {
  return text.replace(/[\0-\x7f]+|[^\0-\x7f]/gu, (piece) =>
    piece < "\x80" ? piece.toLowerCase() : foldCharacter(piece),
  );
}

function foldCharacter(character: string): string {
  const special = FOLDED.get(character);
  if (special !== undefined) return special;
  const upper = character.toUpperCase();
  // A letter whose other case is longer has no partner of its own length.
  const single = upper.length === character.length ? upper : character;
  const lower = single.toLowerCase();
  return lower.length === single.length ? lower : single;
}
