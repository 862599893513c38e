// @test browser
/** The app on a computer: a wide window, a mouse and a keyboard. */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type BuiltPage, buildPage } from "./browser.ts";
import { resizePage, sharePage } from "./shared-page.ts";

let built: BuiltPage;
beforeAll(async () => {
  built = await buildPage("tests/app/whole-app.html", "desk");
}, 120_000);
afterAll(() => built.close());

const SETTINGS = { "kawung-ide.settings.v1": JSON.stringify({ onboardingSeen: true }) };
const openPage = sharePage(() => built, { records: SETTINGS });

async function open(files: Record<string, string>): Promise<Page> {
  const page = await openPage();
  await resizePage(page, 1280, 720);
  await page.evaluate((files) => window.app.beginAnew(files), files);
  return page;
}

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const textField = (page: Page) => page.locator("textarea:focus");
const text = (page: Page, path: string) =>
  page.evaluate((path) => window.app.workspace.getText(path), path);
const selected = (page: Page) =>
  textField(page).evaluate(({ value, selectionStart, selectionEnd }: HTMLTextAreaElement) =>
    value.slice(selectionStart, selectionEnd),
  );

test("known keys open what the app has, and Escape leads back into the text", async () => {
  const page = await open({ "a.indo": "tetap kopi = 1;\ncetak(kopi);\n" });
  const { keyboard } = page;
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute("aria-label"));
  // From outside the text, too.
  await keyboard.press("Control+f");
  await expect.poll(focused).toBe("Cari teks di berkas ini");
  await keyboard.type("kopi");
  await page.getByText("1/2", { exact: true }).waitFor();
  await keyboard.press("Shift+Enter");
  await page.getByText("2/2", { exact: true }).waitFor();
  await keyboard.press("Escape");
  await expect.poll(focused).toBe("Editor a.indo");
  for (const [key, label] of [
    ["Control+h", /^Kata atau pola/],
    ["Control+p", /^Pencarian cepat/],
    ["Control+g", /^Pencarian cepat/],
    ["F2", /^Nama simbol baru/],
  ] as const) {
    await keyboard.press(key);
    await expect.poll(focused).toMatch(label);
    await keyboard.press("Escape");
    await expect.poll(focused).toBe("Editor a.indo");
  }
  await keyboard.press("F12");
  const place = () =>
    textField(page).evaluate((field: HTMLTextAreaElement) => [
      field.selectionStart,
      field.selectionEnd,
    ]);
  await expect.poll(place).toEqual(["tetap ".length, "tetap ".length]);
  await keyboard.press("Control+d");
  await keyboard.press("Control+/");
  await keyboard.press("Alt+ArrowDown");
  await keyboard.press("Control+s");
  await expect
    .poll(() => text(page, "a.indo"))
    .toBe("tetap kopi = 1;\ncetak(kopi);\n// tetap kopi = 1;\n");
});

test("the next letter goes into the file that was chosen", async () => {
  const page = await open({ "a.indo": "", "b.indo": "", "c.indo": "" });
  await button(page, "Buka daftar berkas").click();
  await button(page, "Buka b.indo").click();
  await page.keyboard.type("1");
  await page.keyboard.press("Control+p");
  await page.keyboard.type("c.indo");
  await page.keyboard.press("Enter");
  await page.keyboard.type("2");
  await page.getByRole("tab", { name: "Tab b.indo" }).click();
  await page.keyboard.type("3");
  await expect.poll(() => text(page, "b.indo")).toBe("13");
  expect([await text(page, "a.indo"), await text(page, "c.indo")]).toEqual(["", "2"]);
});

test("Enter confirms a new name and then applies it, and the next letter goes into the text", async () => {
  const page = await open({ "a.indo": "ubah jumlah = 1;\ncetak(jumlah);\n" });
  const { keyboard } = page;
  await page.locator("textarea:visible").first().focus();
  await keyboard.press("Control+Home");
  for (const _ of "ubah ") await keyboard.press("ArrowRight");
  await keyboard.press("F2");
  await page.getByLabel("Nama simbol baru").waitFor();
  await keyboard.type("hasil");
  await keyboard.press("Enter");
  await page.getByText("Terapkan ke 1 berkas").waitFor();
  await keyboard.press("Enter");
  await expect.poll(() => text(page, "a.indo")).toBe("ubah hasil = 1;\ncetak(hasil);\n");
  await textField(page).waitFor();
  await keyboard.type("x");
  await expect
    .poll(() => text(page, "a.indo"))
    .toMatch(/^ubah (xhasil|hasilx) = 1;\ncetak\(hasil\);\n$/);
});

test("a problem that is clicked is mended by the next letter", async () => {
  const page = await open({ "a.indo": "konsol.catat(1);\nkonsol.catat(tiada);\n" });
  await button(page, "Masalah, 1 masalah").click();
  await page.getByRole("button", { name: /tiada/ }).first().click();
  await textField(page).waitFor();
  await page.keyboard.type("x");
  await expect.poll(() => text(page, "a.indo")).toBe("konsol.catat(1);\nkonsol.catat(xtiada);\n");
});

test("a word is searched and replaced by keys alone", async () => {
  const page = await open({ "a.indo": "kopi kopi\n" });
  const { keyboard } = page;
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute("aria-label"));
  await keyboard.press("Control+h");
  await keyboard.type("susu");
  await keyboard.press("Control+h");
  await keyboard.type("kopi");
  await page.getByText("2 hasil di 1 berkas").waitFor();
  await keyboard.press("Tab");
  await keyboard.type("teh");
  await keyboard.press("Enter");
  await page.getByText("1 dari 2 hasil").waitFor();
  await keyboard.press("Enter");
  await expect.poll(() => text(page, "a.indo")).toBe("teh kopi\n");
  expect(await focused()).toMatch(/^Teks pengganti/);
  await page.getByText("1 hasil diganti di a.indo.").waitFor();
  expect(await page.getByText(/^Ganti 1 hasil/).count()).toBe(0);
  const search = page.getByRole("region", { name: "Cari & Ganti" });
  await search.getByRole("button", { name: "Urungkan perubahan" }).click();
  await expect.poll(() => text(page, "a.indo")).toBe("kopi kopi\n");
  await button(page, "Tutup panel Cari dan Ganti").click();
  await expect.poll(focused).toBe("Editor a.indo");
});

