import { diffRange } from "../../workspace/model/changed-range.ts";

/** The last text and its lines. */
let lineCache: { readonly text: string; readonly lines: readonly string[] } | null = null;

/**
 * The lines of a text, split at line feeds alone. The same text gives the same list, and a line
 * that an edit left alone is the same string as before.
 */
export function linesForText(text: string): readonly string[] {
  if (lineCache?.text === text) return lineCache.lines;
  const lines =
    lineCache === null ? text.split("\n") : splitChanged(lineCache.text, lineCache.lines, text);
  lineCache = { text, lines: Object.freeze(lines) };
  return lines;
}

/** Splits a text and takes over the lines at its start and end that it shares with another. */
export function splitLinesReusing(
  previousLines: readonly string[] | null | undefined,
  text: string,
): string[] {
  if (!previousLines || previousLines.length === 0) return text.split("\n");
  return splitChanged(previousLines.join("\n"), previousLines, text);
}

/** Only the changed lines are split anew; the rest costs one step a line. */
function splitChanged(previousText: string, shared: readonly string[], text: string): string[] {
  // Cutting a copy is many times faster than cutting the frozen list.
  const previous = [...shared];
  const { a, b } = diffRange(previousText, text);
  let head = 0;
  let headLength = 0;
  while (headLength + previous[head].length < a) headLength += previous[head++].length + 1;
  let tail = previous.length;
  let tailLength = 0;
  const suffix = previousText.length - b;
  while (tailLength + previous[tail - 1].length < suffix) {
    tailLength += previous[--tail].length + 1;
  }
  const changed = text.slice(headLength, text.length - tailLength).split("\n");
  // The change may end between two lines, and then one of them is still the old one.
  while (head < tail && changed.length > 0 && changed[0] === previous[head]) {
    changed.shift();
    head++;
  }
  while (tail > head && changed.length > 0 && changed[changed.length - 1] === previous[tail - 1]) {
    changed.pop();
    tail--;
  }
  const isNew = head === 0 && tail === previous.length;
  return previous
    .slice(0, head)
    .concat(isNew ? changed : changed.map(detached), previous.slice(tail));
}

/**
 * A copy of its own. A line cut from a text keeps the whole text in memory, and after an hour of
 * typing every line would come from another text.
 */
function detached(line: string): string {
  return ` ${line}`.slice(1);
}
