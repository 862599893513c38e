/*
 * Runs findTerminalMatches over rows of text and compares the hits as "row:index", both counted
 * from 0.
 */
import { expect, test } from "vitest";
import { findTerminalMatches } from "../../../src/screens/terminal/scrollback-search.ts";

test.each([
  ["matches don't overlap", ["aaaa"], "aa", 9, ["0:0", "0:2"]],
  ["the cap stops the search", ["aaaa", "aa"], "aa", 1, ["0:0"]],
  ["a cap of 0 finds nothing", ["a"], "a", 0, []],
  ["an empty query finds nothing", ["a"], "", 9, []],
  ["case doesn't count", ["ERR err", "", "xErr"], "Err", 9, ["0:0", "0:4", "2:1"]],
  ["a query that grows in lower case is taken exactly", ["İx", "ix", "i̇x"], "İX", 9, []],
  [
    "a row that grows in lower case is taken exactly",
    ["İ ABC abc", "ABC"],
    "Abc",
    9,
    ["0:6", "1:0"],
  ],
])("search: %s", (_, rows, query, cap, expected) => {
  // Lower-casing İ adds a code unit and would shift the indexes; taken exactly, "İ ABC abc" has
  // "abc" at 6 only.
  const found = findTerminalMatches(rows, query, cap);
  expect(found.map(({ row, index }) => `${row}:${index}`)).toEqual(expected);
});