test("a jump is not repeated when the editor comes back to the front", async () => {
  const page = await open({ "a.indo": "satu\ndua\ntiga\n" });
  await page.keyboard.press("Control+p");
  await page.keyboard.type(":3");
  await page.keyboard.press("Enter");
  await textField(page).waitFor();
  await page.keyboard.press("Control+Home");
  await page.getByRole("tab", { name: "Dokumentasi" }).click();
  await page.getByRole("tab", { name: "Editor" }).click();
  await page.locator("textarea:visible").first().focus();
  await page.keyboard.type("nol ");
  await expect.poll(() => text(page, "a.indo")).toBe("nol satu\ndua\ntiga\n");
});

test("mouse and page keys select as far as the user goes, and no further", async () => {
  const lines = Array.from({ length: 1000 }, (_, i) => `baris ${i + 1}`);
  const page = await open({ "panjang.txt": lines.join("\n") });
  const { keyboard, mouse } = page;
  const lineAt = async (line: number) => {
    const box = await page.getByText(`baris ${line}`, { exact: true }).boundingBox();
    return { x: box?.x ?? 0, y: (box?.y ?? 0) + 10 };
  };
  const start = await lineAt(2);
  await mouse.click(start.x, start.y);
  const surface = textField(page).locator(
    "xpath=ancestor::div[contains(@style, 'overflow: auto')]",
  );
  const scrolled = () => surface.evaluate(({ scrollTop }) => scrollTop);

  // Further than the field held lines when the button went down.
  await mouse.down();
  for (let x = 300; (await scrolled()) < 100 * 22; x = 601 - x) await mouse.move(x, 640);
  await mouse.up();
  const dragged = (await selected(page)).split("\n");
  expect(dragged[0]).toBe("baris 2");
  expect(dragged.length).toBeGreaterThan(100);
  expect(dragged.length).toBeLessThan(1000 - 2);

  await keyboard.press("Control+Home");
  await expect.poll(scrolled).toBe(0);
  await surface.evaluate((element) => element.scrollTo(0, 500 * 22));
  const far = page.getByText("baris 510", { exact: true });
  await far.waitFor();
  const { x, y } = await lineAt(510);
  await keyboard.down("Shift");
  await mouse.click(x, y);
  await keyboard.up("Shift");
  await expect.poll(() => selected(page)).toBe(`${lines.slice(0, 509).join("\n")}\n`);

  await keyboard.press("Control+Home");
  await keyboard.press("PageDown");
  await keyboard.press("Shift+PageDown");
  await keyboard.press("Shift+PageUp");
  await keyboard.press("Shift+ArrowDown");
  expect(await selected(page)).toMatch(/^baris 1\d\n$/);
});

test("the search stands beside the code, and a panel takes turns with it", async () => {
  const page = await open({ "a.indo": "cetak(1);\n" });
  const code = page.getByRole("textbox", { name: "Editor a.indo" }).first();
  const search = page.getByRole("region", { name: "Cari & Ganti" });
  const panel = page.getByRole("region", { name: "Panel" });
  await page.keyboard.press("Control+h");
  const box = await search.boundingBox();
  const tab = await page.getByRole("tab", { name: "Tab a.indo" }).boundingBox();
  const field = await code.boundingBox();
  expect(field && field.x + field.width).toBeLessThanOrEqual(box?.x ?? 0);
  expect(tab && tab.y + tab.height).toBeLessThanOrEqual(box?.y ?? 0);
  await button(page, "Konsol").click();
  await panel.waitFor();
  await search.waitFor({ state: "hidden" });
  await page.getByLabel("Masukan konsol").fill("kwg");
  await page.keyboard.press("Escape");
  expect(await page.getByLabel("Masukan konsol").inputValue()).toBe("");
  await resizePage(page, 1600, 720);
  await search.waitFor();
  expect(await panel.isVisible()).toBe(true);
});

test("a row too long for its window is pushed on, and a sign says its name", async () => {
  const page = await open({ "a.indo": "" });
  await resizePage(page, 900, 720);
  const last = button(page, "Komentar baris");
  const first = page.getByRole("button", { name: "Fitur bahasa: Info" });
  const isInView = async () => ((await last.boundingBox())?.x ?? 900) < 900;
  await first.hover();
  await page.mouse.wheel(0, 5000);
  await expect.poll(isInView).toBe(true);
  await page.mouse.wheel(0, -5000);
  await expect.poll(isInView).toBe(false);
  const on = page.getByText("›", { exact: true });
  while (await on.isVisible()) await on.click({ timeout: 1000 }).catch(() => {});
  expect(await isInView()).toBe(true);
  await button(page, "Balik urutan baris").hover();
  await page.getByTitle("Balik urutan baris").waitFor();
});

test("a file that is dropped on the window does not take the app's place", async () => {
  const page = await open({ "a.indo": "" });
  const isRefused = await page.evaluate(() => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(["<h1>"], "halaman.html"));
    return ["dragover", "drop"].map((type) => {
      const event = new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true });
      return !document.querySelector("h1")?.dispatchEvent(event);
    });
  });
  expect(isRefused).toEqual([true, true]);
});
