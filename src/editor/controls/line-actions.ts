/** Work on the lines of the caret or selection, for the keys beside the text and those of a keyboard. */
import type { EditorCore } from "../editor-core.ts";
import { commentTokenFor } from "../text/comments.ts";
import {
  deleteLines,
  duplicateLines,
  type EditResult,
  indentLines,
  moveLines,
  type TextSelection,
  toggleComment,
} from "../text/line-commands.ts";

/** Null when the command does not apply; then nothing changes. */
type LineEdit = (text: string, selection: TextSelection) => EditResult | null;

export const indent = lineEdit((text, selection) => indentLines(text, selection, 1));
export const outdent = lineEdit((text, selection) => indentLines(text, selection, -1));
export const duplicate = lineEdit(duplicateLines);
export const remove = lineEdit(deleteLines);
export const moveUp = lineEdit((text, selection) => moveLines(text, selection, -1));
export const moveDown = lineEdit((text, selection) => moveLines(text, selection, 1));

/** Does nothing where the language has no comments. */
export function comment(editor: EditorCore): void {
  const token = commentTokenFor(editor.file.language);
  if (token) lineEdit((text, selection) => toggleComment(text, selection, token))(editor);
}

export function lineEdit(edit: LineEdit): (editor: EditorCore) => void {
  return (editor) => {
    if (editor.file.readOnly) return;
    editor.finishTyping();
    const result = edit(editor.text, editor.selection);
    if (!result) return;
    editor.applyEdit(result);
    // Completions would take the place of the key, which is often pressed again.
    editor.seenText = editor.text;
  };
}
