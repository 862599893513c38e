/**
 * Typed text that the store doesn't have yet. An editor keeps it for a moment; whoever reads or rewrites
 * the project's texts asks for it first.
 */

/** For what was asked in a workspace that is no longer there. */
export const WORKSPACE_CHANGED = "Workspace sudah berganti. Tidak ada yang diubah.";

export interface FlushRequest {
  /**
   * The text will be replaced at once for the user, who wants that more than to finish his word: a
   * keyboard that still composes it would put the old text back.
   */
  readonly endsWord: boolean;
}

type Flush = (request: FlushRequest) => void;

const flushers = new Map<string, Set<Flush>>();
const listeners = new Set<() => void>();
let epoch = 0;
let edits = 0;

/** Returns the function that ends it. */
export function registerEditorFlusher(path: string, flush: Flush): () => void {
  const own = flushers.get(path) ?? new Set();
  flushers.set(path, own.add(flush));
  return () => {
    own.delete(flush);
    if (own.size === 0 && flushers.get(path) === own) flushers.delete(path);
  };
}

/** Tells of each change in an editor, at once; the store gets the text later. Returns the function that ends it. */
export function subscribeEditorEdits(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Called with every key, so it must cost nothing when nobody listens. */
export function tellOfEditorEdit(): void {
  edits++;
  for (const listener of listeners) listener();
}

/** So many changes were made in editors, by their users. */
export function editorEdits(): number {
  return edits;
}

/** The store has all that was typed; it may be on its way to the disk. */
export function handOverEdits({ endsWord }: FlushRequest = { endsWord: false }): void {
  for (const flush of [...flushers.values()].flatMap((own) => [...own])) flush({ endsWord });
}

/** The file has another text now. Whoever types on in it does so there, also with a word that he has begun. */
export function tellEditorsOf(path: string): void {
  for (const flush of [...(flushers.get(path) ?? [])]) flush({ endsWord: true });
}

/** Rises when the whole workspace is replaced: text typed before that belongs nowhere. */
export function currentEditorEpoch(): number {
  return epoch;
}

/** What editors still hold was typed into a workspace that is gone. */
export function dropEditorEdits(): void {
  epoch++;
  flushers.clear();
}
