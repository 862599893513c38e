// @test stateless
import { describe, expect, test } from "vitest";
import {
  adjustNumber,
  autoIndentEdit,
  collapseBlankLines,
  commentTokenFor,
  dedupeLines,
  deleteLines,
  duplicateLines,
  type EditResult,
  expandSelection,
  indentLines,
  insertLine,
  joinLines,
  moveLines,
  pairEdit,
  removeBlankLines,
  reverseLines,
  selectLines,
  selectWord,
  sortLines,
  type TextSelection,
  toggleComment,
  transformCase,
  trimTrailingWhitespace,
} from "../../../src/editor/text/line-commands.ts";
import { parseMarked, showMarked } from "../marked-text.ts";

type Command = (text: string, selection: TextSelection) => EditResult | null;
type Selector = (text: string, selection: TextSelection) => TextSelection | null;

const up =
  (command: (text: string, selection: TextSelection, way: number) => EditResult | null): Command =>
  (text, selection) =>
    command(text, selection, 1);
const down =
  (command: (text: string, selection: TextSelection, way: number) => EditResult | null): Command =>
  (text, selection) =>
    command(text, selection, -1);
const inCase =
  (mode: "upper" | "lower" | "title"): Command =>
  (text, selection) =>
    transformCase(text, selection, mode);

describe("commands that change the text", () => {
  test.each<[string, Command, string, string | null]>([
    ["delete a middle line", deleteLines, "a\nb|b\nc", "a\nc|"],
    ["delete the last line", deleteLines, "ab\nc|", "a|b"],
    ["delete the only line", deleteLines, "a|b", "|"],
    ["delete in an empty text", deleteLines, "|", null],
    ["delete the empty last line", deleteLines, "ab\n|", "|ab"],
    ["delete up to column 0", deleteLines, "|a\nb\n|c", "|c"],
    ["insert below", up(insertLine), "    a|b\nc", "    ab\n    |\nc"],
    ["insert below a blank line", up(insertLine), "  |\nc", "  \n|\nc"],
    ["insert above the first line", down(insertLine), "\ta|", "\t|\n\ta"],
    ["duplicate", duplicateLines, "a|b\nc|d\ne", "ab\ncd\na|b\nc|d\ne"],
    ["move up", down(moveLines), "aa\nb|b\nc", "b|b\naa\nc"],
    ["move up at the top", down(moveLines), "a|a\nbb", null],
    ["move down", up(moveLines), "a|\nbb\nc", "bb\na|\nc"],
    ["move down at the bottom", up(moveLines), "aa\nbb|", null],
    ["move down over the empty last line", up(moveLines), "a|\n", "\na|"],
    ["join two lines", joinLines, "  a|  \n  b \nc", "  a| b\nc"],
    ["join the last line", joinLines, "a\nb|", null],
    ["join with a blank line", joinLines, "a  |\n\nb", "a|\nb"],
    ["join over a blank line", joinLines, "|a\n \n  b|", "a| b"],
    ["join from a blank line", joinLines, " |\n  b", "b|"],
    ["join blank lines", joinLines, " |\n\nb", null],
    ["sort", up(sortLines), "|item10\nItem1\nitem2\n|\n", "|Item1\nitem2\nitem10|\n\n"],
    ["sort blank lines last", up(sortLines), "|b\n\n  a|", "|  a\nb\n|"],
    ["sort downwards", down(sortLines), "|\nitem2\nItem1\nitem10|", "|item10\nitem2\nItem1\n|"],
    ["sort equal values stably", down(sortLines), "|row01\nrow1\nz|", "|z\nrow01\nrow1|"],
    ["sort prefixes first", up(sortLines), "|row1b\nrow1\nrow\n7|", "|7\nrow\nrow1\nrow1b|"],
    [
      "sort numbers of any length",
      up(sortLines),
      "|90071992547409930\n90071992547409929|",
      "|90071992547409929\n90071992547409930|",
    ],
    ["sort sorted lines", up(sortLines), "|a\nb|", null],
    ["sort one line", up(sortLines), "|b|\na", null],
    ["reverse", reverseLines, "|a\nb\nc\n|d", "|c\nb\na|\nd"],
    ["reverse a palindrome", reverseLines, "|a\nb\na|", null],
    ["drop repeats", dedupeLines, "|x\ny\nx\n\n\nz|", "|x\ny\n\nz|"],
    ["drop blank lines", removeBlankLines, "|a\n\n  \nb|", "|a\nb|"],
    ["drop only blank lines", removeBlankLines, "|\n \n|", null],
    ["collapse blank lines", collapseBlankLines, "|a\n\n  \n\nb|", "|a\n\nb|"],
    ["trim behind the caret", trimTrailingWhitespace, "a|b  \n", "a|b\n"],
    ["trim before the caret", trimTrailingWhitespace, "ab \t|\n", "ab|\n"],
    ["trim a selection", trimTrailingWhitespace, "a |\n b |", "|a\n b|"],
    ["trim before a carriage return", trimTrailingWhitespace, "a  \r|\n", null],
    ["title case", inCase("title"), "|hello wORLD foo_bar x2y|", "|Hello World Foo_Bar X2y|"],
    ["upper case of the word", inCase("upper"), "a foo|_bar b", "a FOO_BAR| b"],
    ["upper case grows", inCase("upper"), "|stra\u00dfe|", "|STRASSE|"],
    ["no word at the caret", inCase("upper"), "a | b", null],
    ["nothing to lower", inCase("lower"), "|ab|C", null],
  ])("%s", (_, command, before, after) => {
    const { text, selection } = parseMarked(before);
    const result = command(text, selection);
    expect(result && showMarked(result.text, result.selection)).toBe(after);
  });
});

