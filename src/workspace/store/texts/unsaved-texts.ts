/**
 * Texts that the disk has refused: it is full, or the file would be too large. The next editor of the
 * path shows the text, and whoever asks editors for theirs offers it to the disk again. Nobody else has it,
 * so the browser asks before the page closes.
 */
import { askBeforeLeaving } from "../../../platform/page-leaving.ts";
import { rememberByPath } from "../path-memory.ts";
import { registerEditorFlusher } from "./editor-flushers.ts";

type Offer = (path: string, text: string) => void;

interface UnsavedText {
  readonly text: string;
  readonly offer: Offer;
  /** Ends the offers and the question. */
  readonly leave: () => void;
}

const texts = new Map<string, UnsavedText>();
rememberByPath({
  forget(isGone) {
    for (const path of unsavedPaths().filter(isGone)) dropUnsavedText(path);
  },
  move(newPath) {
    for (const [path, { text, offer }] of [...texts]) {
      if (newPath(path) === path) continue;
      dropUnsavedText(path);
      keepUnsavedText(newPath(path), text, offer);
    }
  },
});

export function unsavedText(path: string): string | undefined {
  return texts.get(path)?.text;
}

export function unsavedPaths(): string[] {
  return [...texts.keys()];
}

export function keepUnsavedText(path: string, text: string, offer: Offer): void {
  dropUnsavedText(path);
  const unregister = registerEditorFlusher(path, () => {
    const latest = texts.get(path);
    if (latest) offer(path, latest.text);
  });
  const stopAsking = askBeforeLeaving();
  const leave = () => {
    unregister();
    stopAsking();
  };
  texts.set(path, { text, offer, leave });
}

/** True when there was one. */
export function dropUnsavedText(path: string): boolean {
  texts.get(path)?.leave();
  return texts.delete(path);
}
