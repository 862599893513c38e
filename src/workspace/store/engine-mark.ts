/**
 * A mark that stands while a kept engine package is being started. A package that hangs leaves it
 * behind, and the next start then does without the package.
 */
import { subscribeAppState } from "../../platform/app-state.ts";
import { keyValue } from "../../platform/key-value.ts";
import { lspSession } from "./language-documents.ts";
import { ensureServices } from "./services.ts";

const MARK_KEY = "kawung-ide.engine-import.v1.dimulai";
/** Within this time the open files have been checked and coloured, and an open preview has its page. */
const FIRST_WORK_MS = 3000;

export async function isEngineMarked(): Promise<boolean> {
  return (await keyValue.get(MARK_KEY)) !== null;
}

/** Resolves when the mark is on disk. */
export function markEngine(): Promise<void> {
  return keyValue.set(MARK_KEY, "1");
}

export function unmarkEngine(): Promise<void> {
  return keyValue.remove(MARK_KEY);
}

/** Once editor and console have worked with the engine. If they cannot, the mark stays. */
export async function unmarkWorkingEngine(): Promise<void> {
  try {
    // At a start the services come once the current step is over.
    await new Promise((resolve) => setTimeout(resolve));
    ensureServices();
    await lspSession()?.siap;
    await firstWork();
    await unmarkEngine();
  } catch {
    // The next start does without the package, and says so.
  }
}

/** Also over when the user leaves the app: a page that hangs would not hear of it. */
function firstWork(): Promise<void> {
  return new Promise((resolve) => {
    const unsubscribe = subscribeAppState((state) => {
      if (state === "background") end();
    });
    const timer = setTimeout(end, FIRST_WORK_MS);
    function end(): void {
      clearTimeout(timer);
      unsubscribe();
      resolve();
    }
  });
}
