// @test browser
/** The Editor tab as its user has it: the real workspace behind it, on a phone's screen. */
import type { CDPSession, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import {
  type BuiltPage,
  buildPage,
  doubleTap,
  fireTimers,
  holdTimers,
  type PageOptions,
  releaseTimers,
} from "./browser.ts";
import { resizePage, sharePage } from "./shared-page.ts";
import { moveKeyboard, prepareKeyboard } from "./soft-keyboard.ts";

let built: BuiltPage;
beforeAll(async () => {
  built = await buildPage("tests/app/whole-app.html");
}, 120_000);
afterAll(() => built.close());

const SETTINGS = { "kawung-ide.settings.v1": JSON.stringify({ onboardingSeen: true }) };
const openPage = sharePage(() => built, { records: SETTINGS, prepare: prepareKeyboard });

async function open(
  files: Record<string, string>,
  { width, height }: Pick<PageOptions, "width" | "height"> = {},
): Promise<Page> {
  const page = await openPage();
  await resizePage(page, width, height);
  await moveKeyboard(page, 0);
  await page.evaluate((files) => window.app.beginAnew(files), files);
  return page;
}

const said = (page: Page, text: string | RegExp) => page.getByRole("status").getByText(text);
const button = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: typeof name === "string" });
const text = (page: Page, path: string) =>
  page.evaluate((path) => window.app.workspace.getText(path), path);
const active = (page: Page) => page.evaluate(() => window.app.workspace.getState().activePath);

/** Opens the panel and searches the whole project. */
async function search(page: Page, query: string): Promise<void> {
  await button(page, "Cari dan ganti teks").tap();
  await page.getByRole("radio", { name: "Cakupan Workspace" }).tap();
  await page.getByLabel("Kata atau pola yang dicari").fill(query);
}

test("results are shown without losing the search field, and replaced one by one", async () => {
  const files = { "a.indo": "kopi kopi\n", "b.indo": "// kopi\n", "c.md": "teh\n" };
  const page = await open(files);
  await search(page, "kopi");
  await page.getByText("3 hasil di 2 berkas").waitFor();
  const field = page.getByLabel("Kata atau pola yang dicari");
  await field.press("Enter");
  await field.press("Enter");
  await page.getByText("2 dari 3 hasil").waitFor();
  expect([await text(page, "a.indo"), await active(page)]).toEqual(["kopi kopi\n", "a.indo"]);

  // The inserted text holds the query again, and is not replaced once more.
  await page.getByLabel("Teks pengganti, boleh kosong untuk menghapus hasil").fill("kopi tubruk");
  await button(page, "Ganti hasil yang terpilih").tap();
  await expect.poll(() => text(page, "a.indo")).toBe("kopi kopi tubruk\n");
  await page.getByText("3 dari 3 hasil").waitFor();
  await expect.poll(() => active(page)).toBe("b.indo");
  await doubleTap(page, button(page, "Ganti hasil yang terpilih"));
  await page.getByText("Memutar ke hasil pertama").waitFor();
  expect(await text(page, "b.indo")).toBe("// kopi tubruk\n");
  expect(await text(page, "a.indo")).toBe("kopi kopi tubruk\n");
});

test("all results are replaced after a preview that still fits, and each file can be undone", async () => {
  const page = await open({ "a.indo": "kopi\n", "b.indo": "kopi kopi\n" });
  await search(page, "kopi");
  await page.getByLabel("Teks pengganti, boleh kosong untuk menghapus hasil").fill("teh");
  await button(page, "Ganti semua hasil, tampilkan pratinjau dulu").tap();
  await page.getByText("3 hasil di 2 berkas akan diganti. Belum ada yang diubah.").waitFor();
  await page.evaluate(() => window.app.workspace.setContent("b.indo", "kopi\n"));
  await button(page, "Terapkan penggantian 3 hasil di 2 berkas").tap();
  await page.getByText(/berkas "b.indo" sudah berubah sejak pratinjau dibuat/).waitFor();
  expect(await text(page, "a.indo")).toBe("kopi\n");
  await button(page, "Buat pratinjau ulang dari isi terkini").tap();
  await button(page, "Terapkan penggantian 2 hasil di 2 berkas").tap();
  await page.getByText("2 hasil diganti di 2 berkas.", { exact: true }).waitFor();
  await page.getByText("Tidak ada hasil pada cakupan ini.").waitFor();
  expect([await text(page, "a.indo"), await text(page, "b.indo")]).toEqual(["teh\n", "teh\n"]);

  await page.goBack();
  await button(page, "Urungkan perubahan").tap();
  await expect.poll(() => text(page, "a.indo")).toBe("kopi\n");
  expect(await text(page, "b.indo")).toBe("teh\n");
});

