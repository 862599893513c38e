/** The input element behind the line that is being typed. */
import type { LineField } from "./console-input.ts";
import type { InputLine } from "./line-editing.ts";

export class InputElementField implements LineField {
  private element: HTMLInputElement | null = null;
  private composing = false;
  /** The element reports what is done to it here as if somebody typed. */
  private writing = false;

  /**
   * Tells of each new text by the keyboard, and of each place that the cursor has come to. What the
   * browser says just before a change is of no use: while a word is composed it is the whole word.
   */
  attach(
    element: HTMLInputElement,
    hasMoved: () => void,
    hasChanged: () => void,
    insertLines: (text: string) => void,
  ): () => void {
    this.element = element;
    const end = new AbortController();
    const listen = (target: EventTarget, event: string, listener: (event: Event) => void) =>
      target.addEventListener(event, listener, { signal: end.signal });
    listen(element, "compositionstart", () => {
      this.composing = true;
    });
    listen(element, "compositionend", () => {
      this.composing = false;
    });
    // Whatever brings them: a paste, a drop, or the clipboard of the soft keyboard.
    listen(element, "beforeinput", (event) => {
      const text = event instanceof InputEvent ? event.data : null;
      if (!text || !/[\r\n]/.test(text) || !event.cancelable) return;
      event.preventDefault();
      insertLines(text);
    });
    listen(element, "input", () => {
      if (!this.writing) hasChanged();
    });
    listen(document, "selectionchange", () => {
      if (document.activeElement === element) hasMoved();
    });
    return () => {
      end.abort();
      this.element = null;
    };
  }

  read(): InputLine {
    const { value = "", selectionStart, selectionEnd } = this.element ?? {};
    return {
      text: value,
      start: selectionStart ?? value.length,
      end: selectionEnd ?? value.length,
    };
  }

  write({ text, start, end }: InputLine): void {
    const { element } = this;
    if (!element) return;
    this.writing = true;
    if (this.composing) {
      // Only the loss of the focus ends a composition; the keyboard stays for the field that gets it.
      element.blur();
      element.focus({ preventScroll: true });
    }
    element.value = text;
    element.setSelectionRange(start, end);
    reveal(element, end);
    this.writing = false;
  }
}

/** Browsers bring the cursor into view only when it is moved by hand. The letters have one width. */
function reveal(element: HTMLInputElement, position: number): void {
  const { value, scrollWidth, clientWidth, scrollLeft } = element;
  const x = (scrollWidth * position) / Math.max(1, value.length);
  if (x < scrollLeft || x > scrollLeft + clientWidth) element.scrollLeft = x - clientWidth / 2;
}
