/** What becomes of the user's typing, in the text field and on the editor's own keys. */
import { applySnippetEdit, type SnippetSession } from "./completion/snippet-session.ts";
import { indent } from "./controls/line-actions.ts";
import type { EditorCore } from "./editor-core.ts";
import { predictedCursorOffset } from "./text/caret.ts";
import { autoIndentEdit } from "./text/indentation.ts";
import { pairEdit } from "./text/pairing.ts";
import { lineStartAt, selectedRange, type TextSelection } from "./text/text-selection.ts";

export interface Insertion {
  readonly from: number;
  readonly to: number;
  /** What is selected of the inserted text; without it the caret goes behind it. */
  readonly selected?: TextSelection;
  /** False for a text that the running snippet has no part in. */
  readonly throughSnippet?: boolean;
}

const INDENTATION = "  ";

/**
 * A bracket brings its partner along, a new line its indentation; in a snippet neither does. `caretNow` may be
 * elsewhere: whoever has typed a word can tap on another place before it is told.
 */
export function typeText(
  editor: EditorCore,
  before: string,
  after: string,
  replaced: TextSelection,
  caretNow: number,
): void {
  const { text } = editor.state.get();
  const snippet = snippetAt(editor, before, replaced);
  /** A word that was composed has been shown letter by letter, and its caret is known. */
  const isFollowed = text === after;
  /** Only what Backspace takes away has its partner go along. */
  const isDeletedAhead = after.length < before.length && caretNow === replaced.end;
  if (!snippet && !isDeletedAhead) {
    const paired = pairEdit(before, after, editor.file.language, replaced);
    if (paired) {
      editor.applyLocalText(paired.text);
      placeCaret(editor, paired.selection);
      return;
    }
    const caret = replaced.start === replaced.end ? replaced.start : null;
    const indented = autoIndentEdit(before, after, caret);
    if (indented) {
      editor.applyLocalText(indented.text);
      placeCaret(editor, { start: indented.cursor, end: indented.cursor });
      return;
    }
  }
  if (snippet && applyThroughSnippet(editor, before, after, caretNow)) {
    editor.scrollCaretIntoView();
    return;
  }
  if (isFollowed) return;
  const caret = predictedCursorOffset(before, after, replaced);
  editor.followField(after, { start: caret, end: caret });
}

/** Puts a text in place of `from` to `to`. */
export function insert(
  editor: EditorCore,
  inserted: string,
  { from, to, selected, throughSnippet = true }: Insertion,
): void {
  const before = editor.text;
  const { low, high } = selectedRange(before, { start: from, end: to });
  const after = before.slice(0, low) + inserted + before.slice(high);
  editor.publish({ completions: null });
  if (throughSnippet && applyThroughSnippet(editor, before, after)) {
    editor.select(editor.selection);
    return;
  }
  if (!throughSnippet) editor.applyLocalText(after);
  const { start, end } = selected ?? { start: inserted.length, end: inserted.length };
  editor.select({ start: low + start, end: low + end });
}

/** Indents the selected lines; without any it writes the indentation. */
export function pressIndentKey(editor: EditorCore): void {
  editor.finishTyping();
  const { start, end } = editor.selection;
  if (start === end) pressInsertKey(editor, INDENTATION);
  else indent(editor);
}

/** Writes a sign as if it had been typed. A selected text gets its brackets. */
export function pressInsertKey(editor: EditorCore, sign: string): void {
  editor.finishTyping();
  const { text, selection, caret } = editor.state.get();
  const { low, high } = selectedRange(text, selection);
  const replaced = text.slice(0, low) + sign + text.slice(high);
  const paired = snippetAt(editor, text, selection)
    ? null
    : pairEdit(text, replaced, editor.file.language, selection);
  if (paired) editor.applyEdit(paired);
  else insert(editor, sign, { from: caret.offset, to: caret.offset });
}

/** The running snippet. It ends when somebody types on a line without its places: there brackets have their partners again. */
function snippetAt(
  editor: EditorCore,
  before: string,
  replaced: TextSelection,
): SnippetSession | null {
  const { snippet } = editor.state.get();
  const line = lineStartAt(before, replaced.start);
  if (!snippet || snippet.stops.some(({ start }) => lineStartAt(before, start) === line))
    return snippet;
  editor.publish({ snippet: null });
  return null;
}

/** True when the snippet has placed the caret, since it wrote the change into linked places too. */
function applyThroughSnippet(
  editor: EditorCore,
  before: string,
  after: string,
  caret?: number,
): boolean {
  const { snippet } = editor.state.get();
  if (!snippet) {
    editor.applyLocalText(after);
    return false;
  }
  const { text, session, cursor } = applySnippetEdit(snippet, before, after, caret);
  editor.applyLocalText(text, { snippet: session });
  if (cursor === null) return false;
  editor.setCaretAt(cursor);
  editor.showSelection({ start: cursor, end: cursor });
  return true;
}

function placeCaret(editor: EditorCore, selection: TextSelection): void {
  editor.setCaretAt(selection.end);
  editor.showSelection(selection);
  editor.scrollCaretIntoView();
}
