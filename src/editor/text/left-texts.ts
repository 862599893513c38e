import type { TextSelection } from "./text-selection.ts";

const MAX_TEXTS = 100;
/** UTF-16 units of all of them. */
const MAX_CHARS = 2 * 1024 * 1024;

/** Where the user was in a file's latest texts. Undo and redo bring them back, and him to that place. */
export class LeftTexts {
  readonly #places: { readonly text: string; selection: TextSelection }[] = [];
  #chars = 0;

  leave(text: string, selection: TextSelection): void {
    const last = this.#places.at(-1);
    if (last?.text === text) {
      last.selection = selection;
      return;
    }
    this.#places.push({ text, selection });
    this.#chars += text.length;
    while (this.#places.length > MAX_TEXTS || this.#chars > MAX_CHARS) {
      this.#chars -= this.#places.shift()?.text.length ?? 0;
    }
  }

  selectionIn(text: string): TextSelection | undefined {
    return this.#places.findLast((place) => place.text === text)?.selection;
  }
}
