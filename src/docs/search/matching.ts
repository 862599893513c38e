/** Which words of the documents a term of the query means, and how surely. */
import { MIN_PREFIX_LENGTH, type Term } from "./query.ts";
import { rootCandidates } from "./root-words.ts";
import type { SearchIndex } from "./search-index.ts";

/** Higher is surer. */
export const QUALITY = { none: 0, inside: 1, related: 2, beginning: 3, whole: 4 } as const;
export type Quality = (typeof QUALITY)[keyof typeof QUALITY];

export interface Match {
  quality: Quality;
  /** The part of the word that the term stands for. */
  start: number;
  length: number;
}

export type Matcher = (word: string) => Match;

const NO_MATCH: Match = { quality: QUALITY.none, start: 0, length: 0 };

/** A term is looked for inside words only when no word of the documents begins with it. */
export function matcherOf({ text }: Term, { vocabulary, roots }: SearchIndex): Matcher {
  const match = (quality: Quality, start: number, length: number) => ({ quality, start, length });
  const whole = match(QUALITY.whole, 0, text.length);
  if (text.length < MIN_PREFIX_LENGTH) return (word) => (word === text ? whole : NO_MATCH);

  const beginning = match(QUALITY.beginning, 0, text.length);
  const allowInside = !vocabulary.some((word) => word.startsWith(text));
  const related = new Set(
    rootCandidates(text).flatMap((root) => (roots.get(root) ?? []).map((word) => vocabulary[word])),
  );
  return (word) => {
    if (word.startsWith(text)) return word === text ? whole : beginning;
    if (related.has(word)) return match(QUALITY.related, 0, word.length);
    const start = allowInside ? word.indexOf(text) : -1;
    return start < 0 ? NO_MATCH : match(QUALITY.inside, start, text.length);
  };
}
