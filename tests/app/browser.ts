/**
 * Opens built pages of the app in Chromium as a phone would show them. Nothing listens on a port: the
 * browser's requests are answered from the build and from an in-memory device.
 */
import { fileURLToPath } from "node:url";
import { type Browser, chromium, type Page } from "playwright-core";
import { build } from "vite";
import { cariPeramban } from "../../scripts/peramban.mjs";

/** Answers the page's requests to the device host; throw to make one fail. */
export type Device = (method: string, params: Record<string, unknown>) => unknown;

export interface PageOptions {
  device?: Device;
  width?: number;
  height?: number;
  colorScheme?: "light" | "dark";
  /** Runs in the page before its own scripts. */
  prepare?: () => void;
}

export interface BuiltPage {
  open(options?: PageOptions): Promise<Page>;
  close(): Promise<void>;
}

const ORIGIN = "http://localhost";
const TYPES: Record<string, string> = {
  html: "text/html",
  js: "text/javascript",
  css: "text/css",
  png: "image/png",
  woff2: "font/woff2",
};

/** `html` is a file below the project's root: the app's own "index.html" or a page of a test. */
export async function buildPage(html: string): Promise<BuiltPage> {
  const files = await buildFiles(html);
  const executablePath = cariPeramban();
  if (!executablePath) throw new Error("Chromium is missing.");
  const browser = await chromium.launch({ executablePath });
  return {
    open: (options = {}) => openPage(browser, files, html, options),
    close: () => browser.close(),
  };
}

/** Keeps records as the device host does; `records` can be filled and read by the test. */
export function memoryDevice(records: Map<string, string> = new Map()): Device {
  return (method, { key, value }) => {
    if (typeof key === "string" && method === "kv.get") return records.get(key) ?? null;
    if (typeof key === "string" && method === "kv.set") records.set(key, String(value));
    return null;
  };
}

async function buildFiles(html: string): Promise<Map<string, string | Uint8Array>> {
  const root = fileURLToPath(new URL("../..", import.meta.url));
  const result = await build({
    root,
    logLevel: "warn",
    build: { write: false, minify: false, rolldownOptions: { input: `${root}${html}` } },
  });
  const files = new Map<string, string | Uint8Array>();
  for (const part of Array.isArray(result) ? result : [result]) {
    if (!("output" in part)) continue;
    for (const file of part.output) {
      files.set(`/${file.fileName}`, file.type === "chunk" ? file.code : file.source);
    }
  }
  return files;
}

async function openPage(
  browser: Browser,
  files: Map<string, string | Uint8Array>,
  html: string,
  {
    device = memoryDevice(),
    width = 412,
    height = 915,
    colorScheme = "dark",
    prepare,
  }: PageOptions,
): Promise<Page> {
  const context = await browser.newContext({
    viewport: { width, height },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    colorScheme,
    locale: "id-ID",
  });
  await context.route(`${ORIGIN}/**`, async (route) => {
    const path = new URL(route.request().url()).pathname;
    if (path.startsWith("/device/")) {
      try {
        const result = await device(path.slice("/device/".length), route.request().postDataJSON());
        await route.fulfill({ json: { result } });
      } catch (error) {
        await route.fulfill({ status: 500, json: { message: String(error) } });
      }
      return;
    }
    const body = files.get(path);
    if (body === undefined) return route.fulfill({ status: 404 });
    await route.fulfill({
      body: typeof body === "string" ? body : Buffer.from(body),
      contentType: TYPES[path.slice(path.lastIndexOf(".") + 1)],
    });
  });
  const page = await context.newPage();
  if (prepare) await page.addInitScript(prepare);
  await page.goto(`${ORIGIN}/${html}`);
  return page;
}
