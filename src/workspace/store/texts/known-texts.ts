/**
 * What the store last knew files to hold, so that it can tell what somebody else has written since: a
 * program, the terminal, git. Only files that were opened or written stand here.
 */
import { pathTable } from "../path-memory.ts";

export interface KnownText {
  readonly text: string;
  /** The user's own, and nowhere but in the file: should somebody else replace it, it is kept. */
  readonly isOwn: boolean;
}

const texts = pathTable<KnownText>();

export function knownText(path: string): KnownText | undefined {
  return texts.get(path);
}

export function knownPaths(): Iterable<string> {
  return texts.keys();
}

export function noteText(path: string, text: string, { isOwn = false } = {}): void {
  if (texts.get(path)?.text !== text || isOwn) texts.set(path, { text, isOwn });
}

/** The user's texts that only their files hold. From now on they are in the caller's care. */
export function takeOwnTexts(): [path: string, text: string][] {
  const own = [...texts].filter(([, { isOwn }]) => isOwn);
  for (const [path, { text }] of own) texts.set(path, { text, isOwn: false });
  return own.map(([path, { text }]) => [path, text]);
}

export function forgetText(path: string): void {
  texts.delete(path);
}
