/*
 * Covers the search from the query to the results of many files. A query is first compiled, which
 * refuses empty, long, broken and slow ones; findInText then turns one text into matches with
 * position and preview. The searches over several files apply a filter first and report what they
 * skip. The streaming one hands out growing snapshots and can end early by a match limit or an
 * abort signal. The tests share just helpers without state, so their order is free.
 */
import { describe, expect, test } from "vitest";
import { dangerousPatternError } from "../../src/search/pattern-guard.ts";
import {
  type SearchSnapshot,
  type SearchStreamOptions,
  searchInFiles,
  searchInFilesStreaming,
} from "../../src/search/search-files.ts";
import { type FileRecord, resolveFilter } from "../../src/search/search-filter.ts";
import { certainPart, compileSearch } from "../../src/search/search-query.ts";
import { findInText, nextMatch, prevMatch } from "../../src/search/search-text.ts";

/**
 * Short form for rows that search with a pattern.
 */
const regex = (query: string) => ({ query, regex: true });
const starts = (text: string, options: Parameters<typeof findInText>[1]) =>
  findInText(text, options).map(({ start }) => start);

describe("compileSearch", () => {
  // The limit row is one character over the maximum of 1000. Patterns are judged as they were
  // typed, before anything is put around them.
  test.each([
    ["an empty query", "", {}, "Kata pencarian tidak boleh kosong. Ketik teks yang ingin dicari."],
    ["a long one", "x".repeat(1001), {}, /\(1001 karakter, maksimal 1000\)/],
    ["a broken pattern", "(a", { regex: true }, /^Pola regex tidak valid: .*Periksa tanda kurung/],
    // What is put around the pattern for whole words would make this one valid.
    [
      "a broken one for whole words",
      "a)|(b",
      { regex: true, wholeWord: true },
      /^Pola regex tidak valid/,
    ],
    ["a slow one", "(a+)+", { regex: true }, /berpotensi sangat lambat/],
  ])("refuses %s", (_, query, flags, error) => {
    const result = compileSearch({ query, ...flags });
    // Success becomes null, so a query that is wrongly accepted fails here.
    expect(result.ok ? null : result.error).toMatch(error);
  });

  test("never refuses literal text of the longest length", () => {
    // A literal query of 1000 characters full of brackets and plus signs must compile, since the
    // check for slow patterns concerns regexes.
    expect(compileSearch({ query: "(a+)+".repeat(200) }).ok).toBe(true);
  });

  // In ".*.*" both parts can take the same characters, so a failing match tries every split. The
  // rows "(a|aa)+" and "(?:x|)+" do the same through alternatives, and "(a{2,3})+" through an
  // inner count that varies.
  test.each([
    ".*.*",
    "\\d+\\d*",
    "[a-z]+[a-z]+",
    "[^]*[^]*",
    "(a+)+",
    "(a?)*",
    "(a|aa)+",
    "(?:x|)+",
    "((a)+)+",
    "(a+){2}",
    "(a{2,3})+",
    "a{10001}",
    "(?<n>a+)+",
    "😀+😀+",
  ])("the guard refuses %s", (pattern) => expect(dangerousPatternError(pattern)).not.toBeNull());

  // "(a{2})+" passes where "(a{2,3})+" does not, because a fixed inner count leaves one way to
  // divide the text. The count 10000 is the largest exact one that passes.
  test.each([
    ".*x.*",
    "(a+)?",
    "(ab)+",
    "(a|b)+",
    "(a{2})+",
    "a{10000}",
    "a{20000,}",
    "\\(+a+\\)+",
  ])("the guard lets %s pass", (pattern) => expect(dangerousPatternError(pattern)).toBeNull());
});

// The part is the longest piece left after cutting at letters that a match may have in another
// form. Beside é these are k and s: in Unicode case folding k equals the Kelvin sign and s the
// long s. "naïve.kata" falls into "na", "ve." and "ata", and the first of the two longest is
// taken; "ks" leaves nothing.
test.each([
  ["kelapaMuda", "elapaMuda"],
  ["sapaan di", "apaan di"],
  ["ks", undefined],
  ["é", undefined],
  ["naïve.kata", "ve."],
])("%s is in no file without %s", (query, part) => {
  expect(certainPart({ query })).toBe(part);
  // The same queries give no part as regexes, where a dot, for one, may stand for another
  // character.
  expect(certainPart({ query, regex: true })).toBe(undefined);
});

