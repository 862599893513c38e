/**
 * The store as the app runs it, over a real device host, with a terminal beside it: this process writes
 * into the same folder. Each opening is a page that was loaded anew.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { vi } from "vitest";
import type * as Store from "../../../src/workspace/store.ts";
import type { Host } from "../../device/host.ts";
import { openPage } from "../../platform/page.ts";

export type OpenStore = typeof Store;

/** What the page shows of the app to its user, as the browser tells it. */
const view = { visibilityState: "visible", isFocused: true };
const listeners = new Set<() => void>();

/** The store, not started yet. */
export async function openStore(host: Host): Promise<OpenStore> {
  listeners.clear();
  Object.assign(view, { visibilityState: "visible", isFocused: true });
  const addEventListener = (_name: string, listener: () => void) => listeners.add(listener);
  vi.stubGlobal("document", {
    get visibilityState() {
      return view.visibilityState;
    },
    hasFocus: () => view.isFocused,
    addEventListener,
  });
  vi.stubGlobal("window", { addEventListener });
  await openPage(host);
  return import("../../../src/workspace/store.ts");
}

/** The user looks at another app, or comes back. */
export function setVisible(isVisible: boolean): void {
  view.visibilityState = isVisible ? "visible" : "hidden";
  for (const listener of [...listeners]) listener();
}

/** The project's folder as a terminal beside the app sees it. */
export class Terminal {
  readonly root: string;

  constructor(data: string) {
    this.root = join(data, "documents", "kawung-ide", "workspace");
  }

  write(path: string, content: string | Uint8Array): void {
    mkdirSync(dirname(join(this.root, path)), { recursive: true });
    writeFileSync(join(this.root, path), content);
  }

  read(path: string): string {
    return readFileSync(join(this.root, path), "utf8");
  }

  delete(path: string): void {
    rmSync(join(this.root, path), { recursive: true });
  }
}
