/*
 * Checks the order in which files and commands are offered, with and without a query, and that
 * duplicates show up once.
 */
import { describe, expect, test } from "vitest";
import { rankCommands, rankFiles } from "../../../src/screens/quick-open/ranking.ts";
import type { CommandId } from "../../../src/workspace/model/command-palette.ts";

describe("ranking", () => {
  const files = ["b/toko.css", "toko.indo", "a/toko.css", "gaya.css", "toko.indo"];

  // Recent files lead an empty query, and paths that no longer exist are passed over. Once
  // something is typed the better match goes first, and recency decides between equal ones such as
  // the two toko.css.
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
    // The limited list has to be the beginning of the full one.
    expect(rankFiles(files, query, recent, { limit: 1 })).toEqual(expected.slice(0, 1));
  });

  test("commands by title, then by their other names", () => {
    const command = (id: CommandId, title: string, ...keywords: string[]) => ({
      id,
      title,
      keywords,
    });
    // Two commands have the id setelan; the earlier, Buka Setelan, stays.
    const commands = [
      command("setelan", "Buka Setelan", "tema gelap"),
      command("cari-ganti", "Temukan", "search", "replace text"),
      command("format", "Cari"),
      command("setelan", "Kembar"),
    ];
    const ids = (query: string) => rankCommands(commands, query).map(({ id }) => id);
    expect(ids(" ")).toEqual(["setelan", "cari-ganti", "format"]);
    // A match in the title goes before one in the id, by which cari-ganti is found here.
    expect(ids("cari")).toEqual(["format", "cari-ganti"]);
    expect(ids("search text")).toEqual(["cari-ganti"]);
    expect(rankCommands(commands, "setelan")[0]?.title).toBe("Buka Setelan");
  });
});
