/*
 * Checks the quick-open palette from the typed text to the rows it shows. The first character of
 * the query picks files, commands or a line; files and commands are then scored and ranked, and
 * the ranked entries become rows with a header above them. The scoring, parsing and ranking steps
 * are tested alone first, then together through listRows.
 */
import { describe, expect, test } from "vitest";
import { fuzzyScore } from "../../src/screens/quick-open/fuzzy-score.ts";
import {
  parseFileLineQuery,
  parseQuickOpenQuery,
} from "../../src/screens/quick-open/palette-query.ts";
import {
  emptyText,
  headerText,
  listRows,
  type PaletteSource,
  rowTexts,
} from "../../src/screens/quick-open/palette-rows.ts";
import { rankCommands, rankFiles } from "../../src/screens/quick-open/ranking.ts";
import type { CommandId } from "../../src/workspace/model/command-palette.ts";

// Blanks are dropped around the query and behind its mark. Lines and columns count from 1: for :0
// the mode stays line but the number is null, and in :42:0 the bad column takes the good line with
// it.
test.each([
  ["  beranda ", "file", "beranda", null, null],
  [">  format ", "command", "format", null, null],
  [">", "command", "", null, null],
  [":42", "line", "42", 42, null],
  [": 42 : 7", "line", "42 : 7", 42, 7],
  [":0", "line", "0", null, null],
  [":42:0", "line", "42:0", null, null],
  [":x", "line", "x", null, null],
])("the query %j", (text, mode, query, line, column) => {
  expect(parseQuickOpenQuery(text)).toEqual({ mode, query, line, column });
});

test.each([
  ["beranda:12", { fileQuery: "beranda", line: 12, column: null }],
  ["a:1:2", { fileQuery: "a", line: 1, column: 2 }],
  ["a:b:3", { fileQuery: "a:b", line: 3, column: null }],
  ["beranda:0", null],
  [":12", null],
  ["beranda", null],
])("the file and line in %j", (text, expected) => {
  expect(parseFileLineQuery(text)).toEqual(expected);
});

// The kinds of match lie about a million apart, so a better kind beats any detail within a weaker
// one: whole path, whole file name, start of the name, start of the path, inside the name, inside
// a folder, scattered letters. Within a kind a shorter way to the match helps: a whole name scores
// 5,999,992 behind the 8 characters of halaman/ and 5,999,998 behind the 2 of É/. Case and accents
// do not matter, letters must keep their order, and null means no match while 0 is one.
test.each([
  ["src/app.indo", "SRC/app.indo", 7_000_000],
  ["halaman/beranda.indo", "BERANDA.INDO", 5_999_992],
  ["halaman/beranda.indo", "ber", 4_999_983],
  ["halaman/beranda.indo", "hal", 3_999_983],
  ["a/xbx", "b", 2_998_972],
  ["xbx/a", "b", 1_998_972],
  ["a_b", "ab", 1_000_959],
  ["a/b/c", "ac", 829],
  ["É/édith", "edith", 5_999_998],
  ["ab", "abc", null],
  ["ab", "ba", null],
  ["ab", "", 0],
])("%s scores %s with %s", (candidate, word, score) => {
  expect(fuzzyScore(candidate, word)).toBe(score);
});

