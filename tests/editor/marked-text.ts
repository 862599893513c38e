import type { TextSelection } from "../../src/editor/text/text-selection.ts";

/** Reads a text in which one "|" is the caret, or two are the ends of the selection. */
export function parseMarked(marked: string): { text: string; selection: TextSelection } {
  const [before, ...rest] = marked.split("|");
  const start = before.length;
  return {
    text: before + rest.join(""),
    selection: { start, end: rest.length === 2 ? start + rest[0].length : start },
  };
}

export function showMarked(text: string, { start, end }: TextSelection): string {
  const selected = start === end ? "" : `${text.slice(start, end)}|`;
  return `${text.slice(0, start)}|${selected}${text.slice(end)}`;
}
