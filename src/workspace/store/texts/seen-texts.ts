/**
 * An editor's user types on from the text that he sees, while somebody else may have put another one in its place: the
 * editor follows only when no word is being composed. So each text that was not typed has a number, and an editor
 * says up to which one it has seen them.
 */
import { pathTable } from "../path-memory.ts";

let latest = 0;
/** The last text of a program, the terminal, git or a command of the IDE. */
const others = pathTable<number>();

export function seenTexts(): number {
  return latest;
}

export function noteOthersText(path: string): void {
  others.set(path, ++latest);
}

/** The user has typed on from a text that somebody else has replaced. */
export function isOthersUnseen(path: string, seen: number): boolean {
  return (others.get(path) ?? 0) > seen;
}
