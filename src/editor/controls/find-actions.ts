/** Search in the open file. The find field keeps the focus while the text shows where it is. */

import type { EditorCore, FindState } from "../editor-core.ts";
import { editorFind } from "../text/editor-find.ts";
import type { TextSelection } from "../text/text-selection.ts";
import { selectedRange } from "../text/text-selection.ts";
import { wordRangeAt } from "../text/word-at.ts";

export const MAX_FIND_QUERY = 200;

/** Looks for what is selected, or else for the word at the caret. */
export function openFind(editor: EditorCore): void {
  editor.finishTyping();
  const { text, selection, find } = editor.state.get();
  const { low, high } = selectedRange(text, selection);
  const selected = text.slice(low, high);
  const isQuery = selected !== "" && !selected.includes("\n") && selected.length <= MAX_FIND_QUERY;
  const word = wordRangeAt(text, low);
  const seed = isQuery ? selected : text.slice(word.start, word.end).slice(0, MAX_FIND_QUERY);
  editor.publish({ find: { ...find, open: true, query: seed, asked: find.asked + 1 } });
  const from = isQuery || seed === "" ? selection : { start: word.start, end: word.start };
  show(editor, editorFind(text, seed, find.caseSensitive, from).atOrAfter);
}

export function closeFind(editor: EditorCore): void {
  editor.publish({ find: { ...editor.state.get().find, open: false } });
  editor.focus();
}

/** Stays at the same place as long as it fits what is looked for. */
export function changeFind(editor: EditorCore, change: Partial<FindState>): void {
  const find = { ...editor.state.get().find, ...change };
  editor.publish({ find });
  show(editor, editorFind(editor.text, find.query, find.caseSensitive, editor.selection).atOrAfter);
}

/** Goes round at both ends of the file. */
export function stepFind(editor: EditorCore, direction: "next" | "prev"): void {
  const { text, selection, find } = editor.state.get();
  show(editor, editorFind(text, find.query, find.caseSensitive, selection)[direction]);
}

function show(editor: EditorCore, match: TextSelection | null): void {
  if (!match) return;
  editor.publish({ snippet: null });
  editor.goTo(match);
}
