// @test stateless
import { expect, test } from "vitest";
import { highlightsFrom, stepOccurrenceIndex } from "../../../src/editor/language/occurrences.ts";
import { range } from "./ranges.ts";

test("steps go from occurrence to occurrence, and round at both ends", () => {
  const { items } = highlightsFrom([
    { range: range("5:2-5:5"), kind: 2 },
    { range: range("1:2-1:5"), kind: 3 },
    { range: range("1:2-1:5"), kind: 3 },
    { range: range("1:9-2:5") },
    { range: range("3:0-3:3") },
  ]);
  expect(items.map(({ line, kind }) => [line, kind])).toEqual([
    [2, 3],
    [4, 1],
    [6, 2],
  ]);
  const steps = [
    [1, 1],
    [2, 3],
    [3, 1],
    [6, 4],
    [9, 1],
  ].map(([line, column]) => [
    stepOccurrenceIndex(items, line, column, 1),
    stepOccurrenceIndex(items, line, column, -1),
  ]);
  expect(steps).toEqual([
    [0, 2],
    [1, 2],
    [1, 0],
    [0, 1],
    [0, 2],
  ]);
  expect(stepOccurrenceIndex([], 1, 1, 1)).toBe(-1);
});
