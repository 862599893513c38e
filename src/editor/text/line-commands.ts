import {
  blockLines,
  blockOf,
  indentationOf,
  isBlank,
  type LineBlock,
  replaceBlock,
} from "./line-block.ts";
import {
  clampOffset,
  type EditResult,
  selectedRange,
  type TextSelection,
} from "./text-selection.ts";

// The commands of the editor's key bar that work on whole lines. Each takes the whole text and the
// selection and answers `null` when it does not apply.

export {
  type CommentToken,
  commentTokenFor,
  toggleComment,
} from "./comments.ts";
export {
  type AutoIndentResult,
  autoIndentAt,
  autoIndentEdit,
  indentLines,
} from "./indentation.ts";
export { blockOf, type LineBlock } from "./line-block.ts";
export { pairEdit } from "./pairing.ts";
export { adjustNumber, type CaseMode, transformCase } from "./rewrite-commands.ts";
export { expandSelection, selectLines, selectWord } from "./selection-commands.ts";
export type { EditResult, TextSelection } from "./text-selection.ts";

export function deleteLines(text: string, selection: TextSelection): EditResult | null {
  if (text === "") return null;
  const { lines, firstLine, lastLine, start } = blockOf(text, selection);
  const column = clampOffset(text, selection.start) - start;
  const left = [...lines.slice(0, firstLine), ...lines.slice(lastLine + 1)];
  const caretLine = Math.min(firstLine, left.length - 1);
  if (caretLine < 0) return { text: "", selection: caretAt(0) };
  const lineStart = left.slice(0, caretLine).reduce((sum, line) => sum + line.length + 1, 0);
  const caret = lineStart + Math.min(column, left[caretLine].length);
  return { text: left.join("\n"), selection: caretAt(caret) };
}

/** Opens an empty line below the block (direction above 0) or above it, indented like its neighbour. */
export function insertLine(text: string, selection: TextSelection, direction: number): EditResult {
  const { lines, firstLine, lastLine, start, end } = blockOf(text, selection);
  const reference = lines[direction > 0 ? lastLine : firstLine];
  const indentation = isBlank(reference) ? "" : indentationOf(reference);
  if (direction > 0) {
    return {
      text: `${text.slice(0, end)}\n${indentation}${text.slice(end)}`,
      selection: caretAt(end + 1 + indentation.length),
    };
  }
  return {
    text: `${text.slice(0, start)}${indentation}\n${text.slice(start)}`,
    selection: caretAt(start + indentation.length),
  };
}

export function duplicateLines(text: string, selection: TextSelection): EditResult {
  const { start, end } = blockOf(text, selection);
  const copy = `\n${text.slice(start, end)}`;
  return {
    text: text.slice(0, end) + copy + text.slice(end),
    selection: shifted(selection, copy.length),
  };
}

/** Moves the block over the line above it (direction below 0) or below it. */
export function moveLines(
  text: string,
  selection: TextSelection,
  direction: number,
): EditResult | null {
  const { lines, firstLine, lastLine, start, end } = blockOf(text, selection);
  const neighbour = lines[direction < 0 ? firstLine - 1 : lastLine + 1];
  if (neighbour === undefined) return null;
  const distance = neighbour.length + 1;
  const block = text.slice(start, end);
  if (direction < 0) {
    return {
      text: `${text.slice(0, start - distance)}${block}\n${neighbour}${text.slice(end)}`,
      selection: shifted(selection, -distance),
    };
  }
  return {
    text: `${text.slice(0, start)}${neighbour}\n${block}${text.slice(end + distance)}`,
    selection: shifted(selection, distance),
  };
}

/** Joins the block's lines, or a single line with the next one, with single spaces. */
export function joinLines(text: string, selection: TextSelection): EditResult | null {
  const block = blockOf(text, selection);
  const single = block.firstLine === block.lastLine;
  const next = block.lines[block.lastLine + 1];
  if (single && next === undefined) return null;
  const lines = single ? [block.lines[block.firstLine], next] : blockLines(block);
  const pieces = lines
    .map((line, i) => (i === 0 ? line.trimEnd() : line.trim()))
    .filter((piece) => piece !== "");
  if (pieces.length === 0) return null;
  const end = single ? block.end + 1 + next.length : block.end;
  return {
    text: text.slice(0, block.start) + pieces.join(" ") + text.slice(end),
    selection: caretAt(block.start + pieces[0].length),
  };
}

