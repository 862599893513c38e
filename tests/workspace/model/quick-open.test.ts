import { expect, test } from "vitest";
import { availableCommands } from "../../../src/workspace/model/command-palette.ts";
import { moveHighlight, orderRecentForQuickOpen } from "../../../src/workspace/model/quick-open.ts";
import {
  nextActiveAfterClose,
  remapTabMru,
  tabLabels,
  tabScrollOffset,
  touchTabMru,
} from "../../../src/workspace/model/tab-strip.ts";
import { offsetForLineColumn } from "../../../src/workspace/model/text-position.ts";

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
  expect([...tabLabels(paths).values()]).toEqual(labels);
});

test.each([
  ["the one used last", "abc", "cab", "b", "b", "a"],
  ["the left neighbour", "abc", "b", "b", "b", "a"],
  ["the new first tab", "abc", "a", "a", "a", "b"],
  ["the active one, when another closes", "abc", "abc", "b", "c", "c"],
  ["none", "a", "a", "a", "a", null],
])("after a close comes %s", (_, tabs, mru, closed, active, expected) => {
  expect(nextActiveAfterClose([...tabs], [...mru], closed, active)).toBe(expected);
});

test("the order of use follows touches and moved files", () => {
  expect(touchTabMru(["a", "b", "c"], "a")).toEqual(["b", "c", "a"]);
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
  expect(tabScrollOffset(tab, 300, 1000, offset)).toBe(expected);
});

test("commands follow the situation", () => {
  const idle = { hasActiveFile: false, canUndo: false, canRedo: false, panel: null };
  expect(availableCommands(idle)).toHaveLength(20);
  const busy = { hasActiveFile: true, canUndo: true, canRedo: true, panel: "git" } as const;
  const commands = availableCommands(busy);
  expect(commands).toHaveLength(27);
  expect(commands.filter(({ title }) => / panel /.test(title)).map(({ title }) => title)).toEqual([
    "Tampilkan panel Konsol",
    "Tampilkan panel Masalah",
    "Sembunyikan panel Git",
    "Tampilkan panel Pratinjau",
  ]);
});

test.each([
  [2, 2, [4, 2, 2]],
  [9, 1, [3, 2, 1]],
  [1, 99, [2, 1, 3]],
  [0, null, [0, 1, 1]],
  [Number.NaN, Number.NaN, [0, 1, 1]],
  [1.9, 2.9, [1, 1, 2]],
  [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY, [5, 2, 3]],
])("line %d, column %d of two lines", (line, column, expected) => {
  const {
    offset,
    line: foundLine,
    column: foundColumn,
  } = offsetForLineColumn("ab\ncd", line, column);
  expect([offset, foundLine, foundColumn]).toEqual(expected);
});

test("the highlight runs over both ends, and the active file goes last", () => {
  expect([moveHighlight(0, -1, 5), moveHighlight(4, 1, 5), moveHighlight(3, 1, 0)]).toEqual([
    4, 0, 0,
  ]);
  expect(orderRecentForQuickOpen(["a", "b", "c"], "b")).toEqual(["a", "c", "b"]);
  expect(orderRecentForQuickOpen(["a", "b"], "x")).toEqual(["a", "b"]);
});
