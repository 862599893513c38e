// @test browser
/** Client blocks in a real browser: a page is run as the preview runs it, opened and tapped. */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import type { BrowserContext, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { jalankanProgram } from "../../src/engine/eksekusi/program.ts";
import {
  buildPreviewDocument,
  injectClientScript,
} from "../../src/screens/preview/preview-document.ts";
import { sharedBrowser } from "./browser.ts";

const CONTOH = fileURLToPath(new URL("../../src/engine-texts/contoh", import.meta.url));

let context: BrowserContext;
let root: string;
beforeAll(async () => {
  context = await (await sharedBrowser()).newContext({ hasTouch: true });
  root = mkdtempSync(join(tmpdir(), "kawung-klien-"));
});
afterAll(async () => {
  rmSync(root, { recursive: true, force: true });
  await context.close();
});

/** `galat` collects what the page's scripts throw. */
async function buka(berkas: string, akar: string): Promise<{ page: Page; galat: string[] }> {
  const { nilai, klien } = await jalankanProgram(join(akar, berkas), { root: akar });
  const html = injectClientScript(String(nilai), klien);
  const page = await context.newPage();
  const galat: string[] = [];
  page.on("pageerror", ({ message }) => galat.push(message));
  await page.setContent(buildPreviewDocument(berkas, "HTML", html, 360, () => null));
  return { page, galat };
}

test("tombol beranda contoh mengganti warna halaman", async () => {
  const { page, galat } = await buka("halaman/beranda.indo", CONTOH);
  const kelas = () => page.evaluate(() => document.body.className);
  expect(await kelas()).toBe("");
  await page.tap("#terang");
  expect([await kelas(), galat]).toEqual(["gelap", []]);
});

test("dua blok klien berbagi satu pustaka", async () => {
  const berkas: Record<string, string> = {
    "hitung.indo": `pakai { kapital } dari "bawaan:teks";
ubah n = 0;
ekspor fungsi naik() { n++; kembalikan kapital("ke-") + n; }
`,
    "utama.indo": `klien {
  pakai { naik } dari "hitung.indo";
  pilih("#a").teks = naik();
  dengarkan(pilih("#a"), "click", () => { pilih("#a").teks = naik(); });
}
klien {
  pakai { naik sebagai tambah } dari "./hitung.indo";
  pilih("#b").teks = tambah() + "</script>";
}
kembalikan html { <button id="a">a</button><p id="b"></p> };
`,
  };
  for (const [rel, isi] of Object.entries(berkas)) writeFileSync(join(root, rel), isi);
  const { page, galat } = await buka("utama.indo", root);
  expect(galat).toEqual([]);
  await page.tap("#a");
  expect(await page.locator("#a, #b").allTextContents()).toEqual(["Ke-3", "Ke-2</script>"]);
});
