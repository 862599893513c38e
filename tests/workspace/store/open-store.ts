/**
 * The store as the app runs it, over a real device host, with a terminal beside it: this process writes
 * into the same folder.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterAll, beforeAll } from "vitest";
import type * as Store from "../../../src/workspace/store.ts";
import type { Fault } from "../../device/faults.mjs";
import { buildHost, Host, temporaryFolder } from "../../device/host.ts";
import { openPage } from "../../platform/page.ts";

export type OpenStore = typeof Store;

const preload = fileURLToPath(new URL("../../device/faults.mjs", import.meta.url));

/** A page that was loaded anew. The store is not started yet. */
export async function openStore(host: Host): Promise<OpenStore> {
  await openPage(host);
  return import("../../../src/workspace/store.ts");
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

/** A phone for the tests of one file. */
export class Phone {
  readonly data = temporaryFolder();
  readonly terminal = new Terminal(this.data);
  private readonly faults = join(this.data, "faults.json");
  private host: Host | null = null;

  constructor() {
    let built: Awaited<ReturnType<typeof buildHost>>;
    beforeAll(async () => {
      built = await buildHost();
      const environment = { FAULTS: this.faults };
      this.host = await Host.start(built.programs, this.data, { preload, environment });
    });
    afterAll(async () => {
      await this.host?.stop();
      built.remove();
    });
  }

  /** The app on a phone that never had it, or that has these files and records. */
  async install(
    files: Record<string, string | Uint8Array> = {},
    records: Record<string, string> = {},
  ): Promise<OpenStore> {
    const store = await this.open();
    this.heal();
    for (const folder of ["documents/kawung-ide", "records"]) {
      rmSync(join(this.data, folder), { recursive: true, force: true });
    }
    mkdirSync(join(this.data, "records"));
    for (const [path, content] of Object.entries(files)) this.terminal.write(path, content);
    for (const [key, value] of Object.entries(records)) {
      writeFileSync(this.recordFile(key), value);
    }
    await store.initWorkspace();
    return store;
  }

  /** The app's page is loaded anew and started. */
  async load(): Promise<OpenStore> {
    const store = await this.open();
    await store.initWorkspace();
    return store;
  }

  /** From here on the page before can change nothing more. */
  private async open(): Promise<OpenStore> {
    if (this.host === null) throw new Error("The host is not started yet.");
    const store = await openStore(this.host);
    const { connectDevice } = await import("../../../src/platform/device.ts");
    await connectDevice();
    return store;
  }

  /** What the app has stored under the name; empty without a record. */
  record(name: string): string {
    const file = this.recordFile(name);
    return existsSync(file) ? readFileSync(file, "utf8") : "";
  }

  recordFile(name: string): string {
    return join(this.data, "records", `kawung-ide.${name}.v1.txt`);
  }

  /** Lets a call of the device's program fail, see `faults.mjs`. */
  fail(fault: Fault): void {
    writeFileSync(this.faults, JSON.stringify(fault));
  }

  heal(): void {
    rmSync(this.faults, { force: true });
  }
}
