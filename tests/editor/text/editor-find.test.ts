// @test stateless
import { expect, test } from "vitest";
import { editorFind } from "../../../src/editor/text/editor-find.ts";
import { parseMarked } from "../marked-text.ts";

const at = (start: number, end: number) => ({ start, end });

test.each([
  {
    name: "caret before all",
    text: "|abcABC",
    query: "b",
    found: {
      total: 2,
      currentIndex: -1,
      current: null,
      atOrAfter: at(1, 2),
      next: at(1, 2),
      prev: at(4, 5),
    },
  },
  {
    name: "first one selected",
    text: "a|b|cABC",
    query: "B",
    found: {
      total: 2,
      currentIndex: 0,
      current: at(1, 2),
      atOrAfter: at(1, 2),
      next: at(4, 5),
      prev: at(4, 5),
    },
  },
  {
    name: "a single one selected",
    text: "x|ab|",
    query: "ab",
    found: {
      total: 1,
      currentIndex: 0,
      current: at(1, 3),
      atOrAfter: at(1, 3),
      next: at(1, 3),
      prev: at(1, 3),
    },
  },
  {
    name: "caret inside the last one",
    text: "ab a|b",
    query: "ab",
    found: {
      total: 2,
      currentIndex: -1,
      current: null,
      atOrAfter: at(0, 2),
      next: at(0, 2),
      prev: at(3, 5),
    },
  },
])("$name", ({ text: marked, query, found }) => {
  const { text, selection } = parseMarked(marked);
  expect(editorFind(text, query, false, selection)).toEqual(found);
});

test.each([
  ["abcABC", "b", true, 1],
  ["aaaa", "aa", true, 2],
  ["aabaabaac", "aabaac", true, 1],
  ["a.*b aXb", ".*", false, 1],
  ["Stra\u00dfe STRASSE", "strasse", false, 1],
  ["\u1e9e\u00df", "\u00df", false, 2],
  ["\u03a3\u03c3\u03c2", "\u03c3", false, 3],
  ["\u0130Ii\u0131", "i", false, 2],
  ["\u212a\u017f", "KS", false, 1],
  ["\u{10400}\u{10428}", "\u{10428}", false, 2],
  ["abc", "x", false, 0],
  ["abc", "", false, 0],
])("%s holds %s (case counts: %s) %d times", (text, query, caseSensitive, total) => {
  expect(editorFind(text, query, caseSensitive, at(0, 0)).total).toBe(total);
});
