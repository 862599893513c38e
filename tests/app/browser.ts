/**
 * Opens built pages of the app in Chromium as a phone would show them. Nothing listens on a port: the
 * browser's requests are answered from the build and by the device host's own methods, which work in
 * a folder that goes away with the page.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Readable } from "node:stream";
import {
  type Browser,
  type BrowserContext,
  chromium,
  type Frame,
  type Locator,
  type Page,
  type Route,
} from "playwright-core";
import { fileMethods } from "../../device/files.ts";
import { keyValueMethods } from "../../device/key-value.ts";
import type { Method } from "../../device/parameters.ts";
import { PrivateFolder } from "../../device/private-folder.ts";
import { toRequestError } from "../../device/request-error.ts";
import { receiveUpload } from "../../device/transfer.ts";
import { cariPerambanTanpaJendela } from "../../scripts/peramban.mjs";
import type { DeviceInformation } from "../../src/platform/device-protocol.ts";
import { buildOnce } from "../bantuan/build-once.ts";

export interface PageOptions {
  width?: number;
  height?: number;
  colorScheme?: "light" | "dark";
  /** Key-value storage as an earlier visit has left it. */
  records?: Record<string, string>;
  /** Runs before each request to the device: may wait, or throw to make the request fail. */
  onRequest?: (method: string, parameters: { key?: string }) => unknown;
  /** Files of the build that do not arrive. */
  lost?: RegExp;
  /** Runs in the page before its own scripts. */
  prepare?: () => void;
  /** In milliseconds: timers of this length run when the test calls `fireTimers`, and never before. */
  heldTimers?: number;
}

export interface BuiltPage {
  open(options?: PageOptions): Promise<Page>;
  /** Closes all pages: to be called after each test. */
  closePages(): Promise<void>;
  close(): Promise<void>;
}

const ORIGIN = "http://localhost";
const DEVICE = "/device/";
const TYPES: Record<string, string> = {
  html: "text/html",
  js: "text/javascript",
  css: "text/css",
  png: "image/png",
  woff2: "font/woff2",
};

let running: Promise<Browser> | null = null;

/** One for all test files of a process. Each closes what it has opened there, but not the browser. */
export function sharedBrowser(): Promise<Browser> {
  running ??= startBrowser().catch((error) => {
    running = null;
    throw error;
  });
  return running;
}

async function startBrowser(): Promise<Browser> {
  const executablePath = cariPerambanTanpaJendela();
  if (!executablePath) throw new Error("Chromium is missing.");
  // Pages that follow each other in a process begin sooner.
  const browser = await chromium.launch({
    executablePath,
    args: ["--renderer-process-limit=1"],
  });
  browser.on("disconnected", () => {
    running = null;
  });
  return browser;
}

/**
 * `html` is a file below the project's root: the app's own "index.html" or a page of a test. Its pages have
 * nothing in common but the browser's process, which the empty one keeps for the next.
 */
export async function buildPage(html: string): Promise<BuiltPage> {
  const app = join(await buildOnce(), "app");
  const browser = await sharedBrowser();
  const context = await browser.newContext({
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: "id-ID",
  });
  const empty = await context.newPage();
  await empty.route(`${ORIGIN}/`, (route) => route.fulfill({ contentType: "text/html", body: "" }));
  await empty.goto(ORIGIN);
  return {
    open: (options = {}) => openPage(context, app, html, options),
    closePages: async () => {
      const pages = context.pages().filter((page) => page !== empty);
      await Promise.all(pages.map((page) => page.close()));
    },
    close: () => context.close(),
  };
}

