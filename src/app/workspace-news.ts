/**
 * Tells whoever listens to the screen what happens in the workspace, wherever he is: what programs print,
 * what he has to wait for, and texts that could not be saved.
 */
import { announce } from "../platform/announcer.ts";
import { getEditorView, show, showNotice } from "../screens/editor/editor-view.ts";
import { failureOf, getState, lastLineId, subscribeWorkspace } from "../workspace/store.ts";

/** What is printed in this time is said at once. */
const GATHERING_MS = 500;
/** Of a long output the end matters, with the result; the console has all of it. */
const MAX_LINES = 8;
const MAX_CHARACTERS = 600;

/** Returns the function that ends it. */
export function tellWorkspaceNews(): () => void {
  let heardId = lastLineId();
  let savingError: string | null = null;
  let heardWork: string | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isReady = false;

  const tellPrinted = () => {
    timer = undefined;
    const { consoleLines } = getState();
    const printed = consoleLines.filter(({ id, kind }) => id > heardId && kind !== "cmd");
    heardId = consoleLines.at(-1)?.id ?? heardId;
    const end = printed.slice(-MAX_LINES).map(({ text }) => text.slice(0, MAX_CHARACTERS));
    const before = printed.length - end.length;
    if (before > 0) end.unshift(`${before} baris sebelumnya ada di Konsol.`);
    if (end.length > 0) announce(end.join("\n"));
  };

  const unsubscribe = subscribeWorkspace(() => {
    const { ready, consoleLines, save, slowWork, externalConflicts } = getState();
    // What stands there at the start is a greeting, and what the last load of the page has left.
    if (ready && !isReady) heardId = lastLineId();
    const newestId = consoleLines.at(-1)?.id ?? 0;
    if (ready && newestId > heardId) timer ??= setTimeout(tellPrinted, GATHERING_MS);
    isReady = ready;
    if (slowWork !== null && slowWork !== heardWork) announce(slowWork);
    heardWork = slowWork;
    const error = save.status === "error" ? save.message : null;
    if (error === savingError || save.status === "saving") return;
    // The editor asks about these, and says the question itself.
    if ([...externalConflicts.keys()].some((path) => failureOf(path) === error)) return;
    // Beside the file's name there is no room for the reason.
    if (error !== null) showNotice(error);
    else {
      // It may still wait for a user who is in the documentation.
      if (getEditorView().notice === savingError) show({ notice: null });
      announce("Tersimpan di perangkat.");
    }
    savingError = error;
  });
  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}
