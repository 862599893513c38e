/**
 * Copying and cutting without a selection takes the line. Pasted where nothing is selected, it becomes a
 * line of its own again, above the caret's.
 */
import { lineEdit, remove } from "./controls/line-actions.ts";
import type { EditorCore } from "./editor-core.ts";
import { blockOf } from "./text/line-block.ts";
import { lineStartAt } from "./text/text-selection.ts";

/** The line that was taken last, with its line feed. */
let taken: string | null = null;

/** For the text field's copy, cut and paste events. */
export function handleLineClipboard(editor: EditorCore, event: ClipboardEvent): void {
  const { clipboardData: clipboard, type } = event;
  const { text, selection } = editor;
  if (!clipboard || selection.start !== selection.end) return;
  if (type === "paste") {
    const pasted = clipboard.getData("text/plain").replaceAll("\r\n", "\n");
    if (pasted !== taken) return;
    pasteLine(editor, pasted);
  } else {
    const { start, end } = blockOf(text, selection);
    taken = `${text.slice(start, end)}\n`;
    clipboard.setData("text/plain", taken);
    if (type === "cut") remove(editor);
  }
  event.preventDefault();
}

function pasteLine(editor: EditorCore, line: string): void {
  lineEdit((text, { start }) => {
    const at = lineStartAt(text, start);
    const caret = start + line.length;
    return {
      text: text.slice(0, at) + line + text.slice(at),
      selection: { start: caret, end: caret },
    };
  })(editor);
}
