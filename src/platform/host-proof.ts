/**
 * Whether whoever answers at this page's address is still the host that has served it. When that one has ended,
 * another program on the device can have its port within 20 ms, and would get what the page sends there: texts,
 * the cookie, the key. So the page asks first, with a text that was never used before, and only the host can
 * sign it.
 *
 * The key for that came from the host and stays in this module. A page that the other program serves at the
 * same address can read all that lies in storage.
 */
import { CHALLENGE_HEADER, PROOF_HEADER, PROOF_PATH } from "./device-protocol.ts";
import { signature } from "./digest.ts";

/** So long after a proof nobody else can be there. */
const PROVEN_MS = 20;
/** What is sent while the page is being left cannot wait for an answer. */
const LEAVING_MS = 1000;

/** Empty until the host has let this page work: before that there is nothing to keep from anybody. */
let key = "";
/** Up to this moment nobody has to ask; null from the loss of the connection to the next proof. */
let provenUntil: number | null = null;
let losses = 0;
let asking: Promise<boolean> | null = null;
let stopWaiting: (isThere: boolean) => void = () => {};

/** To be called with what the host has said when it let the page work. */
export function trustHost(proofKey: string): void {
  if (!key) {
    window.addEventListener("beforeunload", leave, { capture: true });
    document.addEventListener("visibilitychange", leaveWhenHidden, { capture: true });
  }
  key = proofKey;
  provenUntil = performance.now() + PROVEN_MS;
}

/** The connection is lost, and whoever answers from here on is unknown. */
export function loseHost(): void {
  losses++;
  provenUntil = null;
}

/** For requests that cannot wait for a proof. */
export function isHostLost(): boolean {
  return Boolean(key) && provenUntil === null;
}

/** Settles at once where no proof is needed. False when nobody answers, or somebody else does. */
export async function isHostThere(): Promise<boolean> {
  if (!key || (provenUntil !== null && performance.now() < provenUntil)) return true;
  asking ??= new Promise<boolean>((resolve) => {
    stopWaiting = resolve;
    ask().then(resolve);
  }).finally(() => {
    asking = null;
  });
  return asking;
}

/** Loads a module of the app. Another program at its address would answer with one of its own. */
export async function fromHost<Module>(load: () => Promise<Module>): Promise<Module> {
  if (await isHostThere()) return load();
  throw new Error("Program perangkat tidak menjawab.");
}

export function newChallenge(): string {
  return crypto.getRandomValues(new Uint32Array(8)).join("-");
}

/** Each answer counts only with its proof. */
export function isFromHost(challenge: string, proof: string | null): boolean {
  if (!key || proof === signature(key, challenge)) return true;
  loseHost();
  return false;
}

async function ask(): Promise<boolean> {
  const before = losses;
  const challenge = newChallenge();
  const headers = { [CHALLENGE_HEADER]: challenge };
  const answer = await fetch(PROOF_PATH, { headers, credentials: "omit" }).catch(() => null);
  // The browser breaks off the requests of a page that it closes, and only then tells the page, in the same task.
  // That says nothing about the host, and what the page sends last must not wait for another proof.
  if (answer === null) await new Promise((resolve) => setTimeout(resolve));
  // Who has answered may have ended since.
  if (losses !== before) return ask();
  if (answer === null || !isFromHost(challenge, answer.headers.get(PROOF_HEADER))) {
    provenUntil = null;
    return false;
  }
  provenUntil = performance.now() + PROVEN_MS;
  return true;
}

function leaveWhenHidden(): void {
  if (document.visibilityState === "hidden") leave();
}

function leave(): void {
  if (provenUntil === null) return;
  provenUntil = performance.now() + LEAVING_MS;
  stopWaiting(true);
}
