import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { KASUS_PROGRAM } from "../bantuan/kasus-program.ts";
import { type BuiltPage, buildPage } from "./browser.ts";
import type {} from "./program-host.ts";

let halaman: BuiltPage;
let page: Page;
beforeAll(async () => {
  halaman = await buildPage("tests/app/program-host.html");
  page = await halaman.open();
  await page.waitForFunction(() => "jalankanDiHalaman" in window);
}, 60_000);
afterAll(() => halaman.close());

test.each(KASUS_PROGRAM)("$nama", async (kasus) => {
  expect(await page.evaluate((k) => window.jalankanDiHalaman(k), kasus)).toEqual(kasus.harapan);
});
