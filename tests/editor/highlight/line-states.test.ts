// @test stateless
import { expect, test } from "vitest";
import { linesForText, splitLinesReusing } from "../../../src/editor/highlight/line-list.ts";
import {
  lineStates,
  lineStatesIncremental,
  statesForLines,
} from "../../../src/editor/highlight/line-states.ts";

const JAVASCRIPT = ["let a = 1;", "/* x", "y */", "b();", "c();", "d();"];

test.each([
  ["JavaScript", ["/* a", "b", "*/ c", "d"], "code blockComment blockComment code"],
  ["HTML", ["<div", ' a="1"', ">", "x"], "code tag tag code"],
  ["Markdown", ["~~~", "x", "", "~~~", "y"], "code markdownFence markdownFence markdownFence code"],
  ["JSON", ["/*", "`"], "code code"],
])("states in %s", (language, lines, expected) => {
  expect(lineStates(lines, language).join(" ")).toBe(expected);
});

test.each([
  ["nothing", JAVASCRIPT],
  ["a new line", JAVASCRIPT.toSpliced(1, 0, "x")],
  ["a comment that no longer opens", JAVASCRIPT.with(1, "/ x")],
  ["a comment that opens earlier", JAVASCRIPT.with(0, "/*")],
  ["lines behind the last", [...JAVASCRIPT, "e /*", "f"]],
  ["the first lines removed", JAVASCRIPT.slice(2)],
  ["the last lines removed", JAVASCRIPT.slice(0, 2)],
])("states after an edit: %s", (_, lines) => {
  const old = lineStates(JAVASCRIPT, "JavaScript");
  const states = lineStatesIncremental(JAVASCRIPT, old, lines, "JavaScript");
  expect(states).toEqual(lineStates(lines, "JavaScript"));
  expect(states).not.toBe(old);
});

test("old states are trusted where the lines are the old ones", () => {
  const old = lineStates(JAVASCRIPT, "JavaScript").with(5, "template");
  const lines = JAVASCRIPT.toSpliced(1, 0, "x");
  expect(lineStatesIncremental(JAVASCRIPT, old, lines, "JavaScript").at(-1)).toBe("template");
  expect(lineStatesIncremental(JAVASCRIPT, old.slice(1), lines, "JavaScript").at(-1)).toBe("code");
});

test("lines follow random edits", () => {
  let seed = 3;
  const random = (limit: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % limit;
  };
  let text = "a\nb\n\na";
  for (let round = 0; round < 2000; round++) {
    const previous = linesForText(text);
    const from = random(text.length + 1);
    const inserted = ["", "\n", "a", "b\n", "\n\na", "a\r\nb"][random(6)];
    text = text.slice(0, from) + inserted + text.slice(from + random(text.length > 30 ? 9 : 3));
    expect(linesForText(text)).toEqual(text.split("\n"));
    expect(splitLinesReusing(previous, text)).toEqual(text.split("\n"));
  }
});

test("the same text gives the same lists", () => {
  const lines = linesForText("a\n/*\nb");
  const states = statesForLines(lines, "CSS");
  expect(linesForText(["a", "/*", "b"].join("\n"))).toBe(lines);
  expect(statesForLines(lines, "CSS")).toBe(states);
  expect(statesForLines(lines, "JSON")).toEqual(["code", "code", "code"]);
  expect(Object.isFrozen(lines) && Object.isFrozen(states)).toBe(true);
});
