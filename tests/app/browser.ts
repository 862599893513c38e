/** Opens built pages of the app in Chromium as a phone or a computer shows them, each with a host of its own. */
import { join } from "node:path";
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
  type Frame,
  type LaunchOptions,
  type Locator,
  type Page,
} from "playwright-core";
import { cariPeramban, cariPerambanTanpaJendela } from "../../scripts/peramban.mjs";
import { browserOnce, buildOnce } from "../bantuan/build-once.ts";
import { type PageHostOptions, startPageHost } from "./page-host.ts";

export interface PageOptions extends PageHostOptions {
  width?: number;
  height?: number;
  colorScheme?: "light" | "dark";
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

const EMPTY_PAGE = "http://127.0.0.1/";

/** Not in this module, which is loaded anew after some files. */
const shared = globalThis as { testBrowser?: Promise<Browser> | null };

/** One for all test files of a process. Each closes what it has opened there, but not the browser. */
export function sharedBrowser(): Promise<Browser> {
  shared.testBrowser ??= startBrowser().catch((error) => {
    shared.testBrowser = null;
    throw error;
  });
  return shared.testBrowser;
}

/** Only a whole browser has error pages, and keeps pages for the way back. */
export async function startWholeBrowser(options: LaunchOptions = {}): Promise<Browser> {
  await browserOnce();
  return chromium.launch({ executablePath: cariPeramban() ?? "", ...options });
}

async function startBrowser(): Promise<Browser> {
  await browserOnce();
  const executablePath = cariPerambanTanpaJendela();
  if (!executablePath) throw new Error("Chromium is missing.");
  const browser = await chromium.launch({
    executablePath,
    args: [
      // A page finds there what the one before it has compiled.
      "--renderer-process-limit=1",
      // Other tests need the processors that helper threads would take.
      "--js-flags=--no-script-streaming --single-threaded-gc",
    ],
  });
  browser.on("disconnected", () => {
    shared.testBrowser = null;
  });
  return browser;
}

/** For pages of the app. A test taps faster than any finger, and yet none of its taps is a second one. */
export async function openContext(
  browser: Browser,
  options: BrowserContextOptions,
): Promise<BrowserContext> {
  const context = await browser.newContext({ locale: "id-ID", ...options });
  await context.addInitScript(spaceTaps, NEXT_IS_SECOND);
  return context;
}

const NEXT_IS_SECOND = "next-tap-is-second";

/** Runs in the page, before its own scripts. On the page's clock each tap follows a second after the one before. */
function spaceTaps(nextIsSecond: string): void {
  let space = 0;
  let isSecond = false;
  window.addEventListener(nextIsSecond, () => {
    isSecond = true;
  });
  const onPointerDown = () => {
    if (!isSecond) space += 1000;
    isSecond = false;
  };
  const onClick = (event: MouseEvent) => {
    if (!event.isTrusted) return;
    Object.defineProperty(event, "timeStamp", { value: event.timeStamp + space });
  };
  window.addEventListener("pointerdown", onPointerDown, { capture: true });
  window.addEventListener("click", onClick, { capture: true });
}

/**
 * `html` is a file below the project's root: the app's own "index.html" or a page of a test. Its pages have
 * nothing in common but the browser's process, which the empty one keeps for the next. On a "desk" there is a
 * mouse, and no screen that feels fingers.
 */
export async function buildPage(html: string, place: "hand" | "desk" = "hand"): Promise<BuiltPage> {
  const app = join(await buildOnce(), "app");
  const browser = await sharedBrowser();
  const phone = { deviceScaleFactor: 2, isMobile: true, hasTouch: true };
  const context = await openContext(browser, place === "hand" ? phone : {});
  const empty = await context.newPage();
  await empty.route(EMPTY_PAGE, (route) => route.fulfill({ contentType: "text/html", body: "" }));
  await empty.goto(EMPTY_PAGE);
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
    prepare,
    heldTimers,
    ...hostOptions
  }: PageOptions,
): Promise<Page> {
  const page = await context.newPage();
  await page.setViewportSize({ width, height });
  await page.emulateMedia({ colorScheme });
  const host = await startPageHost(app, hostOptions);
  page.on("close", host.close);
  // A page before it may have had the same port.
  const session = await context.newCDPSession(page);
  const { origin } = host;
  await session.send("Storage.clearDataForOrigin", { origin, storageTypes: "all" });
  await session.detach();
  if (prepare) await page.addInitScript(prepare);
  if (heldTimers) await page.addInitScript(holdTimers, heldTimers);
  await page.goto(`${origin}/${html}`);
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
    if (timestamp !== start)
      await page.evaluate((n) => dispatchEvent(new Event(n)), NEXT_IS_SECOND);
    for (const type of ["touchStart", "touchEnd"] as const) {
      const touchPoints = type === "touchStart" ? [point] : [];
      await finger.send("Input.dispatchTouchEvent", { type, touchPoints, timestamp });
    }
  }
  await finger.detach();
}
