// @test stateless
import { describe, expect, test } from "vitest";
import { searchIndex } from "../../../src/workspace/model/index-search.ts";
import {
  buildIndex,
  childrenOf,
  diffIndex,
  type EntryDescription,
  getEntry,
  validatePath,
  WorkspaceIndexError,
} from "../../../src/workspace/model/workspace-index.ts";

/**
 * Without a time the key is left out, so that the entry says nothing about it instead of holding
 * undefined.
 */
const file = (path: string, size = 0, mtime?: number): EntryDescription => ({
  path,
  kind: "file",
  size,
  ...(mtime !== undefined && { mtime }),
});
const dir = (path: string): EntryDescription => ({ path, kind: "dir" });

test.each([
  ["a b/é.txt", null],
  ["1:x", null],
  ["a/.b/..c/d..", null],
  ["", "path kosong"],
  [7, "path kosong"],
  ["a//b", "segmen path kosong"],
  ["a/", "segmen path kosong"],
  ["a\n\\", "path mengandung karakter kontrol/NUL"],
  ["a\\\n", "backslash tidak diizinkan, gunakan '/'"],
  ["/a", "path absolut tidak diizinkan"],
  ["C:x", "path absolut (drive) tidak diizinkan"],
  ["a/../b", "traversal '..' tidak diizinkan"],
  ["./a/..", "segmen '.' tidak diizinkan"],
])("path %j: %s", (path, reason) => {
  // The first fault from the left decides: "a\n\\" is refused for its control character and
  // "a\\\n" for its backslash, just as "./a/.." is refused for its first segment. A single letter
  // before the colon makes a drive, a digit doesn't, and dots are harmless inside a longer name.
  expect(validatePath(path)).toEqual(reason === null ? { ok: true } : { ok: false, reason });
});

describe("index", () => {
  test("folders that nobody named, and files in nested heavy folders", () => {
    // The folder .venv is described after a file inside it, and nobody describes .venv/a or
    // .venv/a/build. Folders still have to come before their contents in the index.
    const index = buildIndex([
      file(".venv/a/build/b.txt", 10, 5),
      dir(".venv"),
      file("main.indo", 3),
      file(".venv/c.png", 1),
      dir("kosong"),
    ]);
    expect([...index.entries.keys()]).toEqual([
      ".venv",
      ".venv/a",
      ".venv/a/build",
      ".venv/a/build/b.txt",
      "main.indo",
      ".venv/c.png",
      "kosong",
    ]);
    // The folder's own size stays 0, and what lies below it at any depth is summed up in
    // collapsed: 10 + 1 = 11 bytes in two files. It was named by a description, though a late one,
    // so it isn't implicit.
    expect(getEntry(index, ".venv")).toEqual({
      path: ".venv",
      name: ".venv",
      parent: "",
      depth: 1,
      kind: "dir",
      size: 0,
      class: "heavy-dir",
      inHeavyDir: false,
      implicit: false,
      collapsed: { fileCount: 2, totalBytes: 11 },
    });
    // A heavy folder inside another has its own sum, and its file counts in both.
    expect(getEntry(index, ".venv/a/build")).toMatchObject({
      implicit: true,
      inHeavyDir: true,
      collapsed: { fileCount: 1, totalBytes: 10 },
    });
    expect(getEntry(index, ".venv/a/build/b.txt")).toMatchObject({ depth: 4, mtime: 5 });
    // The file b.txt lies in two heavy folders but counts once here, so heavyBytes is 11 and not
    // 21. The total adds the 3 bytes of main.indo.
    expect(index.summary).toEqual({
      entryCount: 7,
      fileCount: 3,
      dirCount: 4,
      heavyDirCount: 2,
      totalBytes: 14,
      heavyFileCount: 2,
      heavyBytes: 11,
      textFileCount: 2,
      binaryFileCount: 1,
      otherFileCount: 0,
      maxDepth: 4,
    });
    // A heavy folder looks empty unless the caller asks for its contents, and the search below
    // leaves them out in the same way.
    expect(childrenOf(index, ".venv")).toEqual([]);
    const names = childrenOf(index, ".venv", { expandHeavy: true }).map(({ name }) => name);
    expect(names).toEqual(["a", "c.png"]);
    expect(searchIndex(index, "b.txt")).toEqual([]);
    expect(searchIndex(index, "b.txt", 9, { includeHeavy: true })).toHaveLength(1);
  });

  test("children: folders first, then by code unit", () => {
    const index = buildIndex([file("a.txt"), file("B.txt"), dir("b"), file("b/x")]);
    // Capital letters have lower code units than small ones, so B.txt comes before a.txt.
    expect(childrenOf(index).map(({ name }) => name)).toEqual(["b", "B.txt", "a.txt"]);
    expect(childrenOf(index, "a.txt")).toEqual([]);
    expect(childrenOf(index, "tak-ada")).toEqual([]);
    // A valid path that is a file or unknown has no children, but an invalid path is an error of
    // the caller.
    expect(() => childrenOf(index, "b/")).toThrow(WorkspaceIndexError);
  });

  test.each<[EntryDescription[], string]>([
    [[file("a"), file("a/b")], 'berkas "a" tidak bisa menjadi leluhur "a/b"'],
    [[file("a"), file("a/b/c")], 'berkas "a" tidak bisa menjadi leluhur "a/b/c"'],
    [[file("a"), dir("a")], 'konflik kind pada "a": file vs dir'],
    [[file('a"b\\')], 'path tidak valid "a\\"b\\\\": backslash tidak diizinkan, gunakan \'/\''],
    [[file("a", -1)], 'size tidak valid untuk "a": -1'],
    [[file("a", 1, Number.NaN)], 'mtime tidak valid untuk "a": NaN'],
  ])("refused, case %#", (descriptions, message) => {
    // The whole message is compared. A file is found as an ancestor also when the folder between,
    // a/b, was never described.
    expect(() => buildIndex(descriptions)).toThrow(new WorkspaceIndexError(message));
  });

  test("difference: a time that only one side knows doesn't count", () => {
    const before = buildIndex([file("a", 1), file("b", 1, 1), file("c", 1), file("z")]);
    const after = buildIndex([
      file("y"),
      file("a", 1, 5),
      file("b", 1, 2),
      file("c", 2),
      file("x"),
    ]);
    // a has a time only afterwards and the same size, so it is unchanged. b differs in its time
    // and c in its size. The added files come out sorted, although y was described before x.
    const { added, removed, changed } = diffIndex(before, after);
    expect(added.map(({ path }) => path)).toEqual(["x", "y"]);
    expect(removed.map(({ path }) => path)).toEqual(["z"]);
    expect(changed.map(({ path, after }) => [path, after.size])).toEqual([
      ["b", 1],
      ["c", 2],
    ]);
  });

  test("100,000 files, also at the end of long paths", () => {
    // This makes forty nested folders, twenty of them heavy, so each file has a long chain of
    // ancestors to be counted in.
    const folder = "node_modules/a/".repeat(20);
    const files = Array.from({ length: 100_000 }, (_, i) => file(`${folder}${i}.txt`, 1));
    const index = buildIndex(files);
    expect(getEntry(index, "node_modules")?.collapsed).toEqual({
      fileCount: 100_000,
      totalBytes: 100_000,
    });
    // The folder names have no digits, so only the last file, 99999.txt, can match.
    expect(searchIndex(index, "99999", 50, { includeHeavy: true })).toHaveLength(1);
  });
});
