/** Which words of the documents a term of the query means, and how surely. */

import { otherWordsFor } from "./other-words.ts";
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
export function matcherOf({ text }: Term, index: SearchIndex): Matcher {
  const { vocabulary } = index;
  const match = (quality: Quality, start: number, length: number) => ({ quality, start, length });
  const whole = match(QUALITY.whole, 0, text.length);
  const beginning = match(QUALITY.beginning, 0, text.length);
  const isLong = text.length >= MIN_PREFIX_LENGTH;
  const allowInside = isLong && !vocabulary.some((word) => word.startsWith(text));
  const related = relatedWords(
    isLong ? [text, ...otherWordsFor(text)] : otherWordsFor(text),
    index,
  );
  return (word) => {
    if (word === text) return whole;
    if (isLong && word.startsWith(text)) return beginning;
    if (related.has(word)) return match(QUALITY.related, 0, word.length);
    const start = allowInside ? word.indexOf(text) : -1;
    return start < 0 ? NO_MATCH : match(QUALITY.inside, start, text.length);
  };
}

function relatedWords(words: readonly string[], { vocabulary, roots }: SearchIndex): Set<string> {
  const candidates = words.flatMap(rootCandidates);
  return new Set(candidates.flatMap((root) => roots.get(root) ?? []).map((i) => vocabulary[i]));
}
