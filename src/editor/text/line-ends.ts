/**
 * A text area knows one line end, the line feed, and makes it of every carriage return. So the editor
 * works on a text without carriage returns, and what it hands over gets them back. So does the byte-order
 * mark that some files begin with: nobody sees it, and whatever is written before it would break the file.
 */

/** What is shown for a carriage return within a line. */
const STAND_IN = "␍";

/** The stored text as the editor shows it. */
export function editorText(stored: string): string {
  const text = stored.replace(/^\ufeff/, "");
  if (!text.includes("\r")) return text;
  return text.replaceAll("\r\n", "\n").replaceAll("\r", STAND_IN);
}

/** The edited text as its file has it: with the mark and the line ends of the stored one. */
export function storedText(edited: string, stored: string): string {
  const text = withLineEnds(edited, stored);
  return stored.startsWith("\ufeff") ? `\ufeff${text}` : text;
}

/** Lines that are still there keep their own end, a new one gets that of the line above it. */
function withLineEnds(edited: string, stored: string): string {
  if (!stored.includes("\r")) return edited;
  const oldLines = editorText(stored).split("\n");
  const ends = stored.split("\n").map((line) => (line.endsWith("\r") ? "\r\n" : "\n"));
  // The last line has no end, whatever its last character is.
  ends.pop();
  const lines = edited.split("\n");
  const shorter = Math.min(lines.length, oldLines.length);
  let head = 0;
  while (head < shorter && lines[head] === oldLines[head]) head++;
  let tail = 0;
  while (tail < shorter - head && lines.at(-1 - tail) === oldLines.at(-1 - tail)) tail++;

  const changedEnd = oldLines.length - tail;
  const shift = oldLines.length - lines.length;
  let end = ends[0] ?? "\n";
  const pieces: string[] = [];
  for (const [i, line] of lines.entries()) {
    const isBehindChange = i >= lines.length - tail;
    const own = isBehindChange ? ends[i + shift] : i < changedEnd ? ends[i] : undefined;
    end = own ?? end;
    pieces.push(line, end);
  }
  pieces.pop();
  return pieces.join("").replaceAll(STAND_IN, "\r");
}
