/** "Ganti semua" over a whole project while the system ends the device host. */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openRealApp, type RealApp } from "./real-app.ts";

const COUNT = 500;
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

test.each([
  ["the new texts are being written", () => hidden().length > COUNT / 2],
  ["they take the files' places", () => onDisk().includes(NEW)],
])("every file is whole when the host ends while %s", async (_, isTime) => {
  const files = Object.fromEntries(names.map((name) => [name, OLD]));
  await app.page.evaluate((files) => window.app.workspace.replaceWorkspace(files, "toko"), files);
  const apply = await prepareReplacement();
  const pressed = apply.tap().catch(() => {});
  while (!isTime()) await new Promise((resolve) => setImmediate(resolve));
  app.host.process.kill("SIGKILL");
  await pressed;

  await app.restart();
  const texts = onDisk();
  expect(texts.filter((text) => text !== OLD && text !== NEW)).toEqual([]);
  expect(hidden()).toEqual([]);

  // What was not replaced can be replaced now, and each file taken back by itself.
  if (texts.includes(OLD)) {
    await (await prepareReplacement()).tap();
    await expect.poll(() => onDisk().every((text) => text === NEW)).toBe(true);
    const last = names[texts.lastIndexOf(OLD)] ?? "";
    await app.page.evaluate((path) => window.app.workspace.undoContent(path), last);
    expect(readFileSync(join(app.root, last), "utf8")).toBe(OLD);
  }
});
