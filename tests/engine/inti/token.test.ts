// @test stateless
import { describe, expect, it } from "vitest";
import {
  apakahDalamOperator,
  apakahHapusUnary,
  deskripsiTokenManusia,
} from "../../../src/engine/inti/token.ts";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";

describe("deskripsiTokenManusia", () => {
  it.each([
    ["", "akhir file"],
    ["tetap", 'kata kunci "tetap"'],
    ["kosong", 'nilai "kosong"'],
    ["nama", 'nama "nama"'],
    ["1_0", "angka 10"],
    [`"${"a".repeat(30)}"`, `teks "${"a".repeat(30)}"`],
    [`"${"a".repeat(31)}"`, `teks "${"a".repeat(30)}…"`],
    ["/a/g", "regex /a/g"],
    ["dan", 'operator "dan"'],
    ["=>", 'operator "=>"'],
    [
      "--",
      'operator "--" (hanya sah sebagai pernyataan "i--;" atau langkah "untuk"; di dalam ekspresi pakai pernyataan terpisah "i -= 1;")',
    ],
    ["`a`", "teks templat (`...`)"],
    ["html { a }", "blok html { ... }"],
    ["?.", 'tanda "?."'],
    ["#a", 'PRIVAT("#a")'],
  ])("%s → %s", (source, deskripsi) => {
    expect(deskripsiTokenManusia(tokenisasi(source)[0])).toBe(deskripsi);
  });
});

it.each([
  ["a dalam b", true],
  ["f() dalam b", true],
  ["1 dalam b", true],
  ["dalam", false],
  ["(dalam", false],
  ["a, dalam", false],
  ["a + dalam", false],
])("in %s, dalam is an operator: %s", (source, operator) => {
  const tokens = tokenisasi(source);
  const i = tokens.findIndex((token) => token.nilai === "dalam");
  expect(apakahDalamOperator(tokens[i - 1], tokens[i])).toBe(operator);
});

it.each([
  ["hapus a.b", true],
  ["; hapus a", true],
  ["x hapus a", false],
  ["hapus(a)", false],
  ["hapus", false],
])("in %s, hapus is an operator: %s", (source, operator) => {
  const tokens = tokenisasi(source);
  const i = tokens.findIndex((token) => token.nilai === "hapus");
  expect(apakahHapusUnary(tokens[i - 1], tokens[i], tokens[i + 1])).toBe(operator);
});
