// @test stateless
import { describe, expect, test } from "vitest";
import { findInText, nextMatch, prevMatch } from "../../src/search/search-text.ts";

const regex = (query: string) => ({ query, regex: true });
/**
 * Reduces matches to their offsets, which count UTF-16 units: an emoji takes two.
 */
const starts = (text: string, options: Parameters<typeof findInText>[1]) =>
  findInText(text, options).map(({ start }) => start);

describe("findInText", () => {
  // Underscore, digit and é count as parts of a word, which leaves the foo at 0 and the one at 26.
  // CR LF is one line end: in "a\r\nb\n\r\n" the empty lines start at 5 and 7, and no match falls
  // between CR and LF. Empty matches step over both halves of a surrogate pair, so "😀" gives 0 and
  // 2 but not 1.
  test.each([
    ["a.b is literal", "axb a.b", { query: "a.b" }, [4]],
    ["letter case does not count", "Édith ÉDITH", { query: "édith" }, [0, 6]],
    ["unless asked", "Aa", { query: "a", caseSensitive: true }, [1]],
    ["whole words", "foo foobar _foo foo1 éfoo foo.", { query: "foo", wholeWord: true }, [0, 26]],
    ["^ at every line", "x\nxx\r\nx", regex("^x"), [0, 2, 6]],
    ["^ behind a byte-order mark", "\ufeffx\nx", regex("^x?"), [1, 3]],
    ["^ and $ never inside a CR LF", "a\r\nb\n\r\n", regex("^$"), [5, 7]],
    ["$ before the whole line end", "a\r\nb\nc", regex("$"), [1, 4, 6]],
    ["anchors that are none", "a^b$[^c]", regex("\\^b\\$|[$^]c"), [1, 5]],
    ["empty matches", "ab", regex("x*"), [0, 1, 2]],
    ["a surrogate pair is one character", "😀", regex("x*"), [0, 2]],
    ["also for an anchor behind other text", "a😀b", regex("$"), [4]],
    ["and for an empty match that nothing may stand beside", "a😀b", regex("\\B"), []],
  ])("%s", (_, text, options, expected) => expect(starts(text, options)).toEqual(expected));

  test("tells line, column and the line itself", () => {
    // "satu" and CR LF take six characters, then two spaces and "dua " take six more: offset 12,
    // but column 7, since columns start at 1.
    const [match] = findInText("satu\r\n  dua tiga\r\n", { query: "tiga" });
    expect(match).toMatchObject({ start: 12, end: 16, line: 2, column: 7, preview: "  dua tiga" });
    // The byte-order mark counts for the offset but not for the column, and it is left out of the
    // preview.
    const [marked] = findInText("\ufeffsatu", { query: "tu" });
    expect(marked).toMatchObject({ start: 3, column: 3, preview: "satu" });
  });

  test("keeps of a long line what stands around the match", () => {
    // All 1000 characters differ, so a query of one character matches at one known column.
    const line = Array.from({ length: 1000 }, (_, i) => String.fromCharCode(0x4e00 + i)).join("");
    const preview = (column: number) => {
      const [match] = findInText(line, { query: line.charAt(column - 1) });
      // previewStart counts within the preview, leading ellipsis included.
      expect(match?.preview.charAt(match.previewStart)).toBe(match?.text);
      return match?.preview;
    };
    // The window is 200 characters and starts 80 before the match: index 499 gives 419 to 619.
    // Near the start it begins at 0, and near the end it moves back to 800 to stay full.
    expect(preview(41)).toBe(`${line.slice(0, 200)}…`);
    expect(preview(500)).toBe(`…${line.slice(419, 619)}…`);
    expect(preview(990)).toBe(`…${line.slice(800)}`);
  });

  test("stops at the number that is wanted, also in a file with a million matches", () => {
    expect(findInText("a".repeat(1_000_000), { query: "a" }, 3)).toHaveLength(3);
  });

  test("steps through matches over both ends", () => {
    const matches = [{ start: 2 }, { start: 5 }];
    const at = (match: { start: number } | null) => match?.start;
    // The position itself does not count, so from 2 the next is 5, and from 5 the search wraps
    // round to 2.
    expect([nextMatch(matches, 2), nextMatch(matches, 5), nextMatch([], 0)].map(at)).toEqual([
      5,
      2,
      undefined,
    ]);
    expect([prevMatch(matches, 5), prevMatch(matches, 2)].map(at)).toEqual([2, 5]);
    expect(at(nextMatch(matches, 2, { inclusive: true }))).toBe(2);
    expect(at(prevMatch(matches, 5, { inclusive: true }))).toBe(5);
  });
});
