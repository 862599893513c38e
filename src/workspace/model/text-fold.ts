/** Lower case without accents, so that a search for "kelas" finds "Kélas". */
export function foldText(text: string): string {
  const lower = text.toLowerCase();
  // Decomposing costs many times this look, and most texts need none.
  if (/^[\0-\x7f]*$/.test(text)) return lower;
  return lower.normalize("NFD").replace(/[\u0300-\u036f]/g, "");
}
