// @test stateless
import { describe, expect, it } from "vitest";
import {
  mapSelectionThroughEdit,
  normalizeFormatResult,
} from "../../../src/workspace/model/format-result.ts";
import { parseMarked, showMarked } from "../../editor/marked-text.ts";

describe("a selection stays where it was", () => {
  it.each([
    ["at a word that is moved in", "jika (a) {\n|b| = 1;", "jika (a) {\n    |b| = 1;"],
    ["at the start of a line", "a\n|b", "a\n  |b"],
    ["among blanks that become fewer", "a   |   b", "a |b"],
    ["behind a change", "satu |dua|", "tiga |dua|"],
    ["before a change", "|satu| dua", "|satu| tiga"],
  ])("%s", (_name, before, after) => {
    const { text, selection } = parseMarked(before);
    const edited = parseMarked(after).text;
    expect(showMarked(edited, mapSelectionThroughEdit(text, edited, selection))).toBe(after);
  });
});

it.each([
  [undefined, "a", "tidak valid"],
  [{ teks: 1 }, "a", "tidak valid"],
  [{ teks: " \n" }, "a", "teks kosong"],
  [{ teks: "x".repeat(8 * 1024 * 1024 + 1) }, "a", "terlalu besar"],
])("an answer of the formatter that is no text is refused", (result, before, message) => {
  expect(normalizeFormatResult(result, before)).toEqual({
    ok: false,
    message: expect.stringContaining(message),
  });
  expect(normalizeFormatResult({ teks: "" }, " ")).toEqual({ ok: true, text: "", changed: true });
});
