/**
 * What is known of the kept engine package. While it is being started it counts as one that hangs: if it
 * does, nobody takes that back, and the next start does without it. One that has worked with this very
 * build of the app need not be tried out again.
 */
import { subscribeAppState } from "../../../platform/app-state.ts";
import { keyValue } from "../../../platform/key-value.ts";
import { lspSession } from "./language-documents.ts";
import { servicesReady } from "./services.ts";

const TRUST_KEY = "kawung-ide.engine-import.v1.keadaan";
const STARTING = "dimulai";
/** Another one for every build. */
const APP_BUILD = new URL(import.meta.url).pathname;
/** Within this time the open files have been checked and coloured, and an open preview has its page. */
const FIRST_WORK_MS = 3000;

let stopListening = () => {};

export async function engineTrust(): Promise<"works" | "hangs" | "unknown"> {
  const record = await keyValue.get(TRUST_KEY);
  if (record === STARTING) return "hangs";
  return record === APP_BUILD ? "works" : "unknown";
}

/** Resolves when it is on disk. */
export function noteEngineStart(): Promise<void> {
  stopListening();
  // Whoever leaves meanwhile says nothing against the package. A page that hangs would not hear of it.
  stopListening = subscribeAppState((state) => {
    if (state === "background") keyValue.remove(TRUST_KEY).catch(() => {});
  });
  return keyValue.set(TRUST_KEY, STARTING);
}

/** The package was not started after all. */
export function forgetEngineStart(): Promise<void> {
  stopListening();
  return keyValue.remove(TRUST_KEY);
}

/** Notes it once editor and console have worked with the engine. */
export async function noteWorkingEngine(): Promise<void> {
  try {
    await servicesReady();
    await lspSession()?.siap;
    await pause(FIRST_WORK_MS);
    await keyValue.set(TRUST_KEY, APP_BUILD);
  } catch {
    // The next start does without the package, and says so.
  } finally {
    stopListening();
  }
}

function pause(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}
