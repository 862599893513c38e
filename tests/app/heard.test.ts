// @test browser
/** The app for somebody who does not see the screen: what is said, and where the focus goes. By keyboard alone. */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type BuiltPage, buildPage } from "./browser.ts";
import { resizePage, sharePage } from "./shared-page.ts";

let built: BuiltPage;
beforeAll(async () => {
  built = await buildPage("tests/app/whole-app.html", "desk");
}, 120_000);
afterAll(() => built.close());

const SEEN = { "kawung-ide.settings.v1": JSON.stringify({ onboardingSeen: true }) };
const openPage = sharePage(() => built, { records: SEEN });

async function open(files: Record<string, string>): Promise<Page> {
  const page = await openPage();
  await resizePage(page, 412, 915);
  await page.evaluate((files) => window.app.beginAnew(files), files);
  await page.evaluate(() => window.app.workspace.trustWorkspace());
  return page;
}

/** What screen readers say of the element that has the focus. */
const focused = (page: Page) =>
  page.evaluate(() => {
    const element = document.activeElement;
    if (element === null || element === document.body) return "nothing";
    return element.getAttribute("aria-label") ?? element.textContent;
  });

/** Texts that have come into the element which is there from the start. */
const said = (page: Page) => page.locator("body > [role=status]").innerText();

async function press(page: Page, name: string | RegExp, role: "button" | "tab" = "button") {
  await page.getByRole(role, { name, exact: true }).first().focus();
  await page.keyboard.press("Enter");
}

test("what was done is said, also what a drawer lies over", async () => {
  const page = await open({ "a.indo": 'konsol.catat("ha" + "lo");\n', "b.indo": "", "c.indo": "" });
  const region = await page.locator("body > [role=status]").elementHandle();
  await press(page, "Format");
  await expect.poll(() => said(page)).toContain("Sudah rapi.");
  await press(page, "Jalankan");
  await expect.poll(() => said(page)).toMatch(/halo\s+✓ Selesai/);
  expect(await said(page)).not.toContain("ketik bantuan");
  await press(page, "Buka daftar berkas");
  await press(page, "Opsi berkas b.indo");
  await press(page, "Hapus");
  await press(page, "Hapus permanen");
  await expect.poll(() => said(page)).toContain("b.indo terhapus.");
  expect(
    await region?.evaluate((element) => element.isConnected && !element.closest("[inert]")),
  ).toBe(true);
  // The row that has taken the place of the deleted one.
  await expect.poll(() => focused(page)).toBe("Buka c.indo");
});

test("what others see at a glance is said: a mistake, the list of them, steps back, a conflict, the page", async () => {
  const page = await open({ "a.indo": "konsol.catat(1);\n", "b.html": "<h1>Toko</h1>" });
  const text = page.getByRole("textbox", { name: "Editor a.indo" }).first();
  await text.focus();
  await page.keyboard.press("Control+End");
  await page.keyboard.type("cetak(x);");
  await expect.poll(() => said(page)).toMatch(/Baris 2, (galat|peringatan): .*cetak/);
  await press(page, /^Masalah/);
  await expect.poll(() => said(page)).toMatch(/^\d+ (galat|peringatan)/m);
  await text.focus();
  await page.keyboard.press("Control+z");
  await expect.poll(() => said(page)).toContain("Diurungkan. Baris 2: kosong");
  await page.keyboard.press("Control+y");
  await expect.poll(() => said(page)).toContain("Diulangi. Baris 2: cetak(x);");

  await page.evaluate(() => window.app.workspace.openFile("b.html"));
  await press(page, "Pratinjau");
  await expect.poll(() => said(page)).toContain("Pratinjau tampil.");
});

