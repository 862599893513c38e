/** Lower case without accents, so that a search for "kelas" finds "Kélas". */
export function foldText(text: string): string {
  const lower = text.toLowerCase();
  // Decomposing costs many times this look, and most texts need none.
  if (/^[\0-\x7f]*$/.test(text)) return lower;
  return lower.normalize("NFD").replace(/[\u0300-\u036f]/g, "");
}

/** What a search field asks for: each word must occur somewhere, in any order. */
export function searchWords(query: string): string[] {
  return foldText(query).split(/\s+/).filter(Boolean);
}

export function holdsWords(text: string, words: readonly string[]): boolean {
  if (words.length === 0) return true;
  const folded = foldText(text);
  return words.every((word) => folded.includes(word));
}
