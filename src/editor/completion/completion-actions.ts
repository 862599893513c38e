/** Taking a completion, and walking through the places that its snippet leaves to be filled in. */
import { baseName, parentPath } from "../../workspace/model/path-name.ts";
import type { EditorCore } from "../editor-core.ts";
import { indentUnit } from "../text/indentation.ts";
import { lineStartAt, selectedRange } from "../text/text-selection.ts";
import { wordAt } from "../text/word-at.ts";
import { insert } from "../typing.ts";
import { type CompletionItem, completionEdit } from "./completion.ts";
import { expandSnippet, indentAt } from "./snippet-expansion.ts";
import {
  advanceSnippetSession,
  retreatSnippetSession,
  type SnippetMove,
  snippetSessionAt,
} from "./snippet-session.ts";

export function acceptCompletion(editor: EditorCore, item: CompletionItem): void {
  editor.finishTyping();
  const { text, caret } = editor.state.get();
  const edit = completionEdit(item, text, caret.offset, caret.line, caret.col);
  const { from } = edit;
  let inserted = edit.text;
  if (edit.snippet) {
    const indentation = indentAt(text, from);
    // The server writes tabs and leaves it to the editor what they are here.
    const body = edit.text.replaceAll("\t", indentUnit(indentation));
    const expansion = expandSnippet(body, indentation, snippetVariables(editor, from, edit.to));
    inserted = expansion.text;
    // Of `dari "";` somebody may type the first letters where another snippet has written it.
    const isThere = text.startsWith(inserted, from);
    const to = isThere ? from + inserted.length : edit.to;
    const selected = { start: expansion.selectStart, end: expansion.selectEnd };
    const session = snippetSessionAt(expansion, from);
    // A function's "()" in a condition leaves the condition's snippet running.
    insert(editor, inserted, { from, to, selected, throughSnippet: session === null });
    if (session) editor.publish({ snippet: session });
  } else {
    insert(editor, inserted, { from, to: edit.to });
  }
  editor.seenText = editor.text;
  editor.accepted = { ...editor.selection, text: editor.text, from, to: from + inserted.length };
}

export function nextSnippetStop(editor: EditorCore): void {
  move(editor, advanceSnippetSession);
}

export function previousSnippetStop(editor: EditorCore): void {
  move(editor, retreatSnippetSession);
}

/** The text stays as it is. */
export function cancelSnippet(editor: EditorCore): void {
  editor.publish({ snippet: null });
  editor.focus();
}

function move(
  editor: EditorCore,
  step: (session: Parameters<typeof advanceSnippetSession>[0]) => SnippetMove | null,
): void {
  editor.finishTyping();
  const { snippet, text } = editor.state.get();
  const target = snippet && step(snippet);
  if (!target) return;
  const { low, high } = selectedRange(text, { start: target.selectStart, end: target.selectEnd });
  editor.publish({ snippet: target.session });
  editor.select({ start: low, end: high });
}

function snippetVariables(
  { file, text, caret }: EditorCore,
  from: number,
  to: number,
): Record<string, string> {
  const name = baseName(file.path);
  const dot = name.lastIndexOf(".");
  const lineStart = lineStartAt(text, from);
  const lineFeed = text.indexOf("\n", from);
  return {
    TM_FILENAME: name,
    TM_FILENAME_BASE: dot < 0 ? name : name.slice(0, dot),
    TM_DIRECTORY: parentPath(file.path),
    TM_FILEPATH: file.path,
    RELATIVE_FILEPATH: file.path,
    TM_LINE_INDEX: String(caret.line - 1),
    TM_LINE_NUMBER: String(caret.line),
    TM_CURRENT_LINE: text.slice(lineStart, lineFeed < 0 ? text.length : lineFeed),
    TM_CURRENT_WORD: wordAt(text, from),
    TM_SELECTED_TEXT: text.slice(from, to),
  };
}