/** Sorts as people count: "item2" before "item10". Blank lines go last in both directions. */
export function sortLines(
  text: string,
  selection: TextSelection,
  direction = 1,
): EditResult | null {
  return rewriteBlock(text, selection, (lines) =>
    lines
      .map((line) => ({ line, key: sortKey(line) }))
      .sort((one, other) => compareKeys(one.key, other.key, direction < 0 ? -1 : 1))
      .map(({ line }) => line),
  );
}

export function reverseLines(text: string, selection: TextSelection): EditResult | null {
  return rewriteBlock(text, selection, (lines) => [...lines].reverse());
}

export function dedupeLines(text: string, selection: TextSelection): EditResult | null {
  return rewriteBlock(text, selection, (lines) => [...new Set(lines)]);
}

export function removeBlankLines(text: string, selection: TextSelection): EditResult | null {
  return rewriteBlock(text, selection, (lines) => {
    const kept = lines.filter((line) => !isBlank(line));
    return kept.length === 0 ? lines : kept;
  });
}

export function collapseBlankLines(text: string, selection: TextSelection): EditResult | null {
  return rewriteBlock(text, selection, (lines) =>
    lines.filter((line, i) => i === 0 || !isBlank(line) || !isBlank(lines[i - 1])),
  );
}

/** Removes the spaces and tabs at the end of every line of the block; one line is enough. */
export function trimTrailingWhitespace(text: string, selection: TextSelection): EditResult | null {
  const block = blockOf(text, selection);
  const lines = blockLines(block);
  const trimmed = lines.map(withoutTrailingBlanks);
  if (sameLines(lines, trimmed)) return null;
  const result = replaceBlock(text, block, trimmed);
  const { low, high } = selectedRange(text, selection);
  if (low < high) return result;
  return { ...result, selection: caretAt(Math.min(low, block.start + trimmed[0].length)) };
}

function caretAt(offset: number): TextSelection {
  return { start: offset, end: offset };
}

function shifted({ start, end }: TextSelection, by: number): TextSelection {
  return { start: start + by, end: end + by };
}

/** For the commands that need at least two lines and have nothing to say when nothing changes. */
function rewriteBlock(
  text: string,
  selection: TextSelection,
  rewrite: (lines: readonly string[]) => readonly string[],
): EditResult | null {
  const block: LineBlock = blockOf(text, selection);
  if (block.firstLine === block.lastLine) return null;
  const lines = blockLines(block);
  const rewritten = rewrite(lines);
  return sameLines(lines, rewritten) ? null : replaceBlock(text, block, rewritten);
}

function sameLines(one: readonly string[], other: readonly string[]): boolean {
  return one.length === other.length && one.every((line, i) => line === other[i]);
}

/** By hand: a pattern anchored at the end takes quadratic time on long runs of spaces. */
function withoutTrailingBlanks(line: string): string {
  let end = line.length;
  while (end > 0 && (line[end - 1] === " " || line[end - 1] === "\t")) end--;
  return line.slice(0, end);
}

/** Text and digit runs in turn, text at both ends; none for a blank line. */
function sortKey(line: string): readonly string[] {
  const compared = line.trim().toLowerCase();
  return compared === "" ? [] : compared.split(/(\d+)/);
}

function compareKeys(one: readonly string[], other: readonly string[], direction: 1 | -1): number {
  if (one.length === 0 || other.length === 0) {
    return Number(one.length === 0) - Number(other.length === 0);
  }
  const shorter = Math.min(one.length, other.length);
  let i = 0;
  while (i < shorter && one[i] === other[i]) i++;
  if (i === shorter) return (one.length - other.length) * direction;
  const isNumber = i % 2 === 1;
  return (isNumber ? compareDigits(one[i], other[i]) : one[i] < other[i] ? -1 : 1) * direction;
}

/** By value, for runs of any length. */
function compareDigits(one: string, other: string): number {
  const a = one.replace(/^0+/, "");
  const b = other.replace(/^0+/, "");
  if (a.length !== b.length) return a.length - b.length;
  return a === b ? 0 : a < b ? -1 : 1;
}