test("the panel's undo takes back one replacement after the other, and nothing that was typed before", async () => {
  const page = await open({ "a.indo": "kopi\n", "b.indo": "kopi\n" });
  const typed = { "a.indo": "satu\nkopi\n", "b.indo": "dua\nkopi\n" };
  for (const change of Object.entries(typed)) {
    await page.evaluate((change) => window.app.workspace.setContent(...change), change);
  }
  await search(page, "kopi");
  await page.getByLabel("Teks pengganti, boleh kosong untuk menghapus hasil").fill("teh");
  const replace = button(page, "Ganti hasil yang terpilih");
  await page.getByLabel("Kata atau pola yang dicari").press("Enter");
  await replace.tap();
  await expect.poll(() => text(page, "a.indo")).toBe("satu\nteh\n");
  await expect.poll(() => active(page)).toBe("b.indo");
  await replace.tap();
  await expect.poll(() => text(page, "b.indo")).toBe("dua\nteh\n");
  const undo = page
    .getByRole("region", { name: "Cari & Ganti" })
    .getByRole("button", { name: "Urungkan perubahan" });
  // He has looked at the code in between.
  await button(page, "Tutup panel Cari dan Ganti").tap();
  await button(page, "Cari dan ganti teks").tap();
  await undo.tap();
  await expect.poll(() => text(page, "b.indo")).toBe("dua\nkopi\n");
  await undo.tap();
  await expect.poll(() => text(page, "a.indo")).toBe("satu\nkopi\n");
  expect(await text(page, "b.indo")).toBe("dua\nkopi\n");
  expect(await undo.isDisabled()).toBe(true);
});

test("the panel's undo takes back all that was replaced, whichever file is open, and names what others have changed", async () => {
  const page = await open({
    "a.indo": "1\n",
    "b.indo": "kopi\n",
    "c.indo": "kopi\n",
    "d.indo": "kopi\n",
  });
  await search(page, "kopi");
  await page.getByLabel("Teks pengganti, boleh kosong untuk menghapus hasil").fill("teh");
  await button(page, "Ganti semua hasil, tampilkan pratinjau dulu").tap();
  await button(page, "Terapkan penggantian 3 hasil di 3 berkas").tap();
  await page.getByText("3 hasil diganti di 3 berkas.", { exact: true }).waitFor();
  const undo = page
    .getByRole("region", { name: "Cari & Ganti" })
    .getByRole("button", { name: "Urungkan perubahan" });
  await page.evaluate(async () => {
    const change = { path: "d.indo", before: "teh\n", after: "dari terminal" };
    await window.app.workspace.getDiskWorkspace()?.root.replaceTexts([change]);
  });
  await undo.tap();
  await page.getByText("d.indo tidak diurungkan, karena sudah berubah.").waitFor();
  await page.getByText("2 hasil di 2 berkas").waitFor();
  expect([await text(page, "b.indo"), await text(page, "c.indo")]).toEqual(["kopi\n", "kopi\n"]);
  expect(await undo.isDisabled()).toBe(true);
});

/** So long a pattern may search without finding anything. */
const PATIENCE_MS = 5000;

