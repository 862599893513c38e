import { diffRange } from "../../workspace/model/changed-range.ts";
import { blockLines, blockOf, indentationOf, isBlank, replaceBlock } from "./line-block.ts";
import { CLOSING_BRACKETS } from "./pairing.ts";
import {
  type EditResult,
  lineStartAt,
  selectedRange,
  type TextSelection,
} from "./text-selection.ts";

/** The whole new text and the caret in it. */
export type AutoIndentResult = { readonly text: string; readonly cursor: number };

const INDENT_UNIT = "  ";

/**
 * Indents the line that a typed line break opened. `caret` is the caret before the change; without
 * one the change is found by comparing the texts. A line break that replaces a selection is left.
 */
export function autoIndentEdit(
  before: string,
  after: string,
  caret?: number | null,
): AutoIndentResult | null {
  if (after.length !== before.length + 1) return null;
  if (typeof caret === "number" && isInsertionAt(before, after, caret)) {
    return after[caret] === "\n" ? autoIndentAt(before, caret) : null;
  }
  const { a, b } = diffRange(before, after);
  return a === b && after[a] === "\n" ? autoIndentAt(before, a) : null;
}

/** Breaks the line at the offset, one level deeper after an opening bracket. */
export function autoIndentAt(text: string, offset: number): AutoIndentResult | null {
  const head = text.slice(lineStartAt(text, offset), offset);
  if (isBlank(head)) return null;
  const indentation = indentationOf(head);
  const closer = CLOSING_BRACKETS.get(head.trimEnd().slice(-1));
  const unit = indentUnit(indentation);
  const inserted = `\n${indentation}${closer === undefined ? "" : unit}`;
  if (inserted === "\n") return null;
  // Between a pair of brackets the closer goes to a line of its own.
  const closerLine = closer !== undefined && text[offset] === closer ? `\n${indentation}` : "";
  return {
    text: text.slice(0, offset) + inserted + closerLine + text.slice(offset),
    cursor: offset + inserted.length,
  };
}

/** One level more, in the way of the lines around it. */
export function indentUnit(indentation: string): string {
  return indentation.includes("\t") ? "\t" : INDENT_UNIT;
}

/** Shifts the selected lines by one level, right for a direction above 0. Blank lines stay. */
export function indentLines(
  text: string,
  selection: TextSelection,
  direction: number,
): EditResult | null {
  const block = blockOf(text, selection);
  const lines = blockLines(block);
  const shifted = lines.map((line) => {
    if (isBlank(line)) return line;
    return direction > 0 ? INDENT_UNIT + line : dedented(line);
  });
  if (shifted.every((line, i) => line === lines[i])) return null;
  const result = replaceBlock(text, block, shifted);
  const { low, high } = selectedRange(text, selection);
  if (low < high) return result;
  const caret = Math.max(block.start, low + shifted[0].length - lines[0].length);
  return { ...result, selection: { start: caret, end: caret } };
}

function isInsertionAt(before: string, after: string, caret: number): boolean {
  return (
    Number.isInteger(caret) &&
    caret >= 0 &&
    caret <= before.length &&
    after.slice(0, caret) === before.slice(0, caret) &&
    after.slice(caret + 1) === before.slice(caret)
  );
}

function dedented(line: string): string {
  if (line.startsWith("\t")) return line.slice(1);
  if (line.startsWith(INDENT_UNIT)) return line.slice(INDENT_UNIT.length);
  return line.startsWith(" ") ? line.slice(1) : line;
}
