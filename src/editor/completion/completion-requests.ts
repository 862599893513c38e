import { isKawungPath } from "../../workspace/model/language-packs.ts";
import { complete } from "../../workspace/store.ts";
import type { CompletionList, EditorCore, EditorState } from "../editor-core.ts";
import { completionPrefix, rankCompletions, shouldRequestCompletion } from "./completion.ts";

/** After a key, before the language server is asked: most keys are followed by another. */
const REQUEST_DELAY_MS = 250;

/** Offers completions while the user types, never for a caret that only moves. Returns the function that ends it. */
export function offerCompletions(editor: EditorCore): () => void {
  if (!isKawungPath(editor.file.path)) return () => {};
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isChecking = false;
  let last = editor.state.get();

  const check = () => {
    isChecking = false;
    const { text, caret, isLarge } = editor.state.get();
    if (text === last.text && caret.offset === last.caret.offset) return;
    last = editor.state.get();
    clearTimeout(timer);
    if (editor.file.readOnly || isLarge || text === editor.seenText) return;
    editor.seenText = text;
    if (!shouldRequestCompletion(text, caret.offset)) return;
    timer = setTimeout(() => void requestCompletions(editor), REQUEST_DELAY_MS);
  };

  const unsubscribe = editor.state.subscribe(() => {
    // One change of the user's comes as several of the state.
    if (!isChecking) queueMicrotask(check);
    isChecking = true;
  });
  return () => {
    unsubscribe();
    clearTimeout(timer);
  };
}

/** Offers what fits at the caret, unless the user has gone on before the answer is there. */
export async function requestCompletions(editor: EditorCore): Promise<void> {
  const { text, caret } = editor.state.get();
  const { offset } = caret;
  try {
    const offered = await complete(editor.file.path, caret.line - 1, caret.col - 1);
    if (editor.caret.offset !== offset || editor.text !== text) return;
    const ranked = rankCompletions(offered, completionPrefix(text, offset));
    editor.publish({ completions: { text, offset, ...ranked } });
  } catch (error) {
    console.warn("Code completion request failed:", error);
  }
}

/** A list is for one text and one caret; as soon as either is another, it is gone. */
export function shownCompletions({ completions, text, caret }: EditorState): CompletionList | null {
  if (!completions || completions.items.length === 0) return null;
  return completions.text === text && completions.offset === caret.offset ? completions : null;
}
