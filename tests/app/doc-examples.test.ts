import { afterAll, beforeAll, expect, test } from "vitest";
import { bacaIsi, kueriContoh, muatPerkakas } from "../../scripts/dokumentasi.mjs";
import { type BuiltPage, buildPage } from "./browser.ts";
import type {} from "./doc-examples.ts";

let stage: BuiltPage;
beforeAll(async () => {
  stage = await buildPage("tests/app/doc-examples.html");
}, 60_000);
afterAll(() => stage.close());

test("the documentation's examples give in a browser what is written below them", async () => {
  const { susunDokumentasi } = await muatPerkakas();
  const page = await stage.open();
  await page.exposeFunction("query", kueriContoh);
  await page.waitForFunction(() => "runExamples" in window);
  for (const source of susunDokumentasi(bacaIsi()).halaman) {
    const { isi, salah } = await page.evaluate((one) => window.runExamples(one), source);
    expect(salah, source.id).toEqual([]);
    for (const [index, text] of isi) expect(source.bagian[index].pagar?.teks, source.id).toBe(text);
  }
});
