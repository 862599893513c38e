/** Which words of the documents a term of the query means, and how surely. */

import { nearWords } from "./near-words.ts";
import { otherWordsFor } from "./other-words.ts";
import { MIN_PREFIX_LENGTH, type Term } from "./query.ts";
import { rootCandidates, writtenForms } from "./root-words.ts";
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

/**
 * A term is looked for inside words only when no word of the documents begins with it. Who types one
 * word alone that the documents have, a keyword perhaps, means that word before its relatives. A word
 * that nothing else explains is taken for a slip of the thumb.
 */
export function matcherOf({ text }: Term, index: SearchIndex, isAlone: boolean): Matcher {
  const { vocabulary } = index;
  const match = (quality: Quality, start: number, length: number) => ({ quality, start, length });
  const whole = match(QUALITY.whole, 0, text.length);
  const isKnown = vocabulary.includes(text);
  const isMeant = isAlone && isKnown;
  const beginning = match(isMeant ? QUALITY.related : QUALITY.beginning, 0, text.length);
  const isLong = text.length >= MIN_PREFIX_LENGTH;
  const allowInside = isLong && !vocabulary.some((word) => word.startsWith(text));
  const relation = isMeant ? QUALITY.inside : QUALITY.related;
  const written = isKnown ? [text] : writtenForms(text);
  const meant = written.flatMap(otherWordsFor);
  const related = relatedWords(isLong ? [...written, ...meant] : meant, index);
  if (allowInside && related.size === 0 && !vocabulary.some((word) => word.includes(text))) {
    for (const word of nearWords(text, vocabulary)) related.add(word);
  }
  return (word) => {
    if (word === text) return whole;
    if (isLong && word.startsWith(text)) return beginning;
    if (related.has(word)) return match(relation, 0, word.length);
    const start = allowInside ? word.indexOf(text) : -1;
    return start < 0 ? NO_MATCH : match(QUALITY.inside, start, text.length);
  };
}

function relatedWords(words: readonly string[], { vocabulary, roots }: SearchIndex): Set<string> {
  const candidates = words.flatMap(rootCandidates);
  return new Set(candidates.flatMap((root) => roots.get(root) ?? []).map((i) => vocabulary[i]));
}
