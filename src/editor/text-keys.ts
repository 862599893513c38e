/**
 * Tab and Escape in the text. Tab writes there, and so that keys lead out of the text as well, it goes on
 * to the next button after an Escape that found nothing to close.
 */
import {
  acceptCompletion,
  cancelSnippet,
  nextSnippetStop,
  previousSnippetStop,
} from "./completion/completion-actions.ts";
import { shownCompletions } from "./completion/completion-requests.ts";
import { outdent } from "./controls/line-actions.ts";
import type { EditorCore, EditorState } from "./editor-core.ts";
import { lineStartAt } from "./text/text-selection.ts";
import { pressIndentKey } from "./typing.ts";

/** The listener returns whether it had a use for the key. */
export function textKeys(editor: EditorCore): (event: KeyboardEvent) => boolean {
  let lastEscape: KeyboardEvent | null = null;
  return (event) => {
    const { key, shiftKey, ctrlKey, altKey, metaKey, isComposing } = event;
    if (isComposing || ctrlKey || altKey || metaKey || key === "Shift") return false;
    // Whoever has closed something with it has prevented its default by now.
    const isLeaving = lastEscape?.defaultPrevented === false;
    lastEscape = key === "Escape" ? event : null;
    if (key === "Escape") return dismissOffer(editor);
    if (key !== "Tab" || isLeaving || editor.file.readOnly) return false;
    if (shiftKey) stepBack(editor);
    else stepOn(editor);
    return true;
  };
}

function stepOn(editor: EditorCore): void {
  const state = editor.state.get();
  const first = shownCompletions(state)?.items[0];
  if (first) acceptCompletion(editor, first);
  else pressTab(editor);
}

/** To the next place that a suggestion leaves to be filled in; without one it indents. */
export function pressTab(editor: EditorCore): void {
  editor.finishTyping();
  if (isFillingIn(editor.state.get())) nextSnippetStop(editor);
  else pressIndentKey(editor);
}

function stepBack(editor: EditorCore): void {
  const state = editor.state.get();
  if (isFillingIn(state) && state.snippet?.index) previousSnippetStop(editor);
  else outdent(editor);
}

/** Whoever has gone to another line is not led back to the snippet. */
function isFillingIn({ snippet, selection, text }: EditorState): boolean {
  // A place that was cleared in part is none any more, and the next one waits.
  const stop = snippet?.stops[Math.max(0, snippet.index)];
  return stop !== undefined && lineStartAt(text, stop.start) === lineStartAt(text, selection.end);
}

/** False when there is nothing that lies on the text. */
function dismissOffer(editor: EditorCore): boolean {
  const state = editor.state.get();
  if (shownCompletions(state)) editor.publish({ completions: null });
  else if (state.snippet) cancelSnippet(editor);
  else return false;
  return true;
}
