// @test stateless
import { describe, expect, test } from "vitest";
import { cursorForOffset, predictedCursorOffset } from "../../../src/editor/text/caret.ts";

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
            expect(cursorForOffset(text, to, previous)).toEqual(count(text, to));
          }
        }
      }
    }
    expect(cursorForOffset("a\nb", 99)).toEqual({ line: 2, col: 2, offset: 3 });
    const nonsense = { text: "a", offset: 9, line: 0, col: 0 };
    expect(cursorForOffset("a\nb", 2, nonsense)).toEqual({ line: 2, col: 1, offset: 2 });
  });

  test.each([
    { before: "ab", selection: { start: 1, end: 1 }, after: "axb", caret: 2 },
    { before: "abcd", selection: { start: 1, end: 3 }, after: "axyzd", caret: 4 },
    { before: "ab", selection: { start: 2, end: 2 }, after: "a", caret: 1 },
    { before: "ab", selection: { start: 9, end: 9 }, after: "", caret: 0 },
  ])("goes behind what replaced the selection: $before → $after", (edit) => {
    expect(predictedCursorOffset(edit.before, edit.after, edit.selection)).toBe(edit.caret);
  });
});
