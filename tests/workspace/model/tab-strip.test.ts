// @test stateless
import { expect, test } from "vitest";
import {
  nextActiveAfterClose,
  remapTabMru,
  tabLabels,
  tabScrollOffset,
  touchTabMru,
} from "../../../src/workspace/model/tab-strip.ts";

test.each([
  [["README"], ["README"]],
  [
    ["src/lib/a.indo", "b.indo"],
    ["a.indo", "b.indo"],
  ],
  [
    ["src/main.indo", "main.indo"],
    ["src/main.indo", "main.indo"],
  ],
  [
    ["p/a/x/f", "p/b/x/f", "c/f", "g"],
    ["a/x/f", "b/x/f", "c/f", "g"],
  ],
])("tab labels of %j", (paths, labels) => {
  // Only names that clash get folders, and only as many as they need: p/a/x/f and p/b/x/f differ
  // at the third part from the end, while c/f is already unique with two.
  expect([...tabLabels(paths).values()]).toEqual(labels);
});

test.each([
  ["the one used last", "abc", "cab", "b", "b", "a"],
  ["the left neighbour", "abc", "b", "b", "b", "a"],
  ["the new first tab", "abc", "a", "a", "a", "b"],
  ["the active one, when another closes", "abc", "abc", "b", "c", "c"],
  ["none", "a", "a", "a", "a", null],
])("after a close comes %s", (_, tabs, mru, closed, active, expected) => {
  // The strings are spread into one tab per letter, and the last letter of the order of use is the
  // latest. With "cab", closing b leads to a.
  expect(nextActiveAfterClose([...tabs], [...mru], closed, active)).toBe(expected);
});

test("the order of use follows touches and moved files", () => {
  expect(touchTabMru(["a", "b", "c"], "a")).toEqual(["b", "c", "a"]);
  // c becomes a, which is there already, so the path stays once, at its first place.
  expect(remapTabMru(["a", "b", "c"], (path) => (path === "c" ? "a" : path))).toEqual(["a", "b"]);
});

test.each([
  [{ x: 380, width: 100 }, 0, 192],
  [{ x: 40, width: 100 }, 100, 28],
  [{ x: 5, width: 100 }, 10, 0],
  [{ x: 950, width: 50 }, 0, 700],
  [{ x: 50, width: 100 }, 10, null],
  [null, 10, null],
])("the strip scrolls to %j from %d: %s", (tab, offset, expected) => {
  // The view is 300 wide and the content 1000, with a margin of 12 around the tab: 380 + 100 + 12
  // - 300 = 192, and 40 - 12 = 28. Results stay within 0 and 700, and null means that no scrolling
  // is needed.
  expect(tabScrollOffset(tab, 300, 1000, offset)).toBe(expected);
});