test("a selection beyond the text's end is a caret there", () => {
  const beyond = { start: 4, end: 9 };
  const atEnd = { text: "a", selection: { start: 1, end: 1 } };
  expect(trimTrailingWhitespace("a ", beyond)).toEqual(atEnd);
  expect(indentLines(" a", beyond, -1)).toEqual(atEnd);
});

test.each<[string, 1 | -1, string | null]>([
  ["x = 41|", 1, "x = 42|"],
  ["|007", 1, "008|"],
  ["1.5|0", 1, "2.50|"],
  ["-2.5|", 1, "-1.5|"],
  ["-1|", 1, "0|"],
  ["10|", -1, "09|"],
  ["100|", -1, "099|"],
  ["0|", -1, "-1|"],
  ["-0.5|", 1, "0.5|"],
  ["-1.50|", 1, "-0.50|"],
  ["0.25|", -1, "-0.75|"],
  ["10|px", 1, null],
  ["x2|", 1, null],
  ["1|2|3", 1, null],
  ["1 |23| 4", 1, "1 |24| 4"],
  ["a | b 1", 1, null],
  ["5-3|", 1, "5-2|"],
  ["5-1|", 1, null],
  ["f(x)-1|", 1, null],
  ["a[0]-0.5|", 1, null],
  ["2024-01|-15", 1, null],
  ["(-1|)", 1, "(0|)"],
  ["-12345678901234.5|", 1, "-12345678901233.5|"],
  ["|99999999999999999999", 1, null],
])("number: %s by %d", (before, step, after) => {
  const { text, selection } = parseMarked(before);
  const result = adjustNumber(text, selection, step);
  expect(result && showMarked(result.text, result.selection)).toBe(after);
});

test.each<[string, Selector, string[]]>([
  ["whole lines", selectLines, ["a\nb|b\nc", "a\n|bb\n|c", "a\n|bb\nc|", "a\n|bb\nc|"]],
  ["an empty first line", selectLines, ["|\na", "|\n|a"]],
  ["lines of a range", selectLines, ["a|a\nb\n|c", "|aa\nb\n|c"]],
  ["a word", selectWord, ["f\u00e9|_1 b", "|f\u00e9_1| b"]],
  ["both words of a range", selectWord, ["fo|o b|ar", "|foo bar|"]],
])("select %s", (_, command, steps) => {
  for (const [i, step] of steps.slice(0, -1).entries()) {
    const { text, selection } = parseMarked(step);
    const result = command(text, selection);
    expect(result && showMarked(text, result)).toBe(steps[i + 1]);
  }
});

test("selecting a word that is selected does nothing", () => {
  expect(selectWord("foo bar", { start: 0, end: 3 })).toBeNull();
  expect(selectWord("a  b", { start: 2, end: 2 })).toBeNull();
});

test.each([
  ["f(a, [|b])", ["b", "[b]", "a, [b]", "(a, [b])"]],
  ["f(|)", ["()"]],
  ["(a ] |b)", ["a ] b", "(a ] b)"]],
  ["(|a", []],
])("grow the selection from %s", (marked, expected) => {
  const { text, selection } = parseMarked(marked);
  const seen: string[] = [];
  for (let range = expandSelection(text, selection); range; range = expandSelection(text, range)) {
    seen.push(text.slice(range.start, range.end));
  }
  expect(seen).toEqual(expected);
});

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
  ["the end of a statement that has one", "html {}|;", ";", "html {};|"],
  ["backspace in an empty pair", "f(|)", BACKSPACE, "f|"],
  ["backspace before a space", "f(| )", BACKSPACE, null],
  ["an apostrophe in a word", "it|", "'", null],
  ["a quote between spaces", "a |", '"', 'a "|"'],
  ["a quote before itself", 'a |"', '"', 'a "|'],
  ["an opener wraps the selection", "x |abc| y", "[", "x [|abc|] y"],
  ["a closer replaces the selection", "|abc|", "]", null],
  [
    "a block's end that waits below",
    "a {\n  b {\n    c;\n    |\n  }\n}",
    "}",
    "a {\n  b {\n    c;\n  }|\n}",
  ],
  ["a block's end that is missing", "a {\n  b {\n    c;\n    |\n}", "}", null],
  ["a block's end behind its last line", "a {\n  b;|\n}", "}", null],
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
