/*
 * Checks text helpers of the editor with plain strings and offsets, without any editor on screen.
 * The caret and extent tests run each helper over pairs of texts and compare its shortcut from an
 * earlier state with a result counted afresh. The line end tests go the other way round: stored
 * text becomes editor text, is edited, and has to come back with its own line breaks.
 */
import { describe, expect, test } from "vitest";
import { cursorForOffset, predictedCursorOffset } from "../../src/editor/text/caret.ts";
import { editorText, storedText } from "../../src/editor/text/line-ends.ts";
import { extentAfterEdit, textExtent } from "../../src/editor/text/text-extent.ts";

const count = (text: string, offset: number) => {
  const lines = text.slice(0, offset).split("\n");
  return { line: lines.length, col: (lines.at(-1)?.length ?? 0) + 1, offset };
};

describe("caret", () => {
  test("is found from any earlier caret as by counting from the start, also after a change", () => {
    const texts = ["satu\n\ndua\ntiga", "satu\ndua\ntiga", "\n\nsatu\n\ndua\ntiga\n", "sa", ""];
    for (const before of texts) {
      for (const text of texts) {
        for (let from = 0; from <= before.length; from++) {
          const previous = { ...count(before, from), text: before };
          for (let to = 0; to <= text.length; to++) {
            // The previous caret may belong to a different text, so a stale one can speed up the
            // search but must not change the result.
            expect(cursorForOffset(text, to, previous)).toEqual(count(text, to));
          }
        }
      }
    }
    expect(cursorForOffset("a\nb", 99)).toEqual({ line: 2, col: 2, offset: 3 });
    // A previous caret outside its own text, here offset 9 in a text of length 1, has to be
    // ignored.
    const nonsense = { text: "a", offset: 9, line: 0, col: 0 };
    expect(cursorForOffset("a\nb", 2, nonsense)).toEqual({ line: 2, col: 1, offset: 2 });
  });

  test.each([
    { before: "ab", selection: { start: 1, end: 1 }, after: "axb", caret: 2 },
    { before: "abcd", selection: { start: 1, end: 3 }, after: "axyzd", caret: 4 },
    { before: "ab", selection: { start: 2, end: 2 }, after: "a", caret: 1 },
    { before: "ab", selection: { start: 9, end: 9 }, after: "", caret: 0 },
  ])("goes behind what replaced the selection: $before → $after", (edit) => {
    // Expected carets equal the new length less what stood behind the selection: "abcd" with 1 to
    // 3 replaced leaves "d", so 5 - 1 = 4.
    expect(predictedCursorOffset(edit.before, edit.after, edit.selection)).toBe(edit.caret);
  });
});

describe("line ends", () => {
  test.each([
    { stored: "a\nb", edited: "a\nc\nb", written: "a\nc\nb" },
    { stored: "a\r\nb\r\n", edited: "a\nc\nb\n", written: "a\r\nc\r\nb\r\n" },
    { stored: "a\r\nb\nc\r\nd", edited: "a\nB\nc\nd", written: "a\r\nB\nc\r\nd" },
    { stored: "a\r\nb\nc\r\nd", edited: "b\nc\nd", written: "b\nc\r\nd" },
    { stored: "a\nb\r\nc", edited: "a\nb\nx\ny\nc", written: "a\nb\r\nx\r\ny\r\nc" },
    { stored: "a\r\nb", edited: "", written: "" },
    { stored: "a\r\r\nb\rc\r", edited: "a␍\nbb␍c␍", written: "a\r\r\nbb\rc\r" },
    { stored: "␍\r\r\n", edited: "␍⏎\n!", written: "␍\r\r\n!" },
  ])("$edited gets back those of $stored", ({ stored, edited, written }) => {
    expect(editorText(stored)).not.toContain("\r");
    // An unedited text must return unchanged, even with mixed breaks or lone carriage returns.
    // Those appear as ␍, or as ⏎ when the stored text already contains ␍.
    expect(storedText(editorText(stored), stored)).toBe(stored);
    expect(storedText(edited, stored)).toBe(written);
  });
});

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
      // Columns never shrink on an edit: going from "a\nbbbb\nccc" to "a\nbb" keeps 4, though a
      // fresh measurement gives 2.
      expect(followed.columns).toBe(Math.max(columns, textExtent(before).columns));
    }
  }
});
