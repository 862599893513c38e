/**
 * Where the handlers in a page's markup stand in the page's own file. A browser names the lines of the
 * finished page, which nobody has written.
 */

/** An attribute such as `onclick`. No value can be inserted into it, so its text is the same in the page and in its file. */
const HANDLER = /\son[a-z]+\s*=\s*(["']).*?\1/gi;

/** "12:7" for a handler on line 12 of the page that its author wrote on line 7; 0 when that is not sure. */
export function handlerLines(html: string, source: string): string {
  if (html.search(HANDLER) < 0) return "";
  const written = source.split("\n");
  return html
    .split("\n")
    .flatMap((text, index) => {
      const handlers = text.match(HANDLER);
      return handlers ? [`${index + 1}:${lineOf(text.trim(), handlers, written)}`] : [];
    })
    .join();
}

/** The only line that has the same text, or else the same handlers; 0 without one. */
function lineOf(text: string, handlers: readonly string[], written: readonly string[]): number {
  const only = (fits: (line: string) => boolean): number => {
    const first = written.findIndex(fits);
    return first === written.findLastIndex(fits) ? first + 1 : 0;
  };
  return (
    only((line) => line.trim() === text) ||
    only((line) => handlers.every((handler) => line.includes(handler)))
  );
}
