/**
 * An editor's user types on from the text that he sees, while something else may have taken that text's place: the
 * editor follows only when no word is being composed. So each text that was not typed has a number, and an editor
 * says up to which one it has seen them.
 */
import { pathTable } from "../path-memory.ts";

/** A command of the IDE changes the file. */
interface Edit {
  readonly after: string;
  /** Null until the store has the new text. */
  readonly shown: number | null;
  readonly isTypedOver: boolean;
}

let latest = 0;
/** The last text of a program, the terminal or git. */
const others = pathTable<number>();
const edits = pathTable<Edit>();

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

/** Until the edit ends, its text is no news: what is typed over it is newer, and the edit is done once more on that. */
export function beginEdit(path: string, after: string): void {
  edits.set(path, { after, shown: null, isTypedOver: false });
}

export function noteEditShown(path: string): void {
  const edit = edits.get(path);
  if (edit && edit.shown === null) edits.set(path, { ...edit, shown: ++latest });
}

export function noteTypedOver(path: string, seen: number): void {
  const edit = edits.get(path);
  if (edit && (edit.shown ?? Number.POSITIVE_INFINITY) > seen) {
    edits.set(path, { ...edit, isTypedOver: true });
  }
}

/** True when the user has typed on from the text before. Should he still do so later, he is asked. */
export function endEdit(path: string): boolean {
  const edit = edits.get(path);
  edits.delete(path);
  if (edit?.isTypedOver) return true;
  if (edit && edit.shown !== null) others.set(path, edit.shown);
  return false;
}

/** What a command is just writing into the file. */
export function textOfEdit(path: string): string | undefined {
  return edits.get(path)?.after;
}