test("whatever opens, closes, comes or goes leaves the focus where the user goes on", async () => {
  const page = await open({ "a.indo": "konsol.catat(1);\ncetak(x);\n" });
  const askForName = async (file: string) => {
    await press(page, `Opsi berkas ${file}`);
    await press(page, "Ganti nama / pindahkan");
  };
  const steps: [() => Promise<void>, string | RegExp][] = [
    [() => press(page, "Konsol"), "Konsol"],
    [() => press(page, "Tutup panel"), "Konsol"],
    [() => press(page, "Buka daftar berkas"), /^Berkastoko/],
    [() => press(page, "Folder baru"), "Folder baru"],
    [() => page.keyboard.type("map\n"), "Folder map, 0 berkas"],
    [() => press(page, "Berkas baru"), "Berkas baru"],
    [() => page.keyboard.type("b.indo\n"), "Editor b.indo"],
    [() => press(page, "Buka daftar berkas"), /^Berkastoko/],
    [() => askForName("b.indo"), "Ganti nama / pindahkan"],
    [() => page.keyboard.press("Escape"), "Opsi berkas b.indo"],
    [() => askForName("b.indo"), "Ganti nama / pindahkan"],
    [() => page.keyboard.type("c\n"), "Buka c.indo"],
    [() => askForName("c.indo"), "Ganti nama / pindahkan"],
    [() => page.keyboard.type("b\n"), "Buka b.indo"],
    [() => askForName("b.indo"), "Ganti nama / pindahkan"],
    [() => page.keyboard.type("/0\n"), "Buka 0.indo"],
    [() => askForName("0.indo"), "Ganti nama / pindahkan"],
    [() => page.keyboard.type("b\n"), "Buka b.indo"],
    [() => page.getByRole("textbox", { name: "Cari berkas" }).focus(), "Cari berkas"],
    [() => page.keyboard.type("b\n"), "Cari berkas"],
    [() => page.keyboard.press("Backspace"), "Cari berkas"],
    [() => page.keyboard.press("Escape"), "Buka daftar berkas"],
    [() => press(page, "Menu lainnya"), /Panel Git/],
    [() => page.keyboard.press("ArrowUp"), /Setelan/],
    [() => page.keyboard.press("f"), /Folder & penyimpanan/],
    [() => page.keyboard.press("Home"), /Panel Git/],
    [() => page.keyboard.press("Enter"), "Git"],
    [() => press(page, "Tutup panel"), "Menu lainnya"],
    [() => press(page, "Cari dan ganti teks"), /^Kata atau pola/],
    [() => press(page, "Tutup panel Cari dan Ganti"), "Cari dan ganti teks"],
    [() => press(page, "Tutup tab b.indo"), "Tutup tab a.indo"],
    [() => press(page, /^Masalah/), /^Masalah/],
    [() => press(page, /^Ke a\.indo baris 2/), "Editor a.indo"],
    [() => press(page, "Proyek", "tab"), "Proyek"],
    [() => press(page, /^Buka Konsol/), "Konsol"],
    [() => press(page, "Proyek", "tab"), "Proyek"],
    [() => press(page, /^Dokumentasi/), "Dokumentasi"],
    [() => press(page, /^Ikhtisar/), "Ikhtisar"],
    [() => press(page, "Kembali ke daftar"), /^Ikhtisar/],
    [() => page.keyboard.press("Enter"), "Ikhtisar"],
    [() => press(page, "Coba di editor"), /^index-\d+\.indo$/],
  ];
  for (const [act, where] of steps) {
    await act();
    await expect.poll(() => focused(page), { message: String(where) }).toMatch(where);
  }
  expect(await said(page)).toContain("Baris 2");
});

test("the documentation is read on from the section that was chosen", async () => {
  const page = await open({ "a.indo": "" });
  const section = "Lanjut ke mana";
  await page.evaluate(() => window.app.navigate("/docs", { halaman: "" }));
  await page.getByRole("textbox", { name: "Cari di dokumentasi" }).focus();
  await page.keyboard.type(`${section.toLowerCase()}\n`);
  expect(await focused(page)).toBe("Cari di dokumentasi");
  await press(page, /Mulai cepat di IDE › Lanjut ke mana/);
  await expect.poll(() => focused(page)).toBe(section);
  await page.keyboard.press("Tab");
  expect(await focused(page)).toBe("Ikhtisar");
  // By then the app has heard how far the document is scrolled.
  await page.getByRole("link", { name: "Ikhtisar" }).hover();
  await page.keyboard.press("Enter");
  await page.getByRole("heading", { level: 1, name: "Ikhtisar" }).waitFor();
  await press(page, "Kembali ke halaman sebelumnya");
  await expect.poll(() => focused(page)).toBe("Mencari dengan cepat");
  await press(page, "Tombol di bawah editor");
  expect(await focused(page)).toBe("Tombol di bawah editor");
});