test("a pattern that would run for ever is ended, and the next one searches again", async () => {
  const page = await open({ "a.indo": `${"1".repeat(40)}!\n` });
  await page.evaluate(holdTimers, PATIENCE_MS);
  await search(page, "(\\w|\\d)+$");
  await button(page, "Ekspresi reguler (regex)").tap();
  const reason = page.getByText(/Pola ini terlalu berat/);
  await expect
    .poll(async () => {
      await fireTimers(page);
      return reason.isVisible();
    })
    .toBe(true);
  await page.getByLabel("Kata atau pola yang dicari").fill("1!$");
  await page.getByText("1 hasil di 1 berkas").waitFor();
  await releaseTimers(page);
});

test("back closes what was opened last", async () => {
  const page = await open({ "a.indo": "kopi\n" });
  await search(page, "kopi");
  await button(page, "Ganti semua hasil, tampilkan pratinjau dulu").tap();
  const preview = page.getByRole("dialog", { name: "Pratinjau Ganti Semua" });
  const card = page.getByRole("region", { name: "Cari & Ganti" });
  await preview.waitFor();
  await page.goBack();
  await preview.waitFor({ state: "hidden" });
  expect(await card.isVisible()).toBe(true);
  await page.goBack();
  await card.waitFor({ state: "hidden" });
  for (const [opener, dialog] of [
    ["Buka daftar berkas", "Berkas"],
    ["Pencarian cepat berkas dan perintah", "Pencarian cepat"],
  ] as const) {
    await button(page, opener).tap();
    await page.getByRole("dialog", { name: dialog }).waitFor();
    await page.goBack();
    await page.getByRole("dialog", { name: dialog }).waitFor({ state: "hidden" });
  }

  await button(page, /^Masalah/).tap();
  await page.getByRole("tab", { name: "Konsol" }).last().tap();
  await page.getByRole("tabpanel", { name: "Konsol" }).waitFor();
  await page.goBack();
  const panel = page.getByRole("region", { name: "Panel" });
  await panel.waitFor();
  await page.goBack();
  await panel.waitFor({ state: "hidden" });
  await button(page, "Cari di berkas ini").tap();
  const find = page.getByLabel("Cari teks di berkas ini");
  await find.waitFor();
  await page.goBack();
  await find.waitFor({ state: "hidden" });
});

/** After it a press counts as held. */
const LONG_PRESS_MS = 350;
const NOTICE_MS = 3500;

class Finger {
  readonly session: CDPSession;
  constructor(session: CDPSession) {
    this.session = session;
  }

  async touch(type: "touchStart" | "touchMove" | "touchEnd", x = 0, y = 0): Promise<void> {
    const touchPoints = type === "touchEnd" ? [] : [{ x, y }];
    await this.session.send("Input.dispatchTouchEvent", { type, touchPoints });
  }
}

test("a long press opens the options of a file, a movement does not, and no tap follows", async () => {
  const page = await open({ "a.indo": "", "b.indo": "" });
  await page.evaluate(holdTimers, LONG_PRESS_MS);
  const finger = new Finger(await page.context().newCDPSession(page));
  await button(page, "Buka daftar berkas").tap();
  const box = await button(page, "Buka b.indo").boundingBox();
  const [x, y] = [(box?.x ?? 0) + 40, (box?.y ?? 0) + 20];
  const options = page.getByRole("dialog", { name: "b.indo" });

  await finger.touch("touchStart", x, y);
  await finger.touch("touchMove", x, y + 30);
  await fireTimers(page);
  await finger.touch("touchEnd");
  expect(await options.isVisible()).toBe(false);

  await finger.touch("touchStart", x, y);
  await fireTimers(page);
  await options.waitFor();
  await finger.touch("touchEnd");
  await page.getByRole("dialog", { name: "b.indo" }).getByText("Duplikat").waitFor();
  expect(await active(page)).toBe("a.indo");
  await releaseTimers(page);
});

