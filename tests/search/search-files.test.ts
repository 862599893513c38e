// @test stateless
import { describe, expect, test } from "vitest";
import {
  type SearchSnapshot,
  type SearchStreamOptions,
  searchInFiles,
  searchInFilesStreaming,
} from "../../src/search/search-files.ts";
import { type FileRecord, resolveFilter } from "../../src/search/search-filter.ts";

describe("searchInFiles", () => {
  // An ignored directory must match whole path parts that follow each other, wherever they stand:
  // "a/b" is in x/a/b but not in a/c/b. A file that is itself called dist is searched. Extensions
  // compare without letter case or leading dot, and the name .env counts as having none.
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
    // The text has three characters but four bytes in UTF-8, so limits of 4 and 3 tell bytes from
    // characters. It holds two matches when it is searched.
    const { totalCount, skipped } = searchInFiles([{ path, text: "aéa" }], { query: "a" }, filter);
    expect(totalCount).toBe(message === null ? 2 : 0);
    if (message !== null) expect(skipped[0]?.message).toMatch(message);
  });

  test("skips binary files and refuses a path that comes twice and limits that are none", () => {
    // The NUL character makes the text binary, although the query would match it.
    const file = { path: "a", text: "a\0" };
    expect(searchInFiles([file], { query: "a" }).skipped[0]?.reason).toBe("biner");
    // A repeated path is an error of the caller and throws, unlike a skipped file, which is
    // reported in the result.
    expect(() => searchInFiles([file, file], { query: "a" })).toThrow('path berkas duplikat "a"');
    expect(() => resolveFilter({ maxFileBytes: -1 })).toThrow(
      "filter.maxFileBytes harus bilangan bulat >= 0",
    );
  });
});

describe("searchInFilesStreaming", () => {
  // The index serves as path, which keeps the paths distinct.
  const files = (count: number, text = "a"): FileRecord[] =>
    Array.from({ length: count }, (_, i) => ({ path: `${i}`, text }));

  async function collect(source: FileRecord[], options: SearchStreamOptions = {}) {
    const snapshots: SearchSnapshot[] = [];
    for await (const snapshot of searchInFilesStreaming(source, { query: "a" }, {}, options)) {
      snapshots.push(snapshot);
    }
    return snapshots;
  }

  // A snapshot comes after every 25 files, and a final one carries done. With exactly 25 files the
  // last two therefore show the same number, and with none there is just the final one.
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
    const last = async (maxMatches: number) =>
      (await collect(files(4, "aaa"), { maxMatches })).at(-1);
    // Four files with three matches make 12, so a limit of 12 is reached without anything left
    // over. A limit of 7 is filled by 3 + 3 + 1 and stops in the third file.
    expect(await last(12)).toMatchObject({ totalCount: 12, truncated: false, scannedFiles: 4 });
    expect(await last(7)).toMatchObject({ totalCount: 7, truncated: true, scannedFiles: 3 });
    // Two files fill a limit of 6, and the next one adds no entry with a count of zero.
    expect((await last(6))?.perFile.map(({ count }) => count)).toEqual([3, 3]);
  });

  test("keeps what it has found when it is cancelled", async () => {
    const stop = new AbortController();
    // Control is yielded after the first 25 files, so aborting there leaves exactly their 25
    // matches.
    const yieldControl = async () => stop.abort();
    const snapshots = await collect(files(60), { signal: stop.signal, yieldControl });
    expect(snapshots.at(-1)).toMatchObject({ done: true, cancelled: true, totalCount: 25 });
  });
});
