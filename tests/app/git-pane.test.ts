// @test browser
/** The git panel on a phone's screen, over the real git. */
import { execFileSync } from "node:child_process";
import { rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { openRealApp, type RealApp } from "./real-app.ts";
import { moveKeyboard, prepareKeyboard } from "./soft-keyboard.ts";

let app: RealApp;
let page: Page;

beforeAll(async () => {
  // Whoever runs the tests may have told git his name.
  vi.stubEnv("GIT_CONFIG_GLOBAL", "/dev/null");
  vi.stubEnv("GIT_CONFIG_NOSYSTEM", "1");
  app = await openRealApp(prepareKeyboard);
  page = app.page;
  await button("Tutup pengenalan pertama kali").tap();
}, 120_000);
afterAll(() => app.close());

const button = (name: string | RegExp) => page.getByRole("button", { name });
const group = (name: string) => page.getByRole("region", { name });
/** Its middle is neither scrolled away nor covered. */
const isInSight = (place: Locator) =>
  place.evaluate((element) => {
    const { left, top, height } = element.getBoundingClientRect();
    return document.elementFromPoint(left + 9, top + height / 2) === element;
  });

test("a repository is made, and a part of the changes committed, with a thumb alone", async () => {
  await button("Menu lainnya").tap();
  await page.getByRole("menuitem", { name: "Panel Git" }).tap();

  await page.setViewportSize({ width: 360, height: 640 });
  const address = page.getByLabel("URL repositori HTTPS untuk clone");
  await address.tap();
  await moveKeyboard(page, 260);
  await expect.poll(() => isInSight(address)).toBe(true);
  expect(await isInSight(button(/^Clone repositori HTTPS/))).toBe(true);
  await moveKeyboard(page, 0);

  await button("Init repositori Git di workspace ini").tap();
  await page.getByRole("heading", { name: "main · belum ada commit" }).waitFor();
  const message = page.getByLabel("Pesan commit");
  await expect.poll(() => isInSight(message)).toBe(true);

  await page.getByLabel("Nama untuk commit").fill("Ayu Lestari");
  await page.getByLabel("Email untuk commit").fill("ayu@contoh.id");

  // The row stands at the panel's lower edge, and what it opens comes into view.
  const row = button("Diff gaya.css, belum terlacak");
  await row.evaluate((element) => element.scrollIntoView({ block: "end" }));
  await row.tap();
  await expect.poll(() => isInSight(page.getByText("+body {"))).toBe(true);
  await message.fill("Gaya");
  expect(await button("Commit 0 berkas ter-stage").isDisabled()).toBe(true);
  await button("Stage gaya.css").tap();
  await group("Ter-stage").getByText("gaya.css").waitFor();
  await button("Simpan identitas commit").tap();
  await page.getByText("Commit sebagai Ayu Lestari <ayu@contoh.id>").waitFor();
  await button("Commit 1 berkas ter-stage").tap();
  await group("Ter-stage").waitFor({ state: "detached" });
  await expect.poll(() => message.inputValue()).toBe("");
  expect(await group("Belum terlacak").getByText("gaya.css").count()).toBe(0);

  await button("Buka rute.kwg di editor").tap();
  await page.getByRole("textbox", { name: "Editor rute.kwg" }).waitFor();
});

test("a long refusal leaves the way to the message, which outlasts the panel", async () => {
  const hook = join(app.root, ".git/hooks/pre-commit");
  const refusal = 'echo "Pemeriksaan gagal" >&2\n'.repeat(9);
  writeFileSync(hook, `#!/bin/sh\n${refusal}exit 1\n`, { mode: 0o755 });
  await page.setViewportSize({ width: 360, height: 568 });
  const message = page.getByLabel("Pesan commit");
  await button("Stage semua perubahan").first().tap();
  await message.fill("Halaman pertama");
  await button(/^Commit [1-9]/).tap();
  await group("Panel").getByText("Pemeriksaan gagal").waitFor();
  await expect.poll(() => isInSight(message)).toBe(true);
  await button("Tutup panel").tap();
  await button("Menu lainnya").tap();
  await page.getByRole("menuitem", { name: "Panel Git" }).tap();
  expect(await message.inputValue()).toBe("Halaman pertama");
  rmSync(hook);
  await button(/^Commit [1-9]/).tap();
  await expect.poll(() => message.inputValue()).toBe("");
});

/** By keys, between which the editor hears of each selection, as when somebody types. */
async function rewriteStyle(text: string): Promise<void> {
  await page.getByRole("textbox", { name: "Editor gaya.css" }).focus();
  await page.keyboard.press("Control+A");
  await page.keyboard.insertText(text);
}

test("a conflict that the terminal has left is there when the user comes back", async () => {
  await page.getByRole("tab", { name: "Terminal" }).tap();
  const commit = (text: string) => {
    writeFileSync(join(app.root, "gaya.css"), text);
    execFileSync("git", ["commit", "-qam", text], { cwd: app.root });
  };
  execFileSync("git", ["checkout", "-qb", "lain"], { cwd: app.root });
  await commit("a {}\n");
  execFileSync("git", ["checkout", "-q", "main"], { cwd: app.root });
  await commit("b {}\n");
  expect(() =>
    execFileSync("git", ["merge", "-q", "lain"], { cwd: app.root, stdio: "ignore" }),
  ).toThrow();
  await page.getByRole("tab", { name: "Editor" }).tap();
  await page.getByText("Ada konflik di 1 berkas.").waitFor();
  await page.getByLabel("Pesan commit").fill("Gabung");
  expect(await button("Commit 0 berkas ter-stage").isDisabled()).toBe(true);

  await button("Stage semua perubahan").first().tap();
  await group("Panel").getByText("Masih ada tanda konflik Git: gaya.css baris 1.").waitFor();
  await button("Buka gaya.css di editor").first().tap();
  await rewriteStyle("c {}\n");
  await button("Stage gaya.css").tap();
  await page.getByText("Ada konflik di 1 berkas.").waitFor({ state: "detached" });
  await button(/^Commit [1-9]/).tap();
  await page.getByText("Pohon kerja bersih.").waitFor();
  // The panel sees by itself what the editor has saved.
  await rewriteStyle("d {}\n");
  await group("Berubah").getByText("gaya.css").waitFor();
});

test("a merge that was solved with one's own version still gets its commit", async () => {
  const git = (...args: string[]) => execFileSync("git", args, { cwd: app.root, stdio: "pipe" });
  const commit = (text: string) => {
    writeFileSync(join(app.root, "gaya.css"), text);
    git("commit", "-qam", text);
  };
  await page.getByRole("tab", { name: "Terminal" }).tap();
  git("checkout", "-qfb", "punya-teman");
  commit("teman {}\n");
  git("checkout", "-q", "main");
  commit("saya {}\n");
  expect(() => git("merge", "-q", "punya-teman")).toThrow();
  writeFileSync(join(app.root, "gaya.css"), "saya {}\n");
  await page.getByRole("tab", { name: "Editor" }).tap();
  await button("Stage gaya.css").tap();
  await page.getByLabel("Pesan commit").fill("Gabung punya teman");
  await button("Commit merge").tap();
  await page.getByText("Pohon kerja bersih.").waitFor();
  expect(String(git("log", "-1", "--format=%s %p"))).toMatch(/^Gabung punya teman \w+ \w+$/m);
});

test("a rebase that waits for its next commit doesn't look finished", async () => {
  const git = (...args: string[]) => execFileSync("git", args, { cwd: app.root, stdio: "ignore" });
  const commit = (text: string) => {
    writeFileSync(join(app.root, "gaya.css"), text);
    git("commit", "-qam", text);
  };
  await page.getByRole("tab", { name: "Terminal" }).tap();
  git("checkout", "-qfb", "teman");
  await commit("teman {}\n");
  git("checkout", "-q", "main");
  await commit("satu {}\n");
  await commit("dua {}\n");
  expect(() => git("rebase", "teman")).toThrow();
  writeFileSync(join(app.root, "gaya.css"), "satu {}\n");
  git("commit", "-qam", "satu");
  await page.getByRole("tab", { name: "Editor" }).tap();
  await page.getByRole("heading", { name: "rebase belum selesai" }).waitFor();
  await page.getByText("git rebase --continue").waitFor();
  expect(await page.getByText("Pohon kerja bersih.").count()).toBe(0);
  git("rebase", "--abort");
});
