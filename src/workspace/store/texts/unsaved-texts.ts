/**
 * Texts that are not in their files yet: typed a moment ago and on their way, or refused by the disk,
 * because it is full or the file would be too large.
 */
import { askBeforeLeaving } from "../../../platform/page-leaving.ts";
import { pathTable, rememberByPath } from "../path-memory.ts";

const texts = pathTable<string>();
/** Of refused texts, which nobody else has: the browser asks before the page closes. */
const questions = new Map<string, () => void>();
rememberByPath({ forget: askForRefusedOnly, move: askForRefusedOnly });

export function unsavedText(path: string): string | undefined {
  return texts.get(path);
}

export function unsavedPaths(): string[] {
  return [...texts.keys()];
}

export function keepUnsavedText(path: string, text: string): void {
  texts.set(path, text);
}

export function noteRefusal(path: string): void {
  if (texts.has(path) && !questions.has(path)) questions.set(path, askBeforeLeaving());
}

/** True when there was one. */
export function dropUnsavedText(path: string): boolean {
  const isDropped = texts.delete(path);
  askForRefusedOnly();
  return isDropped;
}

/** A refused text that has moved is offered to the disk again, and asked about if that fails. */
function askForRefusedOnly(): void {
  for (const [path, stopAsking] of questions) {
    if (texts.has(path)) continue;
    stopAsking();
    questions.delete(path);
  }
}
