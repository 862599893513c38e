// @test browser
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { type BuiltPage, buildPage } from "./browser.ts";

let built: BuiltPage;
// One build serves both tests, and building gets 60 seconds. Pages are closed after each test, the
// build itself only after the last.
beforeAll(async () => {
  built = await buildPage("tests/app/perf-panel.html");
}, 60_000);
afterEach(() => built.closePages());
afterAll(() => built.close());

/** The buttons by what a screen reader says, those that can be pressed. */
const enabled = (page: Page) =>
  page
    .locator("button:enabled")
    .evaluateAll((buttons) => buttons.map((b) => b.ariaLabel ?? b.textContent));

test("each button does its own, and the panel leaves room for the page", async () => {
  const page = await built.open({ width: 320 });
  await page.getByRole("heading", { name: "Analisis performa Pratinjau (ms)" }).waitFor();
  expect(await enabled(page)).toEqual([
    "Muat ulang dingin tanpa cache dan ukur",
    "Muat ulang hangat dengan cache dan ukur",
    "Bersihkan cache WebView",
    "Hapus semua sampel",
  ]);
  // Four buttons are tapped in document order, so the title read below must hold four words in
  // that same order. A button that ran another's work would change it.
  for (const button of await page.getByRole("button").all()) {
    expect((await button.boundingBox())?.height).toBeGreaterThanOrEqual(48);
    await button.tap();
  }
  expect(await page.title()).toBe("cold warm cache sampel");
  expect(await page.getByText("median 1.234 ms").count()).toBe(1);
  // Exactly 270 pixels, so a panel that grows with its content fails here.
  expect((await page.locator("section").boundingBox())?.height).toBe(0.45 * 600);
  expect(await page.evaluate(() => document.body.scrollWidth)).toBeLessThanOrEqual(320);
});

test("a measurement can only be cancelled", async () => {
  const page = await built.open();
  // Going to an address that differs only in its fragment loads nothing anew. The reload makes the
  // page start with the fragment in place.
  await page.goto(`${page.url()}#mengukur`);
  await page.reload();
  await page.getByText("Mengukur…").waitFor();
  // The whole list is compared, so one more pressable button fails the test.
  expect(await enabled(page)).toEqual(["Batalkan pengukuran"]);
  for (const text of [
    "Berkas ini bukan halaman web, jadi tidak ada yang diukur.",
    "Pembersihan cache tidak tersedia di perangkat ini.",
  ]) {
    expect(await page.getByText(text).count()).toBe(1);
  }
});
