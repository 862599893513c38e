// @test browser
/** "Ganti semua" over a whole project while the system ends the device host. */
import { once } from "node:events";
import { readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openRealApp, type RealApp } from "./real-app.ts";

const COUNT = 100;
const OLD = 'cetak("kopi");\n'.repeat(20);
const NEW = OLD.replaceAll("kopi", "teh tarik");

let app: RealApp;
beforeAll(async () => {
  app = await openRealApp();
}, 120_000);
afterAll(() => app.close());

const names = Array.from({ length: COUNT }, (_, i) => `m${i % 20}/b${i}.indo`);
const onDisk = () => names.map((name) => readFileSync(join(app.root, name), "utf8"));
const hidden = () =>
  readdirSync(app.root, { recursive: true, encoding: "utf8" }).filter((name) => /\/\./.test(name));

/** Opens the preview of replacing all, and returns the button that carries it out. */
async function prepareReplacement() {
  const { page } = app;
  // An earlier replacement has left it open.
  if (!(await page.getByRole("region", { name: "Cari & Ganti" }).isVisible())) {
    await page.getByRole("button", { name: "Cari dan ganti teks" }).tap();
  }
  await page.getByRole("radio", { name: "Cakupan Workspace" }).tap();
  await page.getByLabel("Kata atau pola yang dicari").fill("kopi");
  await page.getByLabel("Teks pengganti, boleh kosong untuk menghapus hasil").fill("teh tarik");
  await page.getByRole("button", { name: /^Ganti semua hasil/ }).tap();
  return page.getByRole("button", { name: /^Terapkan penggantian/ });
}

// Every single step is tried where no browser has to start again each time.
test("every file is whole when the host ends while new texts take their places", async () => {
  const files = Object.fromEntries(names.map((name) => [name, OLD]));
  await app.page.evaluate((files) => window.app.workspace.replaceWorkspace(files, "toko"), files);
  const apply = await prepareReplacement();
  writeFileSync(app.faults, JSON.stringify({ kill: COUNT / 2, call: "renameSync" }));
  const ended = once(app.host.process, "exit");
  await apply.tap();
  await ended;
  rmSync(app.faults);
  // Git would find them.
  expect(hidden()).toEqual([]);

  await app.restart();
  const texts = onDisk();
  expect(new Set(texts)).toEqual(new Set([OLD, NEW]));
  expect(hidden()).toEqual([]);

  // What was not replaced can be replaced now, and each file taken back by itself.
  await (await prepareReplacement()).tap();
  await expect.poll(() => onDisk().every((text) => text === NEW)).toBe(true);
  const last = names[texts.lastIndexOf(OLD)] ?? "";
  await app.page.evaluate((path) => window.app.workspace.undoContent(path), last);
  expect(readFileSync(join(app.root, last), "utf8")).toBe(OLD);
});
