/**
 * Opens built pages of the app in Chromium as a phone would show them. Nothing listens on a port: the
 * browser's requests are answered from the build and by the device host's own methods, which work in
 * a folder that goes away with the page.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { type Browser, chromium, type Page, type Route } from "playwright-core";
import { build } from "vite";
import { fileMethods } from "../../device/files.ts";
import { keyValueMethods } from "../../device/key-value.ts";
import type { Method } from "../../device/parameters.ts";
import { PrivateFolder } from "../../device/private-folder.ts";
import { toRequestError } from "../../device/request-error.ts";
import { cariPeramban } from "../../scripts/peramban.mjs";
import type { DeviceInformation } from "../../src/platform/device-protocol.ts";

export interface PageOptions {
  width?: number;
  height?: number;
  colorScheme?: "light" | "dark";
  /** Key-value storage as an earlier visit has left it. */
  records?: Record<string, string>;
  /** Runs before each request to the device: may wait, or throw to make the request fail. */
  onRequest?: (method: string) => unknown;
  /** Files of the build that do not arrive. */
  lost?: RegExp;
  /** Runs in the page before its own scripts. */
  prepare?: () => void;
}

export interface BuiltPage {
  open(options?: PageOptions): Promise<Page>;
  /** Closes all pages: to be called after each test. */
  closePages(): Promise<void>;
  close(): Promise<void>;
}

type Files = Map<string, string | Uint8Array>;

const ORIGIN = "http://localhost";
const DEVICE = "/device/";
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
    closePages: async () => {
      await Promise.all(browser.contexts().map((context) => context.close()));
    },
    close: () => browser.close(),
  };
}

async function buildFiles(html: string): Promise<Files> {
  const root = fileURLToPath(new URL("../..", import.meta.url));
  const result = await build({
    root,
    logLevel: "warn",
    build: { write: false, minify: false, rolldownOptions: { input: `${root}${html}` } },
  });
  const files: Files = new Map();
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
  files: Files,
  html: string,
  {
    width = 412,
    height = 915,
    colorScheme = "dark",
    records,
    onRequest,
    lost,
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
  const data = mkdtempSync(join(tmpdir(), "kawung-page-"));
  context.on("close", () => rmSync(data, { recursive: true, force: true }));
  const methods = deviceMethods(data);
  for (const [key, value] of Object.entries(records ?? {})) methods["kv.set"]?.({ key, value });

  await context.route(`${ORIGIN}/**`, async (route) => {
    const path = new URL(route.request().url()).pathname;
    if (lost?.test(path)) return route.abort();
    if (!path.startsWith(DEVICE)) return serveFile(route, files.get(path), path);
    const method = path.slice(DEVICE.length);
    try {
      await onRequest?.(method);
      await answer(route, methods[method]?.(route.request().postDataJSON()));
    } catch (error) {
      const { code, message } = toRequestError(error);
      await route.fulfill({ status: 400, json: { code, message } });
    }
  });
  const page = await context.newPage();
  if (prepare) await page.addInitScript(prepare);
  await page.goto(`${ORIGIN}/${html}`);
  return page;
}

function deviceMethods(data: string): Record<string, Method> {
  const folder = new PrivateFolder(join(data, "documents"));
  const information: DeviceInformation = {
    documents: folder.path,
    frames: ORIGIN,
    git: false,
    database: false,
    node: "26",
    processor: "arm64",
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

function serveFile(route: Route, body: string | Uint8Array | undefined, path: string) {
  if (body === undefined) return route.fulfill({ status: 404 });
  const contentType = TYPES[path.slice(path.lastIndexOf(".") + 1)];
  return route.fulfill({ body: typeof body === "string" ? body : Buffer.from(body), contentType });
}
