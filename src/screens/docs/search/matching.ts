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
 * A term means itself first, then the words that begin with it, then its relatives. One that is no
 * beginning may stand inside words, and one that nothing else explains is taken for a slip of the thumb.
 */
export function matcherOf({ text }: Term, index: SearchIndex, isAlone: boolean): Matcher {
  const { vocabulary } = index;
  const isKnown = vocabulary.includes(text);
  const isLong = text.length >= MIN_PREFIX_LENGTH;
  const isBeginning = vocabulary.some((word) => word.startsWith(text));
  const mayBeInside = isLong && !isBeginning;
  let related = relativesOf(text, isKnown, index);
  if (mayBeInside && related.size === 0 && !vocabulary.some((word) => word.includes(text))) {
    related = new Set(nearWords(text, vocabulary));
  }
  // Who types "tunggu" and nothing else means this keyword, and hardly "menunggu".
  const [beginning, relation] =
    isAlone && isKnown ? [QUALITY.related, QUALITY.inside] : [QUALITY.beginning, QUALITY.related];
  return (word) => {
    if (word === text) return { quality: QUALITY.whole, start: 0, length: text.length };
    if (isLong && word.startsWith(text))
      return { quality: beginning, start: 0, length: text.length };
    if (related.has(word)) return { quality: relation, start: 0, length: word.length };
    const start = mayBeInside ? word.indexOf(text) : -1;
    return start < 0 ? NO_MATCH : { quality: QUALITY.inside, start, length: text.length };
  };
}

/** Words around the same root, and what the documents call the same thing. */
function relativesOf(
  text: string,
  isKnown: boolean,
  { vocabulary, roots }: SearchIndex,
): Set<string> {
  const written = isKnown ? [text] : writtenForms(text);
  const others = written.flatMap(otherWordsFor);
  // Too many words share a short one's root.
  const words = text.length < MIN_PREFIX_LENGTH ? others : [...written, ...others];
  const found = words.flatMap(rootCandidates).flatMap((root) => roots.get(root) ?? []);
  return new Set(found.map((word) => vocabulary[word]));
}
