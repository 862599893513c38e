/** What a language server answers, written short. */

/** "1:2-1:5" is a range from line 1, character 2, both counted from 0. */
export function range(text: string) {
  const [start, end] = text.split("-").map((position) => {
    const [line, character] = position.split(":").map(Number);
    return { line, character };
  });
  return { start, end: end ?? start };
}

export const uri = (path: string) => `file:///workspace/${path}`;
