/**
 * Texts that the disk has refused: it is full, or the file would be too large. The next editor of the
 * path shows the text, and whoever asks editors for theirs offers it to the disk again. Nobody else has it,
 * so the browser asks before the page closes.
 */
import { askBeforeLeaving } from "../../../platform/page-leaving.ts";
import { registerEditorFlusher } from "./editor-flushers.ts";

type Offer = (path: string, text: string) => void;

interface UnsavedText {
  readonly text: string;
  readonly offer: Offer;
  /** Ends the offers and the question. */
  readonly leave: () => void;
}

const texts = new Map<string, UnsavedText>();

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

export function forgetUnsavedTexts(isGone: (path: string) => boolean): void {
  for (const path of unsavedPaths().filter(isGone)) dropUnsavedText(path);
}

export function moveUnsavedTexts(map: (path: string) => string): void {
  for (const [path, { text, offer }] of [...texts]) {
    if (map(path) === path) continue;
    dropUnsavedText(path);
    keepUnsavedText(map(path), text, offer);
  }
}