async function openPage(
  context: BrowserContext,
  app: string,
  html: string,
  {
    width = 412,
    height = 915,
    colorScheme = "dark",
    records,
    onRequest,
    lost,
    prepare,
    heldTimers,
  }: PageOptions,
): Promise<Page> {
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  await session.send("Storage.clearDataForOrigin", { origin: ORIGIN, storageTypes: "all" });
  await session.detach();
  await page.setViewportSize({ width, height });
  await page.emulateMedia({ colorScheme });
  const data = mkdtempSync(join(tmpdir(), "kawung-page-"));
  page.on("close", () => rmSync(data, { recursive: true, force: true }));
  const folder = new PrivateFolder(join(data, "documents"));
  const methods = deviceMethods(folder, data);
  for (const [key, value] of Object.entries(records ?? {})) {
    methods["kv.set"]?.({ key, value, page: "", number: 1 });
  }

  await page.route(`${ORIGIN}/**`, async (route) => {
    const { pathname: path, searchParams } = new URL(route.request().url());
    if (lost?.test(path)) return route.abort();
    if (!path.startsWith(DEVICE)) return serveFile(route, join(app, path));
    const method = path.slice(DEVICE.length);
    try {
      if (method === "upload") {
        await onRequest?.(method, {});
        const content = Readable.from([route.request().postDataBuffer() ?? Buffer.alloc(0)]);
        return await answer(route, await receiveUpload(folder, searchParams, content, () => {}));
      }
      const parameters = route.request().postDataJSON();
      await onRequest?.(method, parameters);
      await answer(route, methods[method]?.(parameters));
    } catch (error) {
      const { code, message } = toRequestError(error);
      await route.fulfill({ status: 400, json: { code, message } });
    }
  });
  if (prepare) await page.addInitScript(prepare);
  if (heldTimers) await page.addInitScript(holdTimers, heldTimers);
  await page.goto(`${ORIGIN}/${html}`);
  return page;
}

/** Runs in the page, before its own scripts. */
export function holdTimers(length: number): void {
  const start = window.setTimeout.bind(window);
  const clear = window.clearTimeout.bind(window);
  const held = new Map<number, () => void>();
  Object.assign(window, {
    setTimeout(work: () => void, ms?: number, ...rest: unknown[]) {
      if (ms !== length) return start(work, ms, ...rest);
      const id = start(() => {}, 1e9);
      held.set(id, work);
      return id;
    },
    clearTimeout(id?: number) {
      held.delete(id ?? 0);
      clear(id);
    },
    fireTimers() {
      const due = [...held.values()];
      held.clear();
      for (const work of due) work();
      return due.length;
    },
    releaseTimers() {
      Object.assign(window, { setTimeout: start, clearTimeout: clear });
    },
  });
}

/** Returns how many there were. */
export const fireTimers = (page: Page | Frame) => page.evaluate<number>("fireTimers()");
/** New timers run by themselves again. */
export const releaseTimers = (page: Page) => page.evaluate("releaseTimers()");

/**
 * Two taps, a tenth of a second apart on the browser's clock, however long the machine takes for them.
 * The second one may meet what the first one has brought under the finger.
 */
export async function doubleTap(page: Page, target: Locator): Promise<void> {
  // What comes up by itself takes no tap at first.
  await target.tap({ trial: true });
  const box = await target.boundingBox();
  if (!box) throw new Error(`${target} is not to be seen.`);
  const finger = await page.context().newCDPSession(page);
  const point = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  const start = Date.now() / 1000;
  for (const timestamp of [start, start + 0.1]) {
    for (const type of ["touchStart", "touchEnd"] as const) {
      const touchPoints = type === "touchStart" ? [point] : [];
      await finger.send("Input.dispatchTouchEvent", { type, touchPoints, timestamp });
    }
  }
  await finger.detach();
}

function deviceMethods(folder: PrivateFolder, data: string): Record<string, Method> {
  const information: DeviceInformation = {
    documents: folder.path,
    frames: ORIGIN,
    git: false,
    database: false,
    node: "26",
    processor: "arm64",
    sessions: [],
  };
  return {
    ...fileMethods(folder),
    ...keyValueMethods(join(data, "records")),
    "lease.take": () => information,
  };
}

/** Bytes travel behind one that the page drops, as the device host sends them. */
function answer(route: Route, result: unknown): Promise<void> {
  if (!(result instanceof Uint8Array)) return route.fulfill({ json: { result: result ?? null } });
  return route.fulfill({ body: Buffer.concat([Buffer.from("."), result]) });
}

function serveFile(route: Route, file: string): Promise<void> {
  if (!existsSync(file)) return route.fulfill({ status: 404 });
  const contentType = TYPES[file.slice(file.lastIndexOf(".") + 1)];
  return route.fulfill({ body: readFileSync(file), contentType });
}