test("a file that goes away takes the keyboard along, and says so once its user looks", async () => {
  const page = await open({ "a.indo": "", "b.indo": "" });
  const remove = (path: string) =>
    page.evaluate((path) => window.app.workspace.runCommand(`rm ${path}`), path);
  await page.getByRole("textbox", { name: "Editor a.indo" }).first().focus();
  await moveKeyboard(page, 300);
  await page.evaluate(() => window.app.workspace.openFile("b.indo"));
  const next = page.getByRole("textbox", { name: "Editor b.indo" }).first();
  await expect.poll(() => next.evaluate((field) => field === document.activeElement)).toBe(true);
  await remove("b.indo");
  await page.getByRole("heading", { name: "a.indo" }).waitFor();
  expect(await page.evaluate(() => document.activeElement?.tagName)).toBe("H1");

  await moveKeyboard(page, 0);
  await page.evaluate(holdTimers, NOTICE_MS);
  await page.evaluate(() => window.app.navigate("/docs"));
  await remove("a.indo");
  await fireTimers(page);
  await page.evaluate(() => window.app.navigate("/"));
  const notice = page.getByRole("tabpanel").getByText("a.indo dihapus atau dipindahkan");
  await notice.waitFor();
  await fireTimers(page);
  await notice.waitFor({ state: "detached" });
  await releaseTimers(page);
});

test("a notice leaves text and keys in view, and the tabs below it to the finger", async () => {
  const page = await open({ "a.md": "satu\ndua", "b.md": "" }, { width: 360, height: 640 });
  await page.evaluate(async () => {
    for (const path of ["b.md", "a.md"]) await window.app.workspace.openFile(path);
  });
  await button(page, /^Format/).tap();
  const notice = page.getByRole("tabpanel").getByText("Pemformat Kawung hanya merapikan");
  const { y = 0, height = 0 } = (await notice.boundingBox()) ?? {};
  const text = await page.getByRole("textbox", { name: "Editor a.md" }).first().boundingBox();
  expect(y).toBeGreaterThanOrEqual(0);
  expect(y + height).toBeLessThanOrEqual(text?.y ?? 0);
  const tab = await page.getByRole("tab", { name: "Tab b.md" }).boundingBox();
  await page.touchscreen.tap((tab?.x ?? 0) + 20, (tab?.y ?? 0) + 20);
  await notice.waitFor({ state: "detached" });
  await expect.poll(() => active(page)).toBe("b.md");
});

test("a new file is named at once, in the folder whose options were open", async () => {
  const page = await open({ "halaman/a.indo": "" });
  await button(page, "Buka daftar berkas").tap();
  await button(page, "Opsi folder halaman").tap();
  await button(page, "Berkas baru di sini").tap();
  await expect
    .poll(() => page.getByRole("textbox", { name: "Berkas baru" }).inputValue())
    .toBe("halaman/");
  await page.keyboard.type("a.indo");
  await page.keyboard.press("Enter");
  await page.getByText("halaman/a.indo sudah ada.").waitFor();
  for (let i = 0; i < 4; i++) await page.keyboard.press("Backspace");
  await page.keyboard.type("txt");
  await page.keyboard.press("Enter");
  await expect.poll(() => active(page)).toBe("halaman/a.txt");
  await page.getByRole("dialog").waitFor({ state: "detached" });
});

test("who taps everything twice opens a panel, folds a folder, and can type into a prompt", async () => {
  const page = await open({ "toko/a.indo": "" });
  const tapTwice = (name: string) => doubleTap(page, button(page, name));
  await tapTwice("Pencarian cepat berkas dan perintah");
  await tapTwice("Tutup pencarian cepat");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect(await page.getByRole("menu").count()).toBe(0);
  await tapTwice("Masalah");
  await said(page, "Tidak ada masalah pada berkas yang dibuka.").waitFor();
  await button(page, "Buka daftar berkas").tap();
  await button(page, "Berkas baru").waitFor();
  await tapTwice("Folder toko, 1 berkas");
  await button(page, "Buka toko/a.indo").waitFor({ state: "detached" });
  await tapTwice("Berkas baru");
  await page.keyboard.type("b.indo");
  await page.keyboard.press("Enter");
  await expect.poll(() => active(page)).toBe("b.indo");
});

