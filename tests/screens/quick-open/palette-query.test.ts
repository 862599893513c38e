/*
 * Checks how typed text is split into a mode, a query and numbers, and how a trailing line and
 * column are taken off a file query.
 */
import { expect, test } from "vitest";
import {
  parseFileLineQuery,
  parseQuickOpenQuery,
} from "../../../src/screens/quick-open/palette-query.ts";

// A zero or a word after the colon keeps the line mode but leaves both numbers null.
test.each([
  ["  beranda ", "file", "beranda", null, null],
  [">  format ", "command", "format", null, null],
  [">", "command", "", null, null],
  [":42", "line", "42", 42, null],
  [": 42 : 7", "line", "42 : 7", 42, 7],
  [":0", "line", "0", null, null],
  [":42:0", "line", "42:0", null, null],
  [":x", "line", "x", null, null],
])("the query %j", (text, mode, query, line, column) => {
  expect(parseQuickOpenQuery(text)).toEqual({ mode, query, line, column });
});

// Null tells that the whole text is to be taken as a plain file query.
test.each([
  ["beranda:12", { fileQuery: "beranda", line: 12, column: null }],
  ["a:1:2", { fileQuery: "a", line: 1, column: 2 }],
  ["a:b:3", { fileQuery: "a:b", line: 3, column: null }],
  ["beranda:0", null],
  [":12", null],
  ["beranda", null],
])("the file and line in %j", (text, expected) => {
  expect(parseFileLineQuery(text)).toEqual(expected);
});
