// @test browser
/** The documentation's examples give in a browser what is written below them. */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { susunDokumentasi } from "../../scripts/dokumentasi/halaman.ts";
import { bacaIsi, kueriContoh } from "../../scripts/dokumentasi.mjs";
import { type BuiltPage, buildPage } from "./browser.ts";
import type {} from "./pages/doc-examples.ts";

let stage: BuiltPage;
let page: Page;
beforeAll(async () => {
  stage = await buildPage("tests/app/doc-examples.html");
  page = await stage.open();
  await page.exposeFunction("query", kueriContoh);
  await page.waitForFunction(() => "runExamples" in window);
}, 60_000);
afterAll(() => stage.close());

test.each(susunDokumentasi(bacaIsi()).halaman)("examples of $id", async (source) => {
  const { isi, salah } = await page.evaluate((one) => window.runExamples(one), source);
  expect(salah).toEqual([]);
  for (const [index, text] of isi) expect(source.bagian[index].pagar?.teks).toBe(text);
});
