import { isKawungPath } from "../../workspace/model/language-packs.ts";
import { complete } from "../../workspace/store.ts";
import type { EditorCore } from "../editor-core.ts";
import { completionPrefix, rankCompletions, shouldRequestCompletion } from "./completion.ts";

/** After a key, before the language server is asked: most keys are followed by another. */
const REQUEST_DELAY_MS = 250;

/** Offers completions while the user types, never for a caret that only moves. Returns the way out. */
export function offerCompletions(editor: EditorCore): () => void {
  if (!isKawungPath(editor.file.path)) return () => {};
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isChecking = false;
  let last = editor.state.get();
  /** Rises with every change, so that an answer knows whether it still counts. */
  let round = 0;

  const check = () => {
    isChecking = false;
    const { text, caret, isLarge } = editor.state.get();
    if (text === last.text && caret.offset === last.caret.offset) return;
    last = editor.state.get();
    round++;
    clearTimeout(timer);
    if (editor.file.readOnly || isLarge || text === editor.seenText) return;
    editor.seenText = text;
    if (!shouldRequestCompletion(text, caret.offset)) return;
    timer = setTimeout(request, REQUEST_DELAY_MS);
  };

  const request = async () => {
    const { text, caret } = last;
    const own = round;
    try {
      const offered = await complete(editor.file.path, caret.line - 1, caret.col - 1);
      const ranked = rankCompletions(offered, completionPrefix(text, caret.offset));
      if (own === round) editor.publish({ completions: { text, offset: caret.offset, ...ranked } });
    } catch (error) {
      console.warn("Code completion request failed:", error);
    }
  };

  const unsubscribe = editor.state.subscribe(() => {
    // One change of the user's comes as several of the state.
    if (!isChecking) queueMicrotask(check);
    isChecking = true;
  });
  return () => {
    unsubscribe();
    clearTimeout(timer);
    round++;
  };
}
