/** Offsets into the editor's text, in UTF-16 units. Equal ends are a caret. */
export type TextSelection = { readonly start: number; readonly end: number };

/** The whole new text and the selection to show in it. */
export type EditResult = { readonly text: string; readonly selection: TextSelection };

/** The part of a selection that lies in the text, its ends in order. */
export type SelectedRange = { readonly low: number; readonly high: number };

const WORD_CHARACTER = /^[\p{L}\p{N}_$]$/u;

/** Never between the halves of one character, such as an emoji: what is typed there would destroy it. */
export function clampOffset(text: string, offset: number): number {
  const clamped = Math.min(Math.max(offset, 0), text.length);
  return clamped > 0 && (text.codePointAt(clamped - 1) ?? 0) > 0xffff ? clamped - 1 : clamped;
}

export function selectedRange(text: string, selection: TextSelection): SelectedRange {
  const start = clampOffset(text, selection.start);
  const end = clampOffset(text, selection.end);
  return { low: Math.min(start, end), high: Math.max(start, end) };
}

/** Where the line that holds the offset starts. */
export function lineStartAt(text: string, offset: number): number {
  // A search from -1 would look at offset 0 and find a line feed that lies behind the caret.
  return offset === 0 ? 0 : text.lastIndexOf("\n", offset - 1) + 1;
}

/** Whether one character is a letter or digit of any script, "_" or "$". */
export function isWordCharacter(character: string): boolean {
  return WORD_CHARACTER.test(character);
}
