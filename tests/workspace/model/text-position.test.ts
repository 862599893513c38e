// @test stateless
import { expect, test } from "vitest";
import { offsetForLineColumn } from "../../../src/workspace/model/text-position.ts";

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