test("a question answered after another workspace came does nothing", async () => {
  const page = await open({ "a.indo": "lama" });
  await button(page, "Buka daftar berkas").tap();
  await button(page, "Opsi berkas a.indo").tap();
  await button(page, "Hapus").tap();
  await page.getByText("Hapus a.indo?").waitFor();
  await page.evaluate(() => window.app.workspace.replaceWorkspace({ "a.indo": "baru" }, "lain"));
  await button(page, "Hapus permanen").tap();
  await said(page, "Workspace sudah berganti. Tidak ada yang diubah.").waitFor();
  expect(await text(page, "a.indo")).toBe("baru");
});

test("the palette opens a file at its line, goes to lines and begins anew in line mode", async () => {
  const page = await open({ "a.indo": "1\n2\n3\n", "b/toko.indo": "1\n2\n3\n" });
  const field = page.getByLabel(/^Pencarian cepat: berkas/);
  await button(page, "Pencarian cepat berkas dan perintah").tap();
  await field.fill("toko:3");
  await field.press("Enter");
  await expect.poll(() => active(page)).toBe("b/toko.indo");
  const caret = () =>
    page.evaluate(() => {
      const area = document.activeElement;
      if (!(area instanceof HTMLTextAreaElement)) return null;
      return area.value.slice(0, area.selectionStart).split("\n").length;
    });
  await expect.poll(caret).toBe(3);
  await button(page, "Pencarian cepat berkas dan perintah").tap();
  for (let round = 0; round < 2; round++) {
    await field.fill("> ke baris");
    await field.press("Enter");
    await expect.poll(() => field.inputValue()).toBe(":");
  }
  await field.fill(":2");
  await field.press("Enter");
  await expect.poll(caret).toBe(2);
});

test("a folded folder is asked about as a folder, wherever it stands in the list", async () => {
  const page = await open({ "a.indo": "" });
  await page.evaluate(() => window.app.workspace.runCommand("mkdir dist"));
  await button(page, "Buka daftar berkas").tap();
  await button(page, "Opsi folder dist").last().tap();
  await page.getByRole("dialog", { name: "dist" }).getByText("Folder", { exact: true }).waitFor();
  await button(page, "Hapus").tap();
  await page.getByText(/^Seluruh isi folder ikut terhapus permanen dari workspace\. /).waitFor();
});

test("a long list opens at the active file, which stays in place while the other files come", async () => {
  const names = Array.from({ length: 200 }, (_, i) => `${i}.indo`);
  const page = await open(Object.fromEntries(names.map((name) => [name, ""])));
  await page.evaluate(() => window.app.workspace.openFile("100.indo"));
  await button(page, "Buka daftar berkas").tap();
  const place = () => button(page, "Buka 100.indo").boundingBox();
  await expect.poll(async () => (await place())?.y).toBeLessThan(915);
  const first = await place();
  for (const last of ["0.indo", "199.indo"]) {
    await button(page, `Buka ${last}`).waitFor({ state: "attached" });
  }
  expect(await place()).toEqual(first);
});

/** Somebody else writes the files while their user types into them. */
const writeTwice = (page: Page, paths: readonly string[]) =>
  page.evaluate(async (paths) => {
    const { workspace } = window.app;
    for (const path of paths) {
      // The app has read the file before.
      const change = { path, before: workspace.getText(path), after: "dari terminal" };
      await workspace.getDiskWorkspace()?.root.replaceTexts([change]);
      await workspace.setContent(path, "ketikan");
    }
  }, paths);

