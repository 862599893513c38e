/** What the user types, as the terms that an answer must hold. */
import { fold } from "./fold.ts";

export interface Term {
  text: string;
  /** An operator such as "=>", searched as it stands and not among the words. */
  symbol: boolean;
}

export interface Query {
  /** Each text once, in the order in which they were typed. */
  terms: Term[];
  /** The folded query with single spaces. */
  rawPhrase: string;
}

/** Shorter words match as a whole only: too many others begin with them. */
export const MIN_PREFIX_LENGTH = 4;

export function parseQuery(query: string): Query {
  const rawPhrase = fold(query.trim()).replace(/\s+/g, " ");
  const terms = new Map<string, Term>();
  for (const word of rawPhrase.split(" ").filter(Boolean)) {
    const runs = word.match(/[a-z0-9]+/g);
    for (const text of runs ?? [word]) {
      if (!terms.has(text)) terms.set(text, { text, symbol: runs === null });
    }
  }
  return { terms: [...terms.values()], rawPhrase };
}
