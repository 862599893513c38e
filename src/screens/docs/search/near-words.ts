/** Thumbs on a small keyboard hit the next key, leave one out, or swap two. */

/** In shorter words one letter more or less makes another word. */
const MIN_LENGTH = 5;

/** The words that one slip away from `typed` would give. */
export function nearWords(typed: string, vocabulary: readonly string[]): string[] {
  if (typed.length < MIN_LENGTH) return [];
  return vocabulary.filter((word) => isOneSlipAway(typed, word));
}

function isOneSlipAway(typed: string, word: string): boolean {
  if (Math.abs(typed.length - word.length) > 1 || word.length < MIN_LENGTH) return false;
  let at = 0;
  while (at < typed.length && typed[at] === word[at]) at++;
  const rest = typed.slice(at);
  const wanted = word.slice(at);
  return (
    rest.slice(1) === wanted ||
    rest === wanted.slice(1) ||
    rest.slice(1) === wanted.slice(1) ||
    (rest[0] === wanted[1] && rest[1] === wanted[0] && rest.slice(2) === wanted.slice(2))
  );
}
