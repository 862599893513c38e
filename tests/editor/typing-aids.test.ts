import { expect, test } from "vitest";
import {
  autoIndentEdit,
  commentTokenFor,
  indentLines,
  pairEdit,
  toggleComment,
} from "../../src/editor/text/line-commands.ts";
import { parseMarked, showMarked } from "./marked-text.ts";

const BACKSPACE = "\b";

/** The text after a key replaced the selection, as an input field would have it. */
function typed(before: string, key: string) {
  const { text, selection } = parseMarked(before);
  const erased = key === BACKSPACE && selection.start === selection.end ? 1 : 0;
  const after =
    text.slice(0, selection.start - erased) +
    (key === BACKSPACE ? "" : key) +
    text.slice(selection.end);
  return { text, selection, after };
}

test.each([
  ["an opener brings its closer", "f|", "(", "f(|)"],
  ["a closer steps over itself", "f(|)", ")", "f()|"],
  ["a closer alone", "f|", ")", null],
  ["backspace in an empty pair", "f(|)", BACKSPACE, "f|"],
  ["backspace before a space", "f(| )", BACKSPACE, null],
  ["an apostrophe in a word", "it|", "'", null],
  ["a quote between spaces", "a |", '"', 'a "|"'],
  ["a quote before itself", 'a |"', '"', 'a "|'],
  ["an opener wraps the selection", "x |abc| y", "[", "x [|abc|] y"],
  ["a closer replaces the selection", "|abc|", "]", null],
  ["a letter", "f|", "x", null],
])("pairs: %s", (_, before, key, expected) => {
  const { text, selection, after } = typed(before, key);
  const result = pairEdit(text, after, "Kawung", selection);
  expect(result && showMarked(result.text, result.selection)).toBe(expected);
  expect(pairEdit(text, after, "Markdown", selection)).toBeNull();
});

test.each([
  ["between brackets", "if (x) {|}", "if (x) {\n  |\n}"],
  ["after an opener and a tab", "\tf([|", "\tf([\n\t\t|"],
  ["spaces after the opener", "  a( | b", "  a( \n    | b"],
  ["keeps the indentation", "  ab|c", "  ab\n  |c"],
  ["unindented line", "abc|", null],
  ["inside the indentation", "  |  a", null],
])("line break: %s", (_, before, expected) => {
  const { text, selection, after } = typed(before, "\n");
  for (const caret of [selection.start, undefined]) {
    const result = autoIndentEdit(text, after, caret);
    expect(result && showMarked(result.text, { start: result.cursor, end: result.cursor })).toBe(
      expected,
    );
  }
});

test("a line break over a selection or with other changes stays as typed", () => {
  expect(autoIndentEdit("  abc", "  \nc")).toBeNull();
  expect(autoIndentEdit("  abc", "  abcx", 5)).toBeNull();
});

test.each([
  ["indent", 1, "|a\n\n\tb|", "|  a\n\n  \tb|"],
  ["indent at the caret", 1, "  a|b", "    a|b"],
  ["indent a blank line", 1, "  |", null],
  ["dedent one space", -1, "| a\n\t  b\n   c|", "|a\n  b\n c|"],
  ["dedent inside the indentation", -1, "a\n |  b", "a\n| b"],
  ["dedent at the margin", -1, "a|", null],
])("%s", (_, direction, before, expected) => {
  const { text, selection } = parseMarked(before);
  const result = indentLines(text, selection, direction);
  expect(result && showMarked(result.text, result.selection)).toBe(expected);
});

test.each([
  ["Kawung", "  a|\n\n    b|", "  // a|\n\n  //   b|"],
  ["Kawung", "  // a|\n\n  //   b|", "  a|\n\n    b|"],
  ["Kawung", "|// a\nb|", "|// a\n// b|"],
  ["Kawung", "a\n//|  b", "a\n| b"],
  ["CSS", "a {|", "/* a { */|"],
  ["CSS", "  /* a { */ |", "  a {|"],
  ["HTML", "<!--x-->|", "x|"],
  ["HTML", "|<!-- -->", "|"],
  ["JavaScript", " |\n", null],
])("comment in %s: %j", (language, before, expected) => {
  const { text, selection } = parseMarked(before);
  const token = commentTokenFor(language);
  const result = token && toggleComment(text, selection, token);
  expect(result && showMarked(result.text, result.selection)).toBe(expected);
});

test("data and plain text have no comments", () => {
  expect([commentTokenFor("JSON"), commentTokenFor("Teks")]).toEqual([null, null]);
});
