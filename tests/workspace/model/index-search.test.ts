// @test stateless
import { expect, test } from "vitest";
import { searchIndex } from "../../../src/workspace/model/index-search.ts";
import { buildIndex, type EntryDescription } from "../../../src/workspace/model/workspace-index.ts";

const file = (path: string, size = 0, mtime?: number): EntryDescription => ({
  path,
  kind: "file",
  size,
  ...(mtime !== undefined && { mtime }),
});

test.each([
  ["main", "main", 1000],
  ["main.indo", "MAIN ", 795],
  ["src/domain.indo", "main", 598],
  ["main/x.txt", "main", 400],
  ["main.indo", "mi", 248],
  ["src/main.indo", "sx", null],
  ["ab/c", "ac", 196],
  [`${"x".repeat(400)}/a/b`, "a/b", null],
])("%s scores for %j: %s", (path, query, score) => {
  const hits = searchIndex(buildIndex([file(path)]), query);
  expect(hits.find(({ entry }) => entry.path === path)?.score ?? null).toBe(score);
});

test("hits come best first, then the shorter path, up to the limit", () => {
  const index = buildIndex([file("b/x"), file("x"), file("a/x"), file("xy")]);
  const search = (limit?: number) => searchIndex(index, "x", limit).map(({ entry }) => entry.path);
  expect(search()).toEqual(["x", "a/x", "b/x", "xy"]);
  expect(search(2.7)).toEqual(["x", "a/x"]);
  expect(search(0)).toEqual([]);
  expect(searchIndex(index, "  ")).toEqual([]);
});
