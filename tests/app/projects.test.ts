// @test browser
import { readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { tulisZip } from "../bantuan/zip.ts";
import type {} from "./pages/whole-app.ts";
import { openRealApp, type RealApp } from "./real-app.ts";

/**
 * The tests share one app and one workspace and build on each other, so their order matters: the
 * folder `toko` from the first test is the name already taken in the ZIP test, and the last test
 * closes the page.
 */
let app: RealApp;
beforeAll(async () => {
  app = await openRealApp();
}, 90_000);
afterAll(() => app.close());

/**
 * A string matches any part of the name here, whatever its case; hence the `^` in the patterns and
 * `exact` where one label is contained in another.
 */
const button = (name: string | RegExp) => app.page.getByRole("button", { name });
const tab = (name: string) => app.page.getByRole("tab", { name, exact: true });
/**
 * Playwright refuses to act on several matches, so this fits only while the name field is the one
 * visible text box. With the editor in view, ask for its box by name.
 */
const prompt = () => app.page.getByRole("textbox");
const activePath = () => app.page.evaluate(() => window.app.workspace.getState().activePath);

async function nameProject(name: string): Promise<void> {
  await prompt().fill(name);
  await prompt().press("Enter");
}

async function pickArchive(name: string, buffer: Buffer): Promise<void> {
  // The wait starts before the tap, or the event could pass unheard. The MIME type is the same for
  // each file, so only name and content tell a good archive from a bad one.
  const chooser = app.page.waitForEvent("filechooser");
  await button(/^Impor proyek ZIP/).tap();
  await (await chooser).setFiles({ name, mimeType: "application/zip", buffer });
}

test("a new project opens with its first page, and a name that cannot be one says why", async () => {
  await tab("Proyek").tap();
  await button(/^Proyek baru/).tap();
  // The field stays open after a refusal, so the next name goes into the same prompt. `Halaman`
  // clashes with `halaman`: case doesn't make a name new.
  for (const [name, reason] of [
    ["CON", "Nama proyek harus 1–48 karakter"],
    ["toko saya", 'tanpa spasi. Coba "toko-saya".'],
    ["dist", 'Folder bernama "dist" tidak ditampilkan editor'],
    ["Halaman", "halaman sudah ada di workspace"],
  ]) {
    await nameProject(name);
    await app.page.getByText(reason).waitFor();
  }
  // Blanks around a name are dropped, while the one inside `toko saya` was refused.
  await nameProject(" toko ");
  await expect.poll(activePath).toBe("toko/halaman/beranda.indo");
  await tab("Proyek").tap();
  await button(/^toko toko\/rute\.kwg/).waitFor();
});

test("while a program runs, nobody names a project or chooses a folder in vain", async () => {
  // `void` keeps the promise from `evaluate`, which would otherwise wait for the program to end.
  const run = (line: string) =>
    app.page.evaluate((text) => void window.app.workspace.runCommand(text), line);
  const isRunning = () => app.page.evaluate(() => window.app.workspace.getState().running);
  // The file is written behind the app's back, so the app must read the disk again before it can
  // run it.
  writeFileSync(join(app.root, "tunggu.indo"), "tunda(() => {}, 600000);\n");
  await app.page.evaluate(() => window.app.workspace.refreshFromDisk());
  await run("kwg run tunggu.indo");
  await expect.poll(isRunning).toBe(true);
  await button(/^Proyek baru/).tap();
  await app.page.getByText("✖ Perintah sedang berjalan. Hentikan dulu di Konsol").waitFor();
  // `count()` doesn't wait, so it means something only after the refusal has appeared.
  expect(await prompt().count()).toBe(0);
  await button(/^Impor folder perangkat/).tap();
  await app.page
    .getByText("✖ Perintah sedang berjalan. Hentikan dulu sebelum mengganti workspace.")
    .waitFor();
  // The program would run on into the next tests, where it would block naming and importing.
  await app.page.evaluate(() => window.app.workspace.stopRun());
  await expect.poll(isRunning).toBe(false);
});

test("a project from a ZIP archive becomes a folder of the workspace", async () => {
  await app.page.setViewportSize({ width: 360, height: 480 });
  await pickArchive("proyek.tar", Buffer.from("x"));
  const refusal = app.page.getByText("✖ Pilih arsip proyek berakhiran .zip.");
  await refusal.waitFor();
  // `y` counts from the top of the viewport and is negative for a message scrolled out above it.
  // The low viewport set at the start makes this matter.
  await expect.poll(async () => (await refusal.boundingBox())?.y).toBeGreaterThan(0);
  const files = [{ nama: "kedai/rute.kwg" }, { nama: "kedai/a.indo", isi: "konsol.catat(1);" }];
  // Of three entries, two are text and `b.png` is left out, which gives the counts below. The
  // ending `.ZIP` is accepted in capitals, and the blank in the proposed name becomes a hyphen.
  await pickArchive("KEDAI KOPI.ZIP", Buffer.from(tulisZip([...files, { nama: "kedai/b.png" }])));
  await app.page
    .getByText("2 berkas teks. 1 entri dilewati (b.png: bukan teks). Nama ini jadi folder baru.")
    .waitFor();
  expect(await prompt().inputValue()).toBe("KEDAI-KOPI");
  // The summary must also be tied to the field as its description, not merely stand near it.
  const explained = prompt().evaluate((field) => field.ariaDescribedByElements?.[0]?.textContent);
  expect(await explained).toMatch(/^2 berkas teks\./);
  await nameProject("TOKO");
  await app.page.getByText("Folder toko sudah ada. Pilih nama proyek lain.").waitFor();
  await nameProject("kedai");
  // The archive's own top folder doesn't appear twice: `kedai/a.indo` stays at that path under the
  // chosen name.
  await expect.poll(activePath).toBe("kedai/a.indo");
  await app.page
    .getByRole("tabpanel")
    .getByText(/^Proyek “kedai” terimpor.* \(b\.png: bukan teks\)\.$/)
    .waitFor();
});

test("whoever has gone on by the time that a project is there stays where he is", async () => {
  const { page } = app;
  /** The device doesn't answer until the returned function is called. */
  const hold = async (request: string) => {
    let open = () => {};
    // The executor runs at once, so `open` is already the real `resolve` when `hold` returns.
    const gate = new Promise<void>((resolve) => {
      open = resolve;
    });
    await page.route(request, async (route) => {
      await gate;
      await route.continue();
    });
    return async () => {
      // The gate must open first: `unrouteAll` waits for running handlers, and they wait for the
      // gate.
      open();
      await page.unrouteAll({ behavior: "wait" });
    };
  };
  await page.evaluate(() => window.app.workspace.openFile("rute.kwg"));
  await tab("Proyek").tap();
  await pickArchive("warung.zip", Buffer.from(tulisZip([{ nama: "warung/a.indo", isi: "1;" }])));
  let answer = await hold("**/file.fillFolder");
  const asked = page.waitForRequest("**/file.fillFolder");
  await prompt().press("Enter");
  // From here on the import is under way on the device, so what follows happens while it is
  // unfinished.
  await asked;
  await button("Tutup").tap();
  await tab("Editor").tap();
  await page.getByRole("textbox", { name: "Editor rute.kwg" }).press("End");
  await page.keyboard.type("// ");
  await answer();
  await page.getByRole("tabpanel").getByText("Proyek “warung” terimpor").waitFor();
  // Without regard for the user's move, this would be `warung/a.indo`.
  expect(await activePath()).toBe("rute.kwg");

  await tab("Proyek").tap();
  answer = await hold("**/file.tree");
  const made = page.waitForRequest("**/file.tree");
  await button(/^Proyek baru/).tap();
  await nameProject("kios");
  await made;
  await tab("Dokumentasi").tap();
  await answer();
  // Only when the work is over can a jump to the new project no longer come; checking earlier
  // would prove nothing.
  await expect.poll(() => page.evaluate(() => window.app.workspace.getState().running)).toBe(false);
  expect(await tab("Dokumentasi").getAttribute("aria-selected")).toBe("true");
  await tab("Proyek").tap();
  await page.getByText("✔ Proyek “kios” dibuat.").waitFor();
  expect(await activePath()).toBe("rute.kwg");
});

test("an old browser doesn't say that its file chooser was closed, and the next choice is free", async () => {
  await app.page.evaluate(() => {
    // An own property hides the getter of the prototype, and `configurable` allows deleting it
    // below, which brings the real value back.
    Object.defineProperty(navigator, "userAgent", { value: "Chrome/102.0", configurable: true });
  });
  const chooser = app.page.waitForEvent("filechooser");
  await button(/^Impor proyek ZIP/).tap();
  await chooser;
  expect(await button(/^Proyek baru/).isDisabled()).toBe(true);
  await app.page.evaluate(() => {
    // The chooser is never answered; the returning focus alone has to free the buttons.
    window.dispatchEvent(new Event("focus"));
    Reflect.deleteProperty(navigator, "userAgent");
  });
  // A role also matches a disabled button, and `waitFor` asks only for visibility, hence
  // `:enabled`.
  await button(/^Proyek baru/)
    .and(app.page.locator(":enabled"))
    .waitFor();
});

test("a folder of the device replaces the workspace only when the user says so", async () => {
  // A folder in the browser's private storage gives a real handle without the system's picker,
  // which a test can't operate. The file is created empty, hence the 0 bytes.
  await app.page.evaluate(async () => {
    const storage = await navigator.storage.getDirectory();
    const folder = await storage.getDirectoryHandle("warung", { create: true });
    await folder.getFileHandle("a.indo", { create: true });
    Object.assign(window, { showDirectoryPicker: async () => folder });
  });
  await tab("Proyek").tap();
  await button(/^Impor folder perangkat/).tap();
  await app.page.getByText('1 berkas (0 byte) dari "warung" akan menggantikan').waitFor();
  // It stands far above the button that has begun the import.
  const cancel = app.page.getByText("Batalkan impor folder");
  await expect.poll(async () => (await cancel.boundingBox())?.y).toBeGreaterThan(0);
  // Without `exact`, this would also match a button whose name merely begins with `Batal`.
  await app.page.getByRole("button", { name: "Batal", exact: true }).tap();
  // Declining is no failure, so no error line may appear.
  expect(await app.page.getByText("✖").count()).toBe(0);
  await button(/^Impor folder perangkat/).tap();
  await app.page.getByRole("button", { name: "Ganti workspace", exact: true }).tap();
  await expect.poll(activePath).toBe("a.indo");
  await tab("Proyek").tap();
  await app.page.getByText('✔ Impor selesai: 1 berkas (0 byte) dari "warung".').waitFor();
  // The imported folder holds only `a.indo`, so the missing `rute.kwg` shows that the old files
  // were replaced, not merged.
  await app.page.getByText("Belum ada rute.kwg.").waitFor();
});

test("what was typed last is in the file when the page is left at once, and can be undone", async () => {
  const path = "ketik.indo";
  writeFileSync(join(app.root, path), "satu\n");
  const shown = () => app.page.evaluate((path) => window.app.workspace.getText(path), path);
  await app.page.evaluate(async (path) => {
    await window.app.workspace.refreshFromDisk();
    await window.app.workspace.openFile(path);
    window.app.navigate("/");
  }, path);
  const field = () => app.page.getByRole("textbox", { name: `Editor ${path}` });
  await field().fill("dua\n");
  // The disk is still busy with it when the page is back.
  writeFileSync(app.faults, '{"call": "fsync"}');
  // The reload follows the typing with no wait for a save, so the text has to survive the leaving
  // itself.
  await app.page.reload();
  rmSync(app.faults);
  await expect.poll(shown).toBe("dua\n");
  const caret = () => field().evaluate((input) => (input as HTMLTextAreaElement).selectionStart);
  expect(await caret()).toBe("dua\n".length);
  expect(readFileSync(join(app.root, path), "utf8")).toBe("dua\n");
  // The undo step was made before the reload; it must have outlived it, and its result must reach
  // the disk too.
  await button("Urungkan perubahan").tap();
  await expect.poll(() => readFileSync(join(app.root, path), "utf8")).toBe("satu\n");
});

test("the browser asks before it closes a page whose text no file has taken", async () => {
  const save = () => app.page.evaluate(() => window.app.workspace.getState().save.status);
  // Opening a file under `documents/` now fails as on a full disk, so the save ends in `error` and
  // the text lives only in the page.
  const full = { call: "openSync", code: "ENOSPC", path: "documents/" };
  writeFileSync(app.faults, JSON.stringify(full));
  const field = app.page.getByRole("textbox", { name: "Editor ketik.indo" });
  await field.fill("tiga\n");
  await expect.poll(save).toBe("error");
  // Listening begins before the close, as the question may come at once. Dismissing it means
  // staying, and the text must still be there.
  const question = app.page.waitForEvent("dialog");
  await app.page.close({ runBeforeUnload: true });
  await (await question).dismiss();
  expect(await field.inputValue()).toBe("tiga\n");

  rmSync(app.faults);
  // The disk may have refused it once more a moment ago.
  await expect.poll(save, { timeout: 30_000 }).toBe("saved");
  const closed = app.page.waitForEvent("close");
  await app.page.close({ runBeforeUnload: true });
  await closed;
  expect(readFileSync(join(app.root, "ketik.indo"), "utf8")).toBe("tiga\n");
});
