import {
  type EditResult,
  lineStartAt,
  selectedRange,
  type TextSelection,
} from "./text-selection.ts";

/** The whole lines that a selection touches. Line numbers count from 0, `lastLine` is included. */
export type LineBlock = {
  readonly firstLine: number;
  readonly lastLine: number;
  readonly start: number;
  /** Where the last line's text ends, before its line feed. */
  readonly end: number;
  /** All lines of the text. */
  readonly lines: readonly string[];
};

/** A selection that ends at the start of a line does not take in that line. */
export function blockOf(text: string, selection: TextSelection): LineBlock {
  const { low, high } = selectedRange(text, selection);
  const start = lineStartAt(text, low);
  const endsAtLineStart = high > start && lineStartAt(text, high) === high;
  const lastOffset = endsAtLineStart ? high - 1 : high;
  const lineFeed = text.indexOf("\n", lastOffset);
  const end = lineFeed < 0 ? text.length : lineFeed;
  const firstLine = countLineFeeds(text, 0, start);
  return {
    firstLine,
    lastLine: firstLine + countLineFeeds(text, start, end),
    start,
    end,
    lines: text.split("\n"),
  };
}

export function blockLines(block: LineBlock): readonly string[] {
  return block.lines.slice(block.firstLine, block.lastLine + 1);
}

/** Puts other lines in the block's place and selects them. */
export function replaceBlock(text: string, block: LineBlock, lines: readonly string[]): EditResult {
  const inserted = lines.join("\n");
  return {
    text: text.slice(0, block.start) + inserted + text.slice(block.end),
    selection: { start: block.start, end: block.start + inserted.length },
  };
}

export function isBlank(line: string): boolean {
  return line.trim() === "";
}

/** The leading spaces and tabs. */
export function indentationOf(line: string): string {
  let end = 0;
  while (line[end] === " " || line[end] === "\t") end++;
  return line.slice(0, end);
}

function countLineFeeds(text: string, from: number, to: number): number {
  let count = 0;
  for (let at = text.indexOf("\n", from); at >= 0 && at < to; at = text.indexOf("\n", at + 1)) {
    count++;
  }
  return count;
}
