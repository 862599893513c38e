import { afterAll, vi } from "vitest";
import type { Host } from "../device/host.ts";
import { enterPage, leavePages, type PageDevice } from "./page-globals.ts";

/** Loads the platform modules anew as a page that was opened at the host's printed address. */
export async function openPage(host: Host | PageDevice): Promise<void> {
  vi.resetModules();
  await enterPage(host);
}

type StartTimer = (call: () => void, delay?: number) => NodeJS.Timeout;

/** Pages end with their test file, since the next one may go on in the same process. */
const timers: WeakRef<NodeJS.Timeout>[] = [];

function rememberTimers(name: "setTimeout" | "setInterval"): void {
  const start: StartTimer = globalThis[name];
  const remember: StartTimer = (...call) => {
    const timer = start(...call);
    timers.push(new WeakRef(timer));
    return timer;
  };
  vi.stubGlobal(name, Object.assign(remember, start));
}

rememberTimers("setTimeout");
rememberTimers("setInterval");

afterAll(async () => {
  vi.useRealTimers();
  for (const timer of timers) clearTimeout(timer.deref());
  await leavePages();
  vi.unstubAllGlobals();
});
