import type { EditorCore } from "../editor-core.ts";
import type { TextSelection } from "../text/text-selection.ts";

/** Selects more, or something else, around what is selected. Null leaves everything as it is. */
export function changeSelection(
  editor: EditorCore,
  change: (text: string, selection: TextSelection) => TextSelection | null,
): void {
  editor.finishTyping();
  const { text, selection, find } = editor.state.get();
  const next = change(text, selection);
  if (!next) return;
  editor.publish({ snippet: null, find: { ...find, open: false } });
  editor.select(next);
}
