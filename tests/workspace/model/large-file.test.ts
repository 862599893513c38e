// @test stateless
import { expect, it } from "vitest";
import { countLinesUpTo, isLargeFileText } from "../../../src/workspace/model/large-file.ts";

it.each([
  ["x".repeat(60_000), false],
  ["x".repeat(60_001), true],
  ["\n".repeat(1499), false],
  ["\n".repeat(1500), true],
])("a text is large from its size or its lines on", (text, expected) => {
  expect(isLargeFileText(text)).toBe(expected);
  expect(countLinesUpTo("\n\n\n\n", 2)).toBe(3);
});