test("each answer about the code is said and entered, and closing it leads back to the question", async () => {
  const page = await open({
    "a.indo": "fungsi tambah(a, b) { kembalikan a + b; }\ntambah(1, 2);\n",
  });
  const text = page.getByRole("textbox", { name: "Editor a.indo" });
  await text.first().focus();
  await page.keyboard.press("Control+End");
  await page.keyboard.press("ArrowUp");
  await page.getByRole("img", { name: "baris 2, kolom 1" }).waitFor();
  const close = "Tutup panel fitur bahasa";
  const answers: [string, string, string][] = [
    ["Fitur bahasa: Info", "fungsi tambah(a, b)", close],
    ["Fitur bahasa: Rujukan", "Rujukan tambah (2)", "Saring rujukan per jalur berkas"],
    ["Fitur bahasa: Sorotan kemunculan", "Kemunculan tambah (2)", "Kemunculan sebelumnya"],
    ["Fitur bahasa: Simbol", "Simbol berkas (1)", "Saring simbol berkas"],
    ["Fitur bahasa: Perbaikan", "Tidak ada perbaikan cepat untuk baris ini.", close],
    ["Riwayat lokal berkas ini", "Belum ada salinan riwayat untuk berkas ini.", close],
  ];
  for (const [question, answer, entered] of answers) {
    await press(page, question);
    await expect.poll(() => said(page)).toContain(answer);
    await expect.poll(() => focused(page)).toBe(entered);
    await page.keyboard.press("Escape");
    await expect.poll(() => focused(page)).toBe(question);
  }
  await text.first().focus();
  await page.keyboard.press("F12");
  await expect.poll(() => said(page)).toContain("Baris 1");

  // The marked old name is not what the next key takes away.
  await page.keyboard.press("F2");
  await expect.poll(() => focused(page)).toBe("Nama simbol baru");
  await page.keyboard.press("Escape");
  await expect.poll(() => focused(page)).toBe("Editor a.indo");
  await page.keyboard.type("2");
  await expect
    .poll(() => page.evaluate(() => window.app.workspace.getText("a.indo")))
    .toContain("tambah2(a, b)");
});

test("when the file in the editor goes away, what was typed for it reaches no other", async () => {
  const page = await open({ "a.indo": "satu", "b.indo": "dua" });
  const run = (command: string) =>
    page.evaluate((command) => window.app.workspace.runCommand(command), command);
  const text = page.getByRole("textbox", { name: "Editor a.indo" });
  await text.first().focus();
  await run("echo tiga > a.indo");
  await expect.poll(() => said(page)).toContain("a.indo diubah di luar editor.");
  expect(await focused(page)).toBe("Editor a.indo");

  await page.evaluate(() => window.app.workspace.openFile("b.indo"));
  await page.getByRole("textbox", { name: "Editor b.indo" }).first().focus();
  await run("rm b.indo");
  await page.getByRole("heading", { name: "a.indo" }).waitFor();
  expect(await said(page)).toContain("b.indo dihapus atau dipindahkan di luar editor.");
  expect(await focused(page)).toBe("a.indo");
  await page.keyboard.type("untuk b\n");
  await page.evaluate(() => window.app.workspace.editsSaved());
  expect(await page.evaluate(() => window.app.workspace.getText("a.indo"))).toBe("tiga\n");
});

test("a button that has nothing left to do keeps the focus", async () => {
  const page = await open({ "a.indo": "" });
  await page.getByRole("textbox", { name: "Editor a.indo" }).first().focus();
  await page.keyboard.type("1");
  const undo = page.getByRole("button", { name: "Urungkan perubahan" });
  await expect.poll(() => undo.isEnabled()).toBe(true);
  await undo.focus();
  await page.keyboard.press("Enter");
  await expect.poll(() => undo.getAttribute("aria-disabled")).toBe("true");
  expect(await focused(page)).toBe("Urungkan perubahan");
});

test("the arrow keys of quick open say what they choose, and Tab leads past an empty command line", async () => {
  const page = await open({ "a.indo": "", "b.indo": "" });
  await page.keyboard.press("Control+p");
  await page.keyboard.type("indo");
  const chosen = () =>
    page
      .getByRole("combobox")
      .evaluate((field) => field.ariaActiveDescendantElement?.getAttribute("aria-label"));
  await expect.poll(chosen).toBe("Buka berkas a.indo");
  await page.keyboard.press("ArrowDown");
  await expect.poll(chosen).toBe("Buka berkas b.indo");
  const option = page.getByRole("listbox").getByRole("option", { selected: true });
  expect(await option.getAttribute("aria-label")).toBe("Buka berkas b.indo");
  await page.keyboard.press("Escape");

  await press(page, "Konsol");
  await page.getByRole("textbox", { name: "Masukan konsol" }).focus();
  await page.keyboard.press("Tab");
  expect(await focused(page)).toBe("Jalankan perintah");
});

test("the user's own colours tell the chosen tab and chip from the others", async () => {
  const page = await open({ "a.indo": "cetak(x);\n" });
  await press(page, /^Masalah/);
  await page.emulateMedia({ forcedColors: "active" });
  const ground = (name: RegExp, role: "tab" | "button") =>
    page
      .getByRole(role, { name })
      .last()
      .evaluate((element) => getComputedStyle(element).backgroundColor);
  expect(await ground(/^Masalah \(/, "tab")).not.toBe(await ground(/^Git/, "tab"));
  expect(await ground(/^Semua/, "button")).not.toBe(await ground(/^peringatan/, "button"));
  await page.emulateMedia({ forcedColors: "none" });
});
