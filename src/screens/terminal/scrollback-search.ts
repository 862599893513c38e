/** Finds a text in the terminal's scrollback. */

export interface TerminalMatch {
  /** Index of the row in the searched list. */
  row: number;
  /** Position in the row, in UTF-16 units. */
  index: number;
  length: number;
}

/** UTF-16 units. */
export const MAX_TERMINAL_SEARCH_QUERY = 200;
export const MAX_TERMINAL_SEARCH_MATCHES = 1000;

/**
 * The query is taken literally and without regard to case, unless lower-casing would change a length
 * and so shift the positions. Matches don't overlap; there are at most `cap` of them.
 */
export function findTerminalMatches(
  rows: readonly (string | null | undefined)[],
  query: string | null | undefined,
  cap: number,
): TerminalMatch[] {
  const matches: TerminalMatch[] = [];
  if (!query) return matches;
  const lowered = query.toLowerCase();
  const ignoresCase = lowered.length === query.length;
  const sought = ignoresCase ? lowered : query;
  for (let row = 0; row < rows.length && matches.length < cap; row++) {
    let text = rows[row];
    if (!text || text.length < sought.length) continue;
    if (ignoresCase) {
      const loweredText = text.toLowerCase();
      if (loweredText.length === text.length) text = loweredText;
    }
    let index = text.indexOf(sought);
    while (index >= 0 && matches.length < cap) {
      matches.push({ row, index, length: sought.length });
      index = text.indexOf(sought, index + sought.length);
    }
  }
  return matches;
}
