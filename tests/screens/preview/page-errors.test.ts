import { expect, test } from "vitest";
import {
  appendPageError,
  EMPTY_PAGE_ERRORS,
  parsePageErrorMessage,
} from "../../../src/screens/preview/page-errors.ts";

test("page errors: repeated ones count, and few are kept", () => {
  const list = (errors: string) => [...errors].reduce(appendPageError, EMPTY_PAGE_ERRORS);
  expect(list("aab").items).toEqual([
    { message: "a", count: 2 },
    { message: "b", count: 1 },
  ]);
  expect(list("aba").items).toHaveLength(3);
  const full = list("abcdefge");
  expect([full.items.length, full.suppressed, full.items.at(-1)]).toEqual([
    5,
    2,
    { message: "e", count: 2 },
  ]);
});

test("a page's error message is checked and cut", () => {
  const parse = (message: unknown, length = 0) =>
    parsePageErrorMessage(
      `${JSON.stringify({ __kwgPreview: 1, kind: "page-error", message })}${" ".repeat(length)}`,
    );
  expect(parse(" a\n")).toBe("a");
  expect(parse("x".repeat(600))).toHaveLength(500);
  expect([parse("  "), parse(1), parse("a", 700), parsePageErrorMessage({})]).toEqual([
    null,
    null,
    null,
    null,
  ]);
});
