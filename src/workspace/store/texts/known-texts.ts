/**
 * What the store last knew files to hold, so that it can tell what somebody else has written since: a
 * program, the terminal, git. Only files that were opened or written stand here.
 */
import { pathTable } from "../path-memory.ts";

export interface KnownText {
  readonly text: string;
  /** The user's own, and nowhere but in the file: should somebody else replace it, it is kept. */
  readonly isOwn: boolean;
  /** The local history was given it. */
  readonly isKept: boolean;
  /**
   * What the user has typed on from: the text that the file was found with, or the last backup. Null when that was
   * replaced by something else than typing.
   */
  readonly origin: string | null;
}

const texts = pathTable<KnownText>();

export function knownText(path: string): KnownText | undefined {
  return texts.get(path);
}

export function knownPaths(): Iterable<string> {
  return texts.keys();
}

export function noteText(path: string, text: string, { isOwn = false } = {}): void {
  const known = texts.get(path);
  if (known?.text === text && !isOwn) return;
  const origin = isOwn ? (known?.origin ?? null) : text;
  texts.set(path, { text, isOwn, isKept: false, origin });
}

/** The user's texts that only their files hold. */
export function ownTexts(): [path: string, text: string][] {
  return [...texts].flatMap(([path, { text, isOwn }]) => (isOwn ? [[path, text]] : []));
}

/** The local history was given the text. */
export function noteKept(path: string, text: string): void {
  const known = texts.get(path);
  if (known?.text === text) texts.set(path, { ...known, isOwn: false, isKept: true });
}

/** The same when the page is left. The text may be newer than the file's. */
export function noteBackup(path: string, text: string): void {
  noteKept(path, text);
  const known = texts.get(path);
  if (known) texts.set(path, { ...known, origin: text });
}

/** Something else than typing takes the place of the user's text, and he may want that back. */
export function forgetOrigin(path: string): void {
  const known = texts.get(path);
  if (known) texts.set(path, { ...known, origin: null });
}

export function forgetText(path: string): void {
  texts.delete(path);
}