describe("findInText", () => {
  // Anchors are recognised by their place in the pattern: escaped, in a character class or in a
  // group name, "^" and "$" are ordinary. In the row with the name "$", the group and its back
  // reference take "aa", the lookbehind confirms that this began the line, and only the final "$"
  // is an anchor.
  test.each([
    ["a.b is literal", "axb a.b", { query: "a.b" }, [4]],
    ["letter case does not count", "Édith ÉDITH", { query: "édith" }, [0, 6]],
    ["unless asked", "Aa", { query: "a", caseSensitive: true }, [1]],
    ["whole words", "foo foobar _foo foo1 éfoo foo.", { query: "foo", wholeWord: true }, [0, 26]],
    ["^ at every line", "x\nxx\r\nx", regex("^x"), [0, 2, 6]],
    ["^ and $ never inside a CR LF", "a\r\nb\n\r\n", regex("^$"), [5, 7]],
    ["$ before the whole line end", "a\r\nb\nc", regex("$"), [1, 4, 6]],
    ["anchors that are none", "a^b$[^c]", regex("\\^b\\$|[$^]c"), [1, 5]],
    ["a name with a $", "aab", regex("(?<$>a)\\k<$>(?<=^aa)b$"), [0]],
    ["empty matches", "ab", regex("x*"), [0, 1, 2]],
    ["a surrogate pair is one character", "😀", regex("x*"), [0, 2]],
  ])("%s", (_, text, options, expected) => expect(starts(text, options)).toEqual(expected));

  test("tells line, column and the line itself", () => {
    // The line number counts CR LF once, and the preview drops the line end but keeps the
    // indentation.
    const [match] = findInText("satu\r\n  dua tiga\r\n", { query: "tiga" });
    expect(match).toMatchObject({ start: 12, end: 16, line: 2, column: 7, preview: "  dua tiga" });
  });

  test("shows of a long line what stands around the match", () => {
    // Distinct characters make the column of the match certain; a repeated one would be found
    // earlier in the line.
    const line = Array.from({ length: 1000 }, (_, i) => String.fromCharCode(0x4e00 + i)).join("");
    const preview = (column: number) =>
      findInText(line, { query: line.charAt(column - 1) })[0]?.preview;
    // The match at index 499 has 80 characters before it in the window and 120 from itself on. An
    // ellipsis marks a side where text was cut, so the second preview has none at its end.
    expect(preview(500)).toBe(`…${line.slice(419, 619)}…`);
    expect(preview(990)).toBe(`…${line.slice(800)}`);
  });

  test("stops at the number that is wanted, also in a file with a million matches", () => {
    // The limit has to end the search itself: collecting a million matches first and cutting
    // afterwards would be slow.
    expect(findInText("a".repeat(1_000_000), { query: "a" }, 3)).toHaveLength(3);
  });

  test("steps through matches over both ends", () => {
    const matches = [{ start: 2 }, { start: 5 }];
    const at = (match: { start: number } | null) => match?.start;
    // An empty list gives null, which the helper turns into undefined.
    expect([nextMatch(matches, 2), nextMatch(matches, 5), nextMatch([], 0)].map(at)).toEqual([
      5,
      2,
      undefined,
    ]);
    expect([prevMatch(matches, 5), prevMatch(matches, 2)].map(at)).toEqual([2, 5]);
    // With inclusive, a match that starts exactly at the position is returned instead of its
    // neighbour.
    expect(at(nextMatch(matches, 2, { inclusive: true }))).toBe(2);
    expect(at(prevMatch(matches, 5, { inclusive: true }))).toBe(5);
  });
});

