// @test browser
import { existsSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import type {} from "./pages/whole-app.ts";
import { openRealApp, type RealApp } from "./real-app.ts";

/**
 * Works the settings screen of the running app and compares what it says with the page's styles
 * and with the files under app.root. The tests share one app and run in order, each going on from
 * the workspace the last one left: the reset at the end looks for the a.txt that earlier
 * replacements have put there. The helpers read app.page anew at each call, so they still work
 * after a restart.
 */
let app: RealApp;
beforeAll(async () => {
  app = await openRealApp();
  await app.page.evaluate(() => window.app.push("/settings"));
}, 90_000);
afterAll(() => app.close());

const section = (name: string) => app.page.getByRole("region", { name });
const trustButton = () =>
  section("Kepercayaan workspace").getByRole("button", { name: "Percayai workspace ini" });
/**
 * Exact, because "Percayai workspace" would otherwise match "Percayai workspace ini", too.
 */
const button = (name: string) => app.page.getByRole("button", { name, exact: true });

test("choices hold at once and are there after a restart", async () => {
  const { page } = app;
  await page.getByRole("radio", { name: "Tema Terang" }).tap();
  await page.getByRole("radio", { name: "Ukuran huruf 18" }).tap();
  await page.getByRole("switch", { name: "Target sentuh besar" }).tap();
  const preview = section("Editor").getByText("Contoh huruf editor 18");
  expect(await preview.evaluate((line) => getComputedStyle(line).lineHeight)).toBe("26px");
  const scheme = () => app.page.evaluate(() => document.documentElement.style.colorScheme);
  expect(await scheme()).toBe("light");

  await app.restart();
  await app.page.evaluate(() => window.app.push("/settings"));
  const chosen = app.page.locator('[aria-checked="true"]');
  // The whole list is compared, so one more checked choice would fail as well as a lost one.
  await expect
    .poll(() => chosen.allTextContents())
    .toEqual(["Terang", "18", "Target sentuh besar: aktif"]);
  expect(await scheme()).toBe("light");
});

test("the figures follow the project, and its trust is asked for and given", async () => {
  const storage = section("Penyimpanan");
  const before = await storage.innerText();
  // Written past the app, which counts the file once it is told to read the disk again.
  writeFileSync(join(app.root, "baru.txt"), "x".repeat(2048));
  await app.page.evaluate(() => window.app.workspace.refreshFromDisk());
  await expect.poll(() => storage.innerText()).not.toBe(before);

  await app.page.evaluate(() => window.app.workspace.replaceWorkspace({ "a.txt": "" }, "luar"));
  await storage.getByText("1 berkas · 0 byte di luar folder dilipat").waitFor();
  await section("Kepercayaan workspace").getByText("belum dipercaya").waitFor();
  await trustButton().tap();
  await button("Percayai workspace").tap();
  await section("Kepercayaan workspace").getByText("dipercaya — kode boleh").waitFor();
  expect(await trustButton().count()).toBe(0);
});

test("what was said about one workspace does not reach the one that took its place", async () => {
  const replace = () =>
    app.page.evaluate(() => window.app.workspace.replaceWorkspace({ "a.txt": "" }, "lain"));
  await replace();
  await trustButton().tap();
  // Same name and content on purpose: the open question can tell the two workspaces apart by
  // nothing but the replacement itself.
  await replace();
  await button("Percayai workspace").tap();
  await section("Kepercayaan workspace").getByText("belum dipercaya").waitFor();

  await button("Reset workspace ke proyek contoh").tap();
  await replace();
  await button("Reset permanen").tap();
  await app.page.getByText("Workspace sudah berganti. Tidak ada yang diubah.").waitFor();
  await button("OK").tap();
  // The refused reset has left the new workspace's file alone.
  expect(existsSync(join(app.root, "a.txt"))).toBe(true);
});

test("a reset brings the example back, also from a start that fails", async () => {
  await button("Reset workspace ke proyek contoh").tap();
  await button("Reset permanen").tap();
  await expect.poll(() => existsSync(join(app.root, "rute.kwg"))).toBe(true);
  expect(existsSync(join(app.root, "a.txt"))).toBe(false);

  // An empty file now stands where the project's folder was, so the app can't read a folder there
  // when the page loads again.
  rmSync(app.root, { recursive: true });
  writeFileSync(app.root, "");
  await app.page.reload();
  await app.page.getByRole("heading", { name: "Gagal memulai Kawung IDE" }).waitFor();
  await button("Reset workspace ke proyek contoh").tap();
  await button("Reset permanen").tap();
  await app.page.getByRole("tablist", { name: "Layar" }).waitFor();
  expect(existsSync(join(app.root, "rute.kwg"))).toBe(true);
});
