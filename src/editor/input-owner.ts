import { noticeAppDialog } from "../ui/dialog/queue.ts";
import { hasHugeLine } from "../workspace/model/large-file.ts";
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
    onClipboard(event) {
      if (!refuseHugeLine(event)) handleLineClipboard(editor, event);
    },
  };
}

/** Pasted, it would hold up the browser with each key, and keep the file from being opened again. */
function refuseHugeLine(event: ClipboardEvent): boolean {
  if (event.type !== "paste") return false;
  if (!hasHugeLine(event.clipboardData?.getData("text/plain") ?? "")) return false;
  event.preventDefault();
  noticeAppDialog(
    "Tidak ditempel",
    "Teks itu memuat baris yang terlalu panjang atau terlalu rumit untuk ditampilkan. Teks tetap seperti sebelumnya.",
  );
  return true;
}
