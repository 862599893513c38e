// @test stateless
import { describe, expect, test } from "vitest";
import {
  definitionsFrom,
  filterReferences,
  groupReferences,
  referencesFrom,
} from "../../../src/editor/language/locations.ts";
import { range, uri } from "./ranges.ts";

const location = (path: string, at: string) => ({ uri: uri(path), range: range(at) });

describe("locations", () => {
  test("are sorted, each once, and counted when they lie outside", () => {
    const found = referencesFrom([
      location("b.indo", "4:2-4:5"),
      location("a.indo", "9:0-9:3"),
      location("a.indo", "2:1-3:3"),
      location("b.indo", "4:2-4:5"),
      { uri: "file:///tmp/a.indo", range: range("0:0-0:1") },
      location("../rahasia", "0:0-0:1"),
      location("", "0:0-0:1"),
      { uri: "https://contoh.id/a.indo", range: range("0:0-0:1") },
      { uri: uri("a.indo"), range: range("-1:0") },
      { range: range("0:0") },
      null,
    ]);
    expect(found).toEqual({
      outside: 4,
      truncated: false,
      items: [
        { path: "a.indo", line: 3, column: 2, endColumn: 2 },
        { path: "a.indo", line: 10, column: 1, endColumn: 4 },
        { path: "b.indo", line: 5, column: 3, endColumn: 6 },
      ],
    });
    expect(groupReferences(found.items).map(({ path, items }) => [path, items.length])).toEqual([
      ["a.indo", 2],
      ["b.indo", 1],
    ]);
    expect(filterReferences(found.items, " B in ")).toEqual([found.items[2]]);
    expect(referencesFrom("bukan daftar").items).toEqual([]);
  });

  test("repetitions after the last one that is taken leave the list whole", () => {
    const three = [0, 1, 2].map((line) => location("a.indo", `${line}:0-${line}:1`));
    expect(referencesFrom([...three, three[0]], 3).truncated).toBe(false);
    expect(referencesFrom([...three, location("a.indo", "9:0-9:1")], 3)).toMatchObject({
      truncated: true,
      items: { length: 3 },
    });
  });

  test.each([
    ["one location", location("a.indo", "1:0-1:2"), 2],
    ["a link", { targetUri: uri("a.indo"), targetRange: range("5:0-9:0") }, 6],
    [
      "a link with the name's own place",
      {
        targetUri: uri("a.indo"),
        targetRange: range("5:0-9:0"),
        targetSelectionRange: range("6:1"),
      },
      7,
    ],
  ])("a definition may be %s", (_name, result, line) => {
    expect(definitionsFrom(result).items[0].line).toBe(line);
    expect(definitionsFrom([result]).items[0].line).toBe(line);
  });
});
