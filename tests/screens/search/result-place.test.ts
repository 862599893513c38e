/*
 * Checks how a remembered place, a path and an offset, is turned back into an index among new
 * results, and how the drawn rows are limited. The results come from a real search over small
 * texts.
 */
import { describe, expect, test } from "vitest";
import { indexFromPlace } from "../../../src/screens/search/result-place.ts";
import {
  flattenResults,
  limitRenderedGroups,
} from "../../../src/screens/search/search-panel-model.ts";
import { searchInFiles } from "../../../src/search/search-files.ts";

describe("places of results", () => {
  const find = (files: Record<string, string>, query: string) =>
    searchInFiles(
      Object.entries(files).map(([path, text]) => ({ path, text })),
      { query, regex: true },
    ).perFile;

  // Flat indexes are 0 for a, 1 and 2 for b, 3 for c. A result right at the place counts, and -1
  // tells that nothing follows, so there is no wrapping here.
  test.each([
    ["the next one in the file", "b", 1, 2],
    ["one right at the place", "b", 2, 2],
    ["the next file", "b", 3, 3],
    ["the next file, when the place's has no results left", "bb", 0, 3],
    ["none up to the end", "c", 1, -1],
  ])("%s", (_, path, start, expected) => {
    const results = flattenResults(find({ a: "x", b: "x x", c: "x" }, "x"));
    expect(indexFromPlace(results, { path, start }, ["a", "b", "bb", "c"])).toBe(expected);
  });

  test("never the line's end that has just been replaced", () => {
    // The empty match at 5 is where the place is, so the one at 9, index 1, has to be chosen.
    const results = flattenResults(find({ a: "satu;\ndua" }, "$"));
    expect(indexFromPlace(results, { path: "a", start: 5 }, ["a"])).toBe(1);
  });

  test("only the first rows are drawn", () => {
    const perFile = find({ a: "xxx", b: "xxx", c: "x" }, "x");
    const groups = limitRenderedGroups(perFile, 4).map(({ shown, entryBase }) => [
      shown.length,
      entryBase,
    ]);
    // b is cut to one result, and its base of 3 continues the count after the three of a.
    expect(groups).toEqual([
      [3, 0],
      [1, 3],
    ]);
  });
});
