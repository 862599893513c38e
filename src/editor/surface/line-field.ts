/** One of the text areas that are typed into. It holds some lines of the text, and lies exactly over them. */
import { diffRange } from "../../workspace/model/changed-range.ts";
import { countLines } from "../../workspace/model/large-file.ts";
import type { TextSelection } from "../text/text-selection.ts";
import type { TextWindow } from "./text-window.ts";

/** Height of a field beyond its lines: too low a field scrolls before it can grow. */
const SPARE_LINES = 3;

export class LineField {
  readonly element: HTMLTextAreaElement;
  /** Null while the field is hidden. */
  lines: TextWindow | null = null;
  /** The higher one is what a finger meets where both fields lie. */
  layer = 0;
  /** What the element's value is; to ask it takes longer. */
  #value: string;
  #style = "";

  constructor(element: HTMLTextAreaElement) {
    this.element = element;
    this.#value = element.value;
    this.hide();
  }

  get hasFocus(): boolean {
    return document.activeElement === this.element;
  }

  hide(): void {
    this.lines = null;
    this.#setStyle("display:none");
  }

  /** Holds these lines of the text. */
  hold(text: string, lines: TextWindow): void {
    const value = text.slice(lines.start, lines.end);
    if (value !== this.#value) this.element.value = value;
    this.#value = value;
    this.#lay(text, lines);
  }

  /** Puts into the text what was typed here; null when nothing was. */
  takeTyped(text: string): string | null {
    const { value } = this.element;
    if (!this.lines || value === this.#value) return null;
    const { start, end } = this.lines;
    const typed = text.slice(0, start) + value + text.slice(end);
    this.#value = value;
    this.#lay(typed, changedLines(this.lines, typed, value.length));
    return typed;
  }

  /** Takes a change that was not made here. False when it reaches beyond the lines. */
  follow(before: string, after: string): boolean {
    const { a, b, ins } = diffRange(before, after);
    if (!this.lines || a < this.lines.start || b > this.lines.end) return false;
    const length = this.lines.end - this.lines.start + ins - (b - a);
    this.hold(after, changedLines(this.lines, after, length));
    return true;
  }

  holds({ start, end }: TextSelection): boolean {
    return this.lines !== null && this.lines.start <= start && end <= this.lines.end;
  }

  select(selection: TextSelection, direction?: HTMLTextAreaElement["selectionDirection"]): void {
    if (!this.lines) return;
    const start = selection.start - this.lines.start;
    const end = selection.end - this.lines.start;
    const { selectionStart, selectionEnd } = this.element;
    if (selectionStart === start && selectionEnd === end) return;
    this.element.setSelectionRange(start, end, direction);
  }

  /** The last field reaches down to the end of the surface, where a tap means the text's end. */
  #lay(text: string, lines: TextWindow): void {
    this.lines = lines;
    const top = `calc(var(--line-height) * ${lines.first - 1})`;
    const height =
      lines.end === text.length
        ? `calc(100% - ${top})`
        : `calc(var(--line-height) * ${lines.last - lines.first + 1 + SPARE_LINES})`;
    this.#setStyle(`top:${top};height:${height};z-index:${this.layer}`);
  }

  /** Writing a style costs even when it says what it said. */
  #setStyle(style: string): void {
    if (this.#style === style) return;
    this.#style = style;
    this.element.style.cssText = style;
  }
}

/** The same lines after they have got another length. */
function changedLines({ first, start }: TextWindow, text: string, length: number): TextWindow {
  const end = start + length;
  return { first, last: first + countLines(text.slice(start, end)) - 1, start, end };
}
