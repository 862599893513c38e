import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { pathToFileURL } from "node:url";
import { afterAll, beforeAll, expect, test } from "vitest";
import {
  akarProyek,
  cariKomponen,
  cariPustaka,
  uriBerkasKomponen,
} from "../../../src/engine/lsp/proyek.ts";

let akar: string;
const uri = (jalur: string) => pathToFileURL(join(akar, jalur)).href;

beforeAll(() => {
  akar = mkdtempSync(join(tmpdir(), "kawung-proyek-"));
  const berkas = [
    "rute.kwg",
    "komponen/kartu.kwg",
    "komponen/rute.kwg",
    "komponen/BESAR.KWG",
    "a/b/c/d/dalam.indo",
    "a/b/c/d/e/terlalu-dalam.indo",
    ".git/x.indo",
    "node_modules/y.indo",
    "pustaka/harga.indo",
  ];
  for (const satu of berkas) {
    mkdirSync(dirname(join(akar, satu)), { recursive: true });
    writeFileSync(join(akar, satu), "");
  }
  symlinkSync(join(akar, "komponen/kartu.kwg"), join(akar, "tautan.kwg"));
  symlinkSync(join(akar, "pustaka"), join(akar, "folder-tautan"));
});

afterAll(() => rmSync(akar, { recursive: true, force: true }));

test("akar adalah folder berkas rute terdekat di atas dokumen, baru kemudian folder klien", () => {
  expect(akarProyek(uri("1/2/3/4/5/6/7/8/a.indo"), "file:///lain")).toBe(akar);
  expect(akarProyek("file:///luar/a.indo", "file:///luar")).toBe("/luar");
  expect(akarProyek("file:///luar/a.indo", "https://lain")).toBeNull();
  expect(akarProyek("untitled:1")).toBeNull();
});

test("daftar berkas tanpa yang tersembunyi, tertaut, atau terlalu dalam", () => {
  expect(cariKomponen(akar)).toEqual(["./komponen/kartu.kwg"]);
  expect(cariPustaka(akar)).toEqual(["a/b/c/d/dalam.indo", "pustaka/harga.indo"]);
  expect(cariPustaka(join(akar, "tidak-ada"))).toEqual([]);
});

test("paling banyak 300 berkas", () => {
  const banyak = join(akar, "node_modules/banyak");
  mkdirSync(banyak);
  for (let i = 0; i < 301; i++) writeFileSync(join(banyak, `${i}.indo`), "");
  expect(cariPustaka(banyak)).toHaveLength(300);
});

test.each([
  ["komponen/kartu.kwg", true],
  ["../luar.kwg", false],
  [".", false],
  ["tautan.kwg", false],
  ["komponen", false],
  [5, false],
])("uri komponen %s: %s", (jalur, ada) => {
  expect(uriBerkasKomponen(jalur, uri("a.indo"))).toBe(ada ? uri(String(jalur)) : null);
});