test("each file in conflict has its own banner, and says what became of both versions", async () => {
  const page = await open({ "a.indo": "", "b.indo": "", "c.indo": "" });
  await writeTwice(page, ["b.indo", "c.indo"]);
  await said(page, /b\.indo berubah di disk/)
    .first()
    .waitFor();
  expect(await said(page, /b\.indo berubah di disk/).count()).toBe(1);
  await button(page, "Pakai versi editor untuk b.indo").tap();
  await said(page, /^Versi editor dipakai untuk b\.indo\./).waitFor();
  expect(await text(page, "b.indo")).toBe("ketikan");
  await button(page, "Pakai versi disk untuk c.indo").tap();
  await said(page, /^Versi disk dipakai untuk c\.indo\./).waitFor();
  expect(await text(page, "c.indo")).toBe("dari terminal");
  expect(await button(page, /^Pakai versi/).count()).toBe(0);
});

test("a file that somebody has deleted can be saved again or closed", async () => {
  const page = await open({ "a.indo": "" });
  await page.evaluate(() => {
    for (const path of ["b.indo", "c.indo"]) window.app.workspace.setContent(path, "ketikan");
  });
  await said(page, /^b\.indo dihapus di luar editor/).waitFor();
  await button(page, "Simpan lagi b.indo").tap();
  await said(page, "b.indo disimpan lagi.").waitFor();
  await button(page, "Tutup c.indo tanpa menyimpannya lagi").tap();
  await said(page, /^c\.indo ditutup\./).waitFor();
  const { files } = await page.evaluate(() => window.app.workspace.getState());
  expect(files).toEqual(["a.indo", "b.indo"]);
});

/** Those of the elements that are not in sight whole, above the keyboard. */
const notInSight = (page: Page, selectors: readonly string[], end: number) =>
  page.evaluate(
    ([selectors, end]) =>
      selectors.filter((selector) => {
        const part = document.querySelector(selector);
        const { left, top, height } = part?.getBoundingClientRect() ?? new DOMRect();
        // Of the text, its first line.
        const edges = [top + 1, top + (selector === "textarea" ? 20 : height) - 1];
        return !edges.every(
          (y) => y < end && part?.contains(document.elementFromPoint(left + 9, y)),
        );
      }),
    [selectors, end] as const,
  );

test.each([
  ["a low window", 915, 300, 0],
  ["a keyboard in a low window", 800, 360, 180],
  ["a keyboard on a small phone", 360, 568, 250],
])("%s shows the question that waits, the text, and what was opened last", async (...row) => {
  const [, width, height, keyboard] = row;
  const files = { "a.indo": "tetap a = 1;", "b.indo": "", "c.indo": "" };
  const page = await open(files, { width, height });
  await page.evaluate(() => window.app.workspace.trustWorkspace());
  await button(page, "Cari di berkas ini").tap();
  await moveKeyboard(page, keyboard);
  const answers = ["b.indo", "c.indo"].map((path) => `Pakai versi disk untuk ${path}`);
  await writeTwice(page, ["b.indo", "c.indo"]);
  for (const answer of answers) {
    // What comes up by itself takes no tap at first.
    await button(page, answer).tap({ trial: true });
    const parts = [`[aria-label="${answer}"]`, "textarea", "search input"];
    expect(await notInSight(page, parts, height - keyboard)).toEqual([]);
    await button(page, answer).tap();
  }
  await button(page, "Tutup pencarian berkas").tap();
  if (keyboard === 0) return;
  await button(page, "Sisipkan ;").tap();
  await expect.poll(() => text(page, "a.indo")).toBe(";tetap a = 1;");
});

test("a low window, too, shows how a program ended, and where to type commands", async () => {
  const page = await open({ "a.indo": "konsol.catat(1);" }, { width: 740, height: 360 });
  await page.evaluate(() => window.app.workspace.trustWorkspace());
  await button(page, "Jalankan").tap();
  const end = page.getByText(/^✓ Selesai/);
  await end.waitFor();
  for (const place of [end, page.getByLabel("Masukan konsol")]) {
    const isInSight = () =>
      place.evaluate((element) => {
        const { left, top, height } = element.getBoundingClientRect();
        return document.elementFromPoint(left + 30, top + height / 2) === element;
      });
    await expect.poll(isInSight).toBe(true);
  }
});

