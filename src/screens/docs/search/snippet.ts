/** A short piece of a text around what was found in it. */
import { foldWithMap, type Range, tokensOf } from "./fold.ts";
import { type Matcher, QUALITY } from "./matching.ts";

export interface Snippet {
  snippet: string;
  /** What to emphasise: in order, and never overlapping. */
  matches: Range[];
}

interface Occurrence extends Range {
  quality: number;
}

/** One term: a symbol as it stands, or a matcher of words. */
export type Wanted = string | Matcher;

const WINDOW = 150;
const CONTEXT = 40;
/** How far the window's ends may move to fall between words. */
const EDGE = 24;

export function makeSnippet(text: string, wanted: readonly Wanted[]): Snippet {
  const occurrences = occurrencesIn(text, wanted);
  let from = text.length > WINDOW ? bestStart(text, occurrences) : 0;
  const blank = text.indexOf(" ", from);
  if (from > 0 && blank >= 0 && blank - from < EDGE) from = blank + 1;
  let to = Math.min(text.length, from + WINDOW);
  if (to < text.length) {
    const lastBlank = text.lastIndexOf(" ", to);
    if (lastBlank - from > WINDOW - EDGE) to = lastBlank;
  }
  return cut(text, from, to, occurrences);
}

/** In the order of the text. */
export function occurrencesIn(text: string, wanted: readonly Wanted[]): Occurrence[] {
  const { folded, rangeOf } = foldWithMap(text);
  const tokens = tokensOf(folded);
  const found: Occurrence[] = [];
  const add = (start: number, length: number, quality: number) => {
    if (length > 0) found.push({ ...rangeOf(start, start + length), quality });
  };
  for (const one of wanted) {
    if (typeof one === "string") {
      for (let at = folded.indexOf(one); at >= 0; at = folded.indexOf(one, at + one.length)) {
        add(at, one.length, QUALITY.whole);
      }
      continue;
    }
    for (const token of tokens) {
      const { quality, start, length } = one(token.text);
      add(token.start + start, length, quality);
    }
  }
  return found.sort((a, b) => a.start - b.start);
}

/** Where the window holds the most of what was found. */
function bestStart(text: string, occurrences: readonly Occurrence[]): number {
  let best = 0;
  let bestValue = 0;
  for (const { start } of occurrences) {
    const candidate = Math.max(0, Math.min(start - CONTEXT, text.length - WINDOW));
    const value = occurrences
      .filter((one) => one.start >= candidate && one.start < candidate + WINDOW)
      .reduce((sum, { quality }) => sum + quality, 0);
    if (value > bestValue) [best, bestValue] = [candidate, value];
  }
  return best;
}

/** Runs of white space become one blank, and none at the ends. */
function cut(text: string, from: number, to: number, occurrences: readonly Occurrence[]): Snippet {
  let snippet = from > 0 ? "…" : "";
  /** Place in the snippet of each character from `from` on; -1 for one that was left out. */
  const places = new Int32Array(to - from).fill(-1);
  let blank = -1;
  for (let at = from; at < to; at++) {
    if (/\s/.test(text[at])) {
      if (blank < 0) blank = at;
      continue;
    }
    if (blank > from) {
      places[blank - from] = snippet.length;
      snippet += " ";
    }
    blank = -1;
    places[at - from] = snippet.length;
    snippet += text[at];
  }
  if (to < text.length) snippet += "…";

  const matches: Range[] = [];
  for (const occurrence of occurrences) {
    const start = places[occurrence.start - from] ?? -1;
    if (start < 0 || occurrence.end > to) continue;
    let last = occurrence.end - 1 - from;
    while (places[last] < 0) last--;
    const end = places[last] + 1;
    const previous = matches.at(-1);
    if (previous && start <= previous.end) previous.end = Math.max(previous.end, end);
    else matches.push({ start, end });
  }
  return { snippet, matches };
}
