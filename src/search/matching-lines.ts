/** The lines that match, counted from 0; no more than `max` are looked for. */
export function matchingLines(text: string, pattern: RegExp, max: number): number[] {
  const found: number[] = [];
  let start = 0;
  for (let line = 0; found.length < max; line++) {
    const end = text.indexOf("\n", start);
    if (pattern.test(text.slice(start, end < 0 ? undefined : end))) found.push(line);
    if (end < 0) break;
    start = end + 1;
  }
  return found;
}
