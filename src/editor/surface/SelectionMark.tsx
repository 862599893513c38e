/*
 * Paints the background of a selection line by line, for the lines in view only. The store gives
 * the selection or null, and with null nothing is drawn. The text is repeated in the marks, so
 * that its own width puts the coloured part in the right place.
 */
import { useStore } from "../../platform/store.ts";
import { useIdeTheme } from "../../ui/theme/theme.ts";
import type { EditorCore, EditorState } from "../editor-core.ts";
import { cursorForOffset } from "../text/caret.ts";
import { selectedRange } from "../text/text-selection.ts";
import { windowOfLines } from "./text-window.ts";
import type { Viewport } from "./viewport.ts";

interface SelectionMarkProps {
  editor: EditorCore;
  viewport: Viewport;
}

/** Shows the selection while the focus is elsewhere: a text field then hides its own. */
export function SelectionMark({ editor, viewport }: SelectionMarkProps) {
  const shown = useStore(editor.state, pickHiddenSelection);
  // The value is not needed, but the subscription is: linesInView is read straight from the
  // viewport, and a change of blocks has to draw the marks again.
  useStore(viewport.blocks);
  const { colors } = useIdeTheme();
  if (!shown) return null;
  const { text, start, end, caret } = shown;
  const inView = viewport.linesInView();
  const first = Math.max(inView.first, cursorForOffset(text, start, caret).line);
  const last = Math.min(inView.last, cursorForOffset(text, end, caret).line);
  const marks = [];
  for (let line = first; line <= last; line++) {
    const own = windowOfLines(text, { first: line, last: line });
    // For a line from offset 10 and a selection from 14, offsets 10 to 14 are laid out without
    // colour and push the mark to its place. On later lines that part is empty.
    const from = Math.max(start, own.start);
    marks.push(
      <div
        key={line}
        style={{ position: "absolute", top: `calc(var(--line-height) * ${line - 1})` }}
      >
        {text.slice(own.start, from)}
        <span style={{ backgroundColor: colors.selection }}>
          {text.slice(from, Math.min(end, own.end))}
        </span>
      </div>,
    );
  }
  return marks;
}

function pickHiddenSelection({ text, selection, focused, caret }: EditorState) {
  const { low, high } = selectedRange(text, selection);
  return focused || low === high ? null : { text, start: low, end: high, caret };
}
