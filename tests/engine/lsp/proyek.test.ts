// @test stateless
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
import { Klien } from "./klien.ts";

/**
 * Checks how a project's root folder is found and which component and library files are listed
 * under it. One real folder tree is built before the tests and removed after them. The tests share
 * it, so files that one test adds stay there for the next. The rename test builds two folders of
 * its own instead.
 */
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
  // Both links lead to things that are accepted under their real paths, so when they are missing
  // from a result, it is because they are links.
  symlinkSync(join(akar, "komponen/kartu.kwg"), join(akar, "tautan.kwg"));
  symlinkSync(join(akar, "pustaka"), join(akar, "folder-tautan"));
});

afterAll(() => rmSync(akar, { recursive: true, force: true }));

test("akar adalah folder berkas rute terdekat di atas dokumen, baru kemudian folder klien", () => {
  // None of the folders 1 to 8 exists on the disk. The search still climbs past them to the
  // rute.kwg in the root, which wins over the client's folder.
  expect(akarProyek(uri("1/2/3/4/5/6/7/8/a.indo"), "file:///lain")).toBe(akar);
  expect(akarProyek("file:///luar/a.indo", "file:///luar")).toBe("/luar");
  expect(akarProyek("file:///luar/a.indo", "https://lain")).toBeNull();
  // "/lua" is a prefix of "/luar" as text but not a folder above it, so whole path segments must
  // match.
  expect(akarProyek("file:///luar/a.indo", "file:///lua")).toBeNull();
  const folder = ["file:///satu", "file:///dua", "file:///dua/dalam/"];
  expect(akarProyek("file:///dua/b/a.indo", folder)).toBe("/dua");
  // Both "/dua" and "/dua/dalam/" hold this document. The innermost wins, and its closing slash is
  // kept.
  expect(akarProyek("file:///dua/dalam/a.indo", folder)).toBe("/dua/dalam/");
  expect(akarProyek("untitled:1")).toBeNull();
});

test("rename di folder kerja kedua tidak menyentuh yang pertama", () => {
  const luar = mkdtempSync(join(tmpdir(), "kawung-folder-"));
  const isi = { "a.indo": "ekspor tetap x = 1;", "b.indo": 'pakai { x } dari "a.indo";\nx;' };
  const folder = ["satu", "dua"].map((nama) => join(luar, nama));
  for (const satu of folder) {
    mkdirSync(satu);
    for (const [nama, teks] of Object.entries(isi)) writeFileSync(join(satu, nama), teks);
  }
  const klien = new Klien();
  const uriDua = (nama: string) => pathToFileURL(join(folder[1], nama)).href;
  klien.minta("initialize", {
    rootUri: pathToFileURL(folder[0]).href,
    workspaceFolders: folder.map((satu) => ({ uri: pathToFileURL(satu).href })),
  });
  klien.buka(uriDua("a.indo"), isi["a.indo"]);
  // Character 13 is the x in "ekspor tetap x", after 7 characters for "ekspor " and 6 for "tetap
  // ".
  const hasil = klien.minta("textDocument/rename", {
    textDocument: { uri: uriDua("a.indo") },
    position: { line: 0, character: 13 },
    newName: "y",
  });
  expect(hasil).toMatchObject({ changes: {} });
  const { changes } = hasil as { changes: object };
  // b.indo was never opened, so its edit comes from the text on the disk. The first folder has
  // files of the same names, and none of them may appear here.
  expect(Object.keys(changes).sort()).toEqual([uriDua("a.indo"), uriDua("b.indo")]);
  rmSync(luar, { recursive: true });
});

test("daftar berkas tanpa yang tersembunyi, tertaut, atau terlalu dalam", () => {
  expect(cariKomponen(akar)).toEqual(["./komponen/kartu.kwg"]);
  // A file four folders down is still listed, one five folders down is not.
  expect(cariPustaka(akar)).toEqual(["a/b/c/d/dalam.indo", "pustaka/harga.indo"]);
  expect(cariPustaka(join(akar, "tidak-ada"))).toEqual([]);
});

test("paling banyak 300 berkas", () => {
  const banyak = join(akar, "node_modules/banyak");
  mkdirSync(banyak);
  // One file more than the limit. The folder lies in node_modules, which keeps these files out of
  // lists made from the root, but a search that starts inside it does find them.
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