describe("searchInFiles", () => {
  // A null message means that the file is searched. Directory rules look at the parts before the
  // file name, so "dist" alone passes while "src/dist/a.txt" does not.
  test.each([
    ["src/dist/a.txt", {}, 'Dilewati: berada di direktori terabaikan "dist".'],
    ["dist", {}, null],
    ["x/a/b/c.txt", { excludeDirs: ["a/b"] }, 'Dilewati: berada di direktori terabaikan "a/b".'],
    ["a/c/b/d.txt", { excludeDirs: ["a/b"] }, null],
    ["Y.Md", { includeExtensions: [".MD"] }, null],
    ["README", { includeExtensions: ["md"] }, /tanpa ekstensi/],
    [".env", { includeExtensions: ["env"] }, /tanpa ekstensi/],
    ["a.js", { includeExtensions: ["md"] }, /ekstensi "\.js" tidak termasuk/],
    ["a.txt", { maxFileBytes: 4 }, null],
    ["a.txt", { maxFileBytes: 3 }, "Dilewati: ukuran berkas melewati batas 3 byte."],
  ])("%s with %o", (path, filter, message) => {
    // The é takes two bytes, so the size is 4: a limit equal to the size passes and one byte less
    // skips the file.
    const { totalCount, skipped } = searchInFiles([{ path, text: "aéa" }], { query: "a" }, filter);
    expect(totalCount).toBe(message === null ? 2 : 0);
    if (message !== null) expect(skipped[0]?.message).toMatch(message);
  });

  test("skips binary files and refuses a path that comes twice and limits that are none", () => {
    // One NUL character is enough for the reason "biner".
    const file = { path: "a", text: "a\0" };
    expect(searchInFiles([file], { query: "a" }).skipped[0]?.reason).toBe("biner");
    expect(() => searchInFiles([file, file], { query: "a" })).toThrow('path berkas duplikat "a"');
    // The limit is checked when the filter is resolved, before any file is looked at.
    expect(() => resolveFilter({ maxFileBytes: -1 })).toThrow(
      "filter.maxFileBytes harus bilangan bulat >= 0",
    );
  });
});

describe("searchInFilesStreaming", () => {
  // Paths "0", "1" and so on are distinct, as a repeated path would be refused by searchInFiles.
  const files = (count: number, text = "a"): FileRecord[] =>
    Array.from({ length: count }, (_, i) => ({ path: `${i}`, text }));

  async function collect(source: FileRecord[], options: SearchStreamOptions = {}) {
    // Snapshots are kept in order of arrival, so the last one is the final state.
    const snapshots: SearchSnapshot[] = [];
    for await (const snapshot of searchInFilesStreaming(source, { query: "a" }, {}, options)) {
      snapshots.push(snapshot);
    }
    return snapshots;
  }

  // 60 files give snapshots at 25, 50 and 60. Done is set on the last one alone, even when, as
  // with 25 files, the one before it already shows the full number.
  test.each([
    [60, [25, 50, 60]],
    [25, [25, 25]],
    [0, [0]],
  ])("%i files", async (count, scanned) => {
    const snapshots = await collect(files(count));
    expect(snapshots.map(({ scannedFiles }) => scannedFiles)).toEqual(scanned);
    expect(snapshots.map(({ done }) => done)).toEqual(
      scanned.map((_, i) => i === scanned.length - 1),
    );
    expect(snapshots.at(-1)?.totalCount).toBe(count);
  });

  test("says that there is more only when there is", async () => {
    // Looks at the final snapshot, where the limit has had its full effect.
    const last = async (maxMatches: number) =>
      (await collect(files(4, "aaa"), { maxMatches })).at(-1);
    // Reaching the limit is not enough for truncated: here the 12th match is also the last one
    // there is.
    expect(await last(12)).toMatchObject({ totalCount: 12, truncated: false, scannedFiles: 4 });
    expect(await last(7)).toMatchObject({ totalCount: 7, truncated: true, scannedFiles: 3 });
    // The matches of both files are complete, with no third entry.
    expect((await last(6))?.perFile.map(({ count }) => count)).toEqual([3, 3]);
  });

  test("keeps what it has found when it is cancelled", async () => {
    const stop = new AbortController();
    // The abort comes from inside the search, at its first pause, which makes the moment of
    // cancelling the same in every run.
    const yieldControl = async () => stop.abort();
    const snapshots = await collect(files(60), { signal: stop.signal, yieldControl });
    // A cancelled search still ends with a done snapshot rather than an exception.
    expect(snapshots.at(-1)).toMatchObject({ done: true, cancelled: true, totalCount: 25 });
  });
});