test("a program is stopped by a tap, however little room the keyboard leaves", async () => {
  const page = await open({ "a.indo": "js_asli {\nfor (;;);\n}" }, { width: 360, height: 568 });
  await page.evaluate(() => window.app.workspace.trustWorkspace());
  for (const [height, keyboard] of [
    [568, 0],
    [360, 150],
  ] as const) {
    await resizePage(page, 568, height);
    await button(page, "Jalankan").tap();
    await page.getByLabel("Masukan konsol").tap();
    await moveKeyboard(page, keyboard);
    await button(page, "Hentikan (Ctrl+C)").tap();
    await button(page, "Hentikan (Ctrl+C)").waitFor({ state: "detached" });
    await moveKeyboard(page, 0);
    await button(page, "Tutup panel").tap();
  }
});

const SMALL = { width: 360, height: 568 };
const KEYBOARD = 250;

/** Puts the caret into a line, as a tap there does. */
async function typeInto(page: Page, line: string): Promise<void> {
  await page
    .locator("textarea:visible")
    .first()
    .evaluate((field: HTMLTextAreaElement, line) => {
      field.focus();
      const at = field.value.indexOf(line);
      field.setSelectionRange(at, at);
    }, line);
}

test("the keys are there again for the code that is typed after a new name", async () => {
  const page = await open({ "a.indo": "tetap kopi = 1;\nkonsol.catat(kopi);" }, SMALL);
  await typeInto(page, "kopi");
  await moveKeyboard(page, KEYBOARD);
  await button(page, "Fitur bahasa: Ganti nama").tap();
  await page.getByLabel("Nama simbol baru").fill("teh");
  await button(page, "Sisipkan ;").waitFor({ state: "hidden" });
  await page.getByLabel("Nama simbol baru").press("Enter");
  await button(page, "Terapkan perubahan").waitFor();
  await button(page, "Terapkan perubahan").tap();
  await expect.poll(() => text(page, "a.indo")).toContain("teh);");
  await button(page, "Sisipkan ;").tap();
  await expect.poll(() => text(page, "a.indo")).toContain("tetap teh; = 1;");
});

test("the search field is there again for whoever asks for it beside an answer", async () => {
  const page = await open({ "a.indo": "tetap kopi = 1;" }, { width: 360, height: 640 });
  const field = page.getByLabel("Cari teks di berkas ini");
  await moveKeyboard(page, 260);
  for (const word of ["teh", "susu"]) {
    await button(page, "Cari di berkas ini").tap();
    await typeInto(page, "kopi");
    await button(page, "Fitur bahasa: Info").tap();
    await field.waitFor({ state: "hidden" });
    await button(page, "Cari di berkas ini").tap();
    await page.keyboard.type(word);
    expect(await field.inputValue()).toBe(word);
  }
});

test("a panel makes room for the code that is typed, and is one tap away", async () => {
  const code = Array.from({ length: 20 }, (_, i) => `konsol.catat(${i});`).join("\n");
  const page = await open({ "a.indo": code }, SMALL);
  await page.evaluate(() => window.app.workspace.trustWorkspace());
  await button(page, "Jalankan").tap();
  const end = page.getByText(/^✓ Selesai/).last();
  await end.waitFor();
  const surface = page
    .locator("textarea:focus")
    .locator("xpath=ancestor::*[contains(@style,'overflow: auto')]");
  for (const way of ["Konsol", "Jalankan"]) {
    await typeInto(page, "konsol.catat(3)");
    await moveKeyboard(page, KEYBOARD);
    await end.waitFor({ state: "hidden" });
    await expect.poll(async () => (await surface.boundingBox())?.height).toBeGreaterThan(5 * 22);
    await button(page, way).tap();
    // The phone takes its keyboard away when no field has the focus.
    await expect.poll(() => page.locator("textarea:focus").count()).toBe(0);
    await moveKeyboard(page, 0);
    await end.waitFor();
  }

  // What is opened while code is typed is to be seen, too.
  await button(page, "Tutup panel").tap();
  await typeInto(page, "konsol.catat(3)");
  await moveKeyboard(page, KEYBOARD);
  await button(page, "Pencarian cepat berkas dan perintah").tap();
  await page.getByLabel(/^Pencarian cepat: berkas/).fill("> panel konsol");
  await page.getByLabel(/^Pencarian cepat: berkas/).press("Enter");
  await expect.poll(() => page.locator("textarea:focus").count()).toBe(0);
});

