import { vi } from "vitest";
import type { Host } from "../device/host.ts";
import { enterPage, type PageDevice } from "./page-globals.ts";

/** Loads the platform modules anew as a page that was opened at the host's printed address. */
export async function openPage(host: Host | PageDevice): Promise<void> {
  vi.resetModules();
  await enterPage(host);
}
