/** A previewed page whose own script never pauses, in a browser that gives it a process of its own. */
import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startWholeBrowser } from "./browser.ts";
import { openRealApp, type RealApp } from "./real-app.ts";

/**
 * Rewrites a single file while its preview is open, in turn with pages that answer and one that
 * loops for ever, and waits for what the user gets to see. The steps build on each other, since
 * each write replaces the page that the step before has left.
 */
let browser: Browser;
let app: RealApp;
beforeAll(async () => {
  browser = await startWholeBrowser();
  app = await openRealApp(undefined, browser);
}, 120_000);
// The app goes first, as its page lives in this browser.
afterAll(async () => {
  await app.close();
  await browser.close();
});

const PAGE = "halaman.html";
const ENDLESS = "<h1>Macet</h1><script>while (true);</script>";

test("a page that stops answering is taken away, and the next one is shown", async () => {
  const { page } = app;
  const button = (name: string) => page.getByRole("button", { name });
  const heading = (name: string) =>
    page.frameLocator("iframe[title='Halaman Pratinjau']").first().getByRole("heading", { name });
  const write = (text: string) =>
    page.evaluate(([path, text]) => window.app.workspace.setContent(path, text), [PAGE, text]);
  await button("Tutup pengenalan pertama kali").tap();
  await page.evaluate(async (path) => {
    const { workspace } = window.app;
    await workspace.replaceWorkspace({ [path]: "<h1>Awal</h1>" }, "toko");
    await workspace.openFile(path);
  }, PAGE);
  await button("Pratinjau").tap();
  await heading("Awal").waitFor();

  // Mended before anybody has noticed.
  await write(ENDLESS);
  await page.getByText("Merender…").waitFor({ state: "detached" });
  await write("<h1>Pulih</h1>");
  await heading("Pulih").waitFor();

  const gone = page.getByRole("alert").filter({ hasText: "Halaman berhenti menjawab" });
  await write(ENDLESS);
  await gone.waitFor();
  await gone.getByRole("button", { name: "Muat ulang" }).tap();
  // Loading again brings back the same endless script, so the alert has to go and then return.
  // Without this wait the next one would be content with the old alert.
  await gone.waitFor({ state: "detached" });
  await gone.waitFor();
  await write("<h1>Pulih lagi</h1>");
  await heading("Pulih lagi").waitFor();
  expect(await gone.count()).toBe(0);
});
