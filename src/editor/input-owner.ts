import type { EditorCore } from "./editor-core.ts";
import { handleLineClipboard } from "./line-clipboard.ts";
import type { InputOwner } from "./surface/input-fields.ts";
import { textKeys } from "./text-keys.ts";
import { typeText } from "./typing.ts";
import { stepThroughEdits } from "./undo-steps.ts";

/** Lets the text fields work for the editor. */
export function inputOwner(editor: EditorCore): InputOwner {
  return {
    get selection() {
      return editor.selection;
    },
    get caret() {
      return editor.caret;
    },
    onEdit: (...edit) => typeText(editor, ...edit),
    onCompose: (text, selection) => editor.followField(text, selection),
    onSettled: () => editor.adopt(),
    onSelect: (selection) => editor.follow(selection),
    onFocus: () => editor.publish({ focused: true }),
    onBlur() {
      editor.publish({ focused: false });
      editor.flushCommit();
    },
    onStep: (step) => stepThroughEdits(step, editor.file.path),
    onKey: textKeys(editor),
    onClipboard: (event) => handleLineClipboard(editor, event),
  };
}
