// @test stateless
import { expect, test } from "vitest";
import { extentAfterEdit, textExtent } from "../../../src/editor/text/text-extent.ts";

test("the room for a text counts its lines, and wide letters and tabs twice", () => {
  expect(textExtent("")).toEqual({ lineCount: 1, columns: 0 });
  expect(textExtent("abc\n漢字漢\n\tab\nabcd\n")).toEqual({ lineCount: 5, columns: 6 });
});

test("the room follows a change without reading the rest", () => {
  const texts = ["", "a\nbb", "a\nbbbb\nccc", "\n\n", "a\nb\nbbbb\nccc", "漢字漢\na"];
  for (const before of texts) {
    for (const after of texts) {
      const { lineCount, columns } = textExtent(after);
      const followed = extentAfterEdit(textExtent(before), before, after);
      expect(followed.lineCount).toBe(lineCount);
      expect(followed.columns).toBe(Math.max(columns, textExtent(before).columns));
    }
  }
});