test("the way to the next problem stays while the list is scrolled", async () => {
  const code = Array.from({ length: 20 }, (_, i) => `konsol.catat(takAda${i});`).join("\n");
  const page = await open({ "a.indo": code }, SMALL);
  await button(page, "Masalah, 20 masalah").tap();
  const next = button(page, "Masalah berikutnya");
  await next.tap();
  const place = await next.boundingBox();
  await button(page, /^Ke a.indo baris 20 /).scrollIntoViewIfNeeded();
  expect(await next.boundingBox()).toEqual(place);
  await next.tap();
  const chosen = page.locator("[aria-current=location]");
  await expect.poll(async () => (await chosen.boundingBox())?.y).toBeGreaterThan(0);
});

test.each([
  ["a low upright window", 412, 450, 200],
  ["a small phone with larger pages", 300, 473, 208],
  ["a phone on its side", 568, 360, 180],
])("%s shows the search field, the whole word that was found, and undo", async (...row) => {
  const [, width, height, keyboard] = row;
  const code = `${" ".repeat(30)}pengaturan;\n${"1;\n".repeat(30)}`;
  const page = await open({ "a.indo": code });
  await button(page, "Cari dan ganti teks").tap();
  await resizePage(page, width, height);
  await moveKeyboard(page, keyboard);
  const field = page.getByLabel("Kata atau pola yang dicari");
  expect((await field.boundingBox())?.width).toBeGreaterThan(90);
  await field.fill("pengaturan");
  await page.getByText("1 hasil di 1 berkas").waitFor();
  await field.press("Enter");
  const found = page.locator("[aria-hidden] > div > span[style*=background]");
  await found.waitFor();
  const isInSight = () =>
    found.evaluate((word) => {
      const { left, right, top, height } = word.getBoundingClientRect();
      const surface = word.closest("[style*='overflow: auto']");
      // The marks themselves take no taps.
      return [left + 1, right - 1].every((x) =>
        surface?.contains(document.elementFromPoint(x, top + height / 2)),
      );
    });
  await expect.poll(isInSight).toBe(true);
  await page
    .getByRole("region", { name: "Cari & Ganti" })
    .getByLabel("Urungkan perubahan")
    .waitFor();
});

test("every file of a large project is reached by scrolling", async () => {
  const names = Array.from({ length: 1000 }, (_, i) => `d${i % 20}/${i}.indo`);
  const page = await open(Object.fromEntries(names.map((name) => [name, ""])));
  await page.evaluate(() => window.app.workspace.openFile("d12/512.indo"));
  await button(page, "Buka daftar berkas").tap();
  const row = button(page, "Buka d12/512.indo");
  await row.waitFor();
  const list = await row.evaluateHandle((row) => row.closest("[style*='overflow-y: auto']"));
  await list.evaluate((list) => list?.scrollTo(0, 1e6));
  await button(page, "Buka d19/999.indo").tap();
  await expect.poll(() => active(page)).toBe("d19/999.indo");
});

test("the top bar's buttons fit into the narrowest window, also when they are large", async () => {
  const settings = { onboardingSeen: true, largeTargets: true };
  const page = await openPage({
    width: 277,
    height: 437,
    records: { "kawung-ide.settings.v1": JSON.stringify(settings) },
  });
  await page.evaluate(() => window.app.beginAnew({ "a.indo": "" }));
  for (const name of ["Urungkan perubahan", "Menu lainnya"]) {
    const { x, width } = (await button(page, name).boundingBox()) ?? { x: 277, width: 0 };
    expect(x + width).toBeLessThanOrEqual(277);
  }
});
