/**
 * What is known of the kept engine package. While a page works with it, it counts as one that hangs: if it
 * does, nobody takes that back, and the next start does without it. Only a page that was hidden or closed
 * takes it back, since one that hangs never hears of that. A package that has worked with this very build
 * of the app need not be tried out again.
 */
import { appState, subscribeAppState } from "../../../platform/app-state.ts";
import { keyValue } from "../../../platform/key-value.ts";
import { lspSession } from "../texts/language-documents.ts";
import { servicesReady } from "./services.ts";

export type EngineTrust = "works" | "hangs" | "silent" | "unknown";

const TRUST_KEY = "kawung-ide.engine-import.v1.keadaan";
/** Followed by the time, in milliseconds since 1970, which the version before did not note. */
const STARTING = "dimulai";
/** Another one for every build. */
const APP_BUILD = new URL(import.meta.url).pathname;
/** It did not answer when this build tried it out, and each start would wait for it again. */
const SILENT = `diam ${APP_BUILD}`;
const TRUST = new Map<string | null, EngineTrust>([
  [SILENT, "silent"],
  [APP_BUILD, "works"],
]);

let stopListening = () => {};
let hasWorked = false;

/** `since`: when the page began to work with a package that hangs. */
export async function engineTrust(): Promise<{ trust: EngineTrust; since?: Date }> {
  const noted = await keyValue.get(TRUST_KEY);
  const [word, time] = noted?.split(" ") ?? [];
  if (word === STARTING)
    return { trust: "hangs", since: time ? new Date(Number(time)) : undefined };
  return { trust: TRUST.get(noted) ?? "unknown" };
}

/** Resolves when it is on disk. */
export function noteEngineStart(): Promise<void> {
  stopListening();
  hasWorked = false;
  stopListening = subscribeAppState((state) => {
    if (state === "background") void noteIdleEngine();
  });
  return keyValue.set(TRUST_KEY, startingNow());
}

function startingNow(): string {
  return `${STARTING} ${Date.now()}`;
}

/** Tries another package out. One that hangs takes the page with it, and the kept one is not to blame. */
export async function withoutBlame<Result extends { ok: boolean }>(
  trial: () => Promise<Result>,
): Promise<Result> {
  await noteIdleEngine();
  const result = await trial();
  // A page that is hidden may be ended at any time.
  if (!result.ok && appState() !== "background") {
    await keyValue.set(TRUST_KEY, startingNow()).catch(() => {});
  }
  return result;
}

/** The package was not started after all. */
export function forgetEngineStart(): Promise<void> {
  stopListening();
  return keyValue.remove(TRUST_KEY);
}

/** The package did not answer in time. */
export function noteSilentEngine(): Promise<void> {
  stopListening();
  return keyValue.set(TRUST_KEY, SILENT);
}

/** Notes it once editor and console have come up with the engine. */
export async function noteWorkingEngine(): Promise<void> {
  try {
    await servicesReady();
    await lspSession()?.siap;
    hasWorked = true;
  } catch {
    // It will be tried out again.
  }
}

/** The page does not work with the package now. Never rejects. */
async function noteIdleEngine(): Promise<void> {
  try {
    await (hasWorked ? keyValue.set(TRUST_KEY, APP_BUILD) : keyValue.remove(TRUST_KEY));
  } catch {
    // The next start does without the package, and says so.
  }
}
