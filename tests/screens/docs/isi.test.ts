// @test longest
/** The documentation as it is written: every example runs, and below it stands what it really prints. */
import { expect, test } from "vitest";
import { bacaIsi, muatPerkakas } from "../../../scripts/dokumentasi.mjs";
import { classifyPath } from "../../../src/workspace/model/path-class.ts";

const { perbaruiContoh, susunDokumentasi } = await muatPerkakas();
const sources = bacaIsi();
const { halaman, salah } = susunDokumentasi(sources);

test("links, headings and tables are sound", () => {
  expect(salah).toEqual([]);
});

test("the editor can open every file that its reader is asked to make", () => {
  const files = Object.values(sources).flatMap((text) => text.match(/(?<=^```)\S*\.\w+/gm) ?? []);
  expect(files).toContain("server/warung.service");
  expect(files.filter((path) => classifyPath(path) !== "text")).toEqual([]);
});

// `npm run docs` writes what differs.
test.each(halaman)("examples of $id", async (page) => {
  const { teks, salah } = await perbaruiContoh(sources[page.id], page);
  expect(salah).toEqual([]);
  expect(teks).toBe(sources[page.id]);
});