describe("ranking", () => {
  // toko.indo stands here twice and must be listed once.
  const files = ["b/toko.css", "toko.indo", "a/toko.css", "gaya.css", "toko.indo"];

  // With an empty query the recent files lead in their own order, hilang is dropped because it is
  // not among the files, and the rest follows by path. With a query, recency just settles equals:
  // b/toko.css passes a/toko.css but not toko.indo. Each word must match, in whatever order they
  // are typed.
  test.each([
    ["", [], ["a/toko.css", "b/toko.css", "gaya.css", "toko.indo"]],
    [
      "",
      ["gaya.css", "hilang", "b/toko.css"],
      ["gaya.css", "b/toko.css", "a/toko.css", "toko.indo"],
    ],
    ["toko", [], ["toko.indo", "a/toko.css", "b/toko.css"]],
    ["toko", ["b/toko.css"], ["toko.indo", "b/toko.css", "a/toko.css"]],
    ["css toko", [], ["a/toko.css", "b/toko.css"]],
  ])("files for %j after %j", (query, recent, expected) => {
    expect(rankFiles(files, query, recent)).toEqual(expected);
    // A limit may shorten the list but must not change what stands first.
    expect(rankFiles(files, query, recent, { limit: 1 })).toEqual(expected.slice(0, 1));
  });

  test("commands by title, then by their other names", () => {
    const command = (id: CommandId, title: string, ...keywords: string[]) => ({
      id,
      title,
      keywords,
    });
    // The first and last command share an id, and the first one given is kept.
    const commands = [
      command("setelan", "Buka Setelan", "tema gelap"),
      command("cari-ganti", "Temukan", "search", "replace text"),
      command("format", "Cari"),
      command("setelan", "Kembar"),
    ];
    const ids = (query: string) => rankCommands(commands, query).map(({ id }) => id);
    expect(ids(" ")).toEqual(["setelan", "cari-ganti", "format"]);
    // The title Cari wins; cari-ganti is found through its id, since neither its title nor its
    // keywords have the word.
    expect(ids("cari")).toEqual(["format", "cari-ganti"]);
    // The two words come from two different keywords of one command.
    expect(ids("search text")).toEqual(["cari-ganti"]);
    expect(rankCommands(commands, "setelan")[0]?.title).toBe("Buka Setelan");
  });
});

describe("the palette", () => {
  const source: PaletteSource = {
    files: ["rute.kwg", "halaman/a.indo", "halaman/b.indo"],
    recentPaths: ["halaman/a.indo", "rute.kwg"],
    activePath: "halaman/a.indo",
    commands: [{ id: "kwg-init", title: "kwg init", keywords: [] }],
  };
  // Gives the header first, then each row as "title (detail)", so that one list shows all that the
  // palette says.
  const show = (text: string, from = source) => {
    const list = listRows(text, from);
    const rows = list.rows.map((row) => rowTexts(row, from));
    return [headerText(list, from), ...rows.map(({ title, detail }) => `${title} (${detail})`)];
  };

  // a.indo is the most recent file, but as the active one it comes after rute.kwg. A line behind a
  // file name is carried into the detail of its row, and a lone colon has a header but no row yet.
  test.each<[string, string[]]>([
    [
      "",
      [
        "Berkas terakhir dibuka di atas · > perintah · : baris",
        "rute.kwg (terakhir dibuka)",
        "a.indo (halaman · berkas aktif)",
        "b.indo (halaman)",
      ],
    ],
    ["b.indo:12", ["Berkas · 1 hasil · > perintah · : baris", "b.indo (halaman · ke baris 12)"]],
    [">", ["Perintah · 1 hasil", "kwg init (kwg-init)"]],
    [":42:7", ["Lompat baris di halaman/a.indo", "Ke baris 42, kolom 7 (halaman/a.indo)"]],
    [":", ["Lompat baris di halaman/a.indo"]],
  ])("for %j", (text, expected) => expect(show(text)).toEqual(expected));

  test("says how many more there are, and what is missing for a line", () => {
    const files = Array.from({ length: 120 }, (_, i) => `${i}`);
    // Without recent files the header counts results: all 120 are counted though 50 are drawn.
    const [header, ...rows] = show("", { ...source, files, recentPaths: [] });
    expect(header).toBe("Berkas · 120 hasil · 50 teratas · > perintah · : baris");
    expect(rows).toHaveLength(50);
    // A valid line number still gives no row when no file is active to jump in.
    expect(show(":42", { ...source, activePath: null })).toEqual([
      "Tidak ada berkas aktif untuk lompat baris",
    ]);
    expect(emptyText("line", null)).toMatch("Buka berkas dulu");
  });
});
