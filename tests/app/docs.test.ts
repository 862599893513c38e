// @test browser
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type {} from "./pages/whole-app.ts";
import { openRealApp, type RealApp } from "./real-app.ts";

let app: RealApp;
beforeAll(async () => {
  app = await openRealApp();
}, 90_000);
afterAll(() => app.close());
beforeEach(async () => {
  await app.page.evaluate(() => {
    window.app.navigate("/docs", { halaman: "ide-mulai", buka: String(Math.random()) });
  });
  await title("Mulai cepat di IDE").waitFor();
});

const button = (name: string | RegExp) => app.page.getByRole("button", { name });
const title = (name: string) => app.page.getByRole("heading", { level: 1, name, exact: true });
const tab = (name: string) => app.page.getByRole("tab", { name, exact: true });
const activeText = () =>
  app.page.evaluate(() => {
    const { activePath } = window.app.workspace.getState();
    return activePath && [activePath, window.app.workspace.getText(activePath)];
  });
/** Whoever tries an example is led there, a moment after its text has come. */
const cameToEditor = () =>
  expect.poll(() => tab("Editor").getAttribute("aria-selected")).toBe("true");
/** How far the document is scrolled. */
const scrolled = () =>
  app.page.locator("article").evaluate((article) => article.parentElement?.scrollTop);
/** Returns when the page has heard of it. */
async function scrollTo(y: number): Promise<void> {
  await app.page.locator("article").evaluate((article, top) => {
    const isHeard = new Promise((resolve) => {
      article.parentElement?.addEventListener("scroll", resolve, { once: true });
    });
    article.parentElement?.scrollTo({ top });
    return isHeard.then(() => {});
  }, y);
  expect(await scrolled()).toBe(y);
}

test("back leads through the documents to the list, and only then out of the tab", async () => {
  const { page } = app;
  await button("Lanjut ke mana").tap();
  await page.getByRole("link", { name: "Ikhtisar" }).tap();
  await title("Ikhtisar").waitFor();
  await button("Kembali ke halaman sebelumnya").tap();
  await title("Mulai cepat di IDE").waitFor();
  await expect.poll(scrolled).toBeGreaterThan(100);

  await scrollTo(200);
  await tab("Editor").tap();
  await tab("Dokumentasi").tap();
  await expect.poll(scrolled).toBe(200);
  await page.goBack();
  await title("Dokumentasi").waitFor();
  const category = button("Bantuan IDE");
  expect(await category.getAttribute("aria-pressed")).toBe("true");
  const right = () => category.evaluate((chip) => chip.getBoundingClientRect().right);
  await expect.poll(right).toBeLessThan(412);

  // Where the reader has pushed the categories himself they stay.
  const categories = page.getByRole("navigation", { name: "Kategori" });
  await categories.evaluate((row) => row.scrollTo({ left: 0 }));
  await tab("Editor").tap();
  await tab("Dokumentasi").tap();
  await categories.waitFor();
  expect(await categories.evaluate((row) => row.scrollLeft)).toBe(0);
  await page.goBack();
  await cameToEditor();
});

test("a repeated request begins at the top, and a reload where the reader was", async () => {
  const { page } = app;
  await button("Lanjut ke mana").tap();
  await expect.poll(scrolled).toBeGreaterThan(100);
  await page.evaluate(() => window.app.navigate("/docs", { halaman: "ide-mulai", buka: "lagi" }));
  await expect.poll(scrolled).toBe(0);

  await scrollTo(300);
  await page.evaluate(() => {
    Object.defineProperty(document, "visibilityState", { value: "hidden", configurable: true });
    document.dispatchEvent(new Event("visibilitychange"));
  });
  await page.reload();
  await title("Mulai cepat di IDE").waitFor();
  await expect.poll(scrolled).toBe(300);
});

test("what is found opens at its place, and back shows the same answers", async () => {
  const { page } = app;
  await page.goBack();
  const field = page.getByRole("textbox", { name: "Cari di dokumentasi" });
  await field.fill(" k ");
  await page.getByText("Ketik minimal 2 karakter untuk mencari.").waitFor();
  await field.fill("lanjut ke mana");
  const count = await page.getByText(/^\d+ hasil/).innerText();
  await button(/Mulai cepat di IDE › Lanjut ke mana/)
    .first()
    .tap();
  await title("Mulai cepat di IDE").waitFor();
  await expect.poll(scrolled).toBeGreaterThan(100);
  await page.goBack();
  await page.getByText(count).waitFor();
  await field.fill("qqqq");
  await page.getByText("Tidak ada hasil untuk “qqqq”.").waitFor();
  await button("Hapus pencarian").tap();
  await button("Pengantar").waitFor();
});

test("an example is tried with one tap and never takes the place of the user's own text", async () => {
  const { page } = app;
  await button("Coba di editor").tap();
  await expect.poll(activeText).toEqual(["coba/ide-mulai-1.indo", expect.stringMatching(/;\n$/)]);
  const example = await activeText();
  await cameToEditor();

  await page.goBack();
  await title("Mulai cepat di IDE").waitFor();

  await tab("Dokumentasi").tap();
  await button("Coba di editor").tap();
  await cameToEditor();

  const write = () =>
    page.evaluate(() => window.app.workspace.setContent("coba/ide-mulai-1.indo", "milikku"));
  await write();
  await tab("Dokumentasi").tap();
  await button("Coba di editor").tap();
  await button("Buka tanpa menimpa").tap();
  await cameToEditor();
  expect(await activeText()).toEqual(["coba/ide-mulai-1.indo", "milikku"]);

  await tab("Dokumentasi").tap();
  await button("Coba di editor").tap();
  await button("Timpa dengan contoh").tap();
  await expect.poll(activeText).toEqual(example);
  await cameToEditor();
});

test("the answer to a question about one workspace changes no other", async () => {
  const { page } = app;
  const replace = () =>
    page.evaluate(() =>
      window.app.workspace.replaceWorkspace({ "coba/ide-mulai-1.indo": "lain" }, "lain"),
    );
  await replace();
  await button("Coba di editor").tap();
  await button("Timpa dengan contoh").waitFor();
  await replace();
  await button("Timpa dengan contoh").tap();
  await page.getByText("Workspace sudah berganti. Tidak ada yang diubah.").waitFor();
  await button("OK").tap();
  expect(await activeText()).toEqual(["coba/ide-mulai-1.indo", "lain"]);
});

test("code is copied, and a refusal is shown", async () => {
  const { page } = app;
  await page.evaluate(() => {
    Object.defineProperty(navigator, "clipboard", {
      configurable: true,
      value: { writeText: (text: string) => (document.title = text) && Promise.resolve() },
    });
  });
  await button("Salin kode").first().tap();
  await button("Kode tersalin").waitFor();
  expect(await page.title()).toMatch(/^tetap nama/);
  await page.evaluate(() => {
    Object.assign(navigator.clipboard, { writeText: () => Promise.reject(new Error()) });
  });
  await button("Salin kode").first().tap();
  await button("Gagal menyalin kode").waitFor();
});
