// @test stateless
import { expect, it } from "vitest";
import {
  countLinesUpTo,
  hasHugeLine,
  isLargeFileText,
} from "../../../src/workspace/model/large-file.ts";

it.each([
  ["x".repeat(60_000), false],
  ["x".repeat(60_001), true],
  ["\n".repeat(1499), false],
  ["\n".repeat(1500), true],
])("a text is large from its size or its lines on", (text, expected) => {
  expect(isLargeFileText(text)).toBe(expected);
  expect(countLinesUpTo("\n\n\n\n", 2)).toBe(3);
});

const LONG = 256 * 1024;

it.each([
  ["letters", "x".repeat(LONG), false],
  ["one letter more", `a\n${"x".repeat(LONG + 1)}`, true],
  ["marks on one letter", `a${"\u0301".repeat(30)}b`, false],
  ["one mark more", `\na${"\u0301".repeat(31)}b`, true],
  ["letters with a mark each", "a\u0301".repeat(LONG / 2), false],
  ["a script that runs to the left", "مرحبا بالعالم! ".repeat(10_000), false],
  ["and again", `a\n${"aא".repeat(5001)}`, true],
  ["the same in many lines", "aא\n".repeat(5001), false],
  ["what turns letters around", "a\u202eb\u202c".repeat(5001), true],
])("a line can be too long for a browser: %s", (_, text, expected) => {
  expect(hasHugeLine(text)).toBe(expected);
});
