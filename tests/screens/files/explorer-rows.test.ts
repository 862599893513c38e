import { describe, expect, test } from "vitest";
import {
  ancestorDirs,
  buildExplorerRows,
  type ExplorerInput,
  type ExplorerRow,
  explorerActiveRowIndex,
} from "../../../src/screens/files/explorer-rows.ts";

test("ancestors of a path", () => {
  expect([ancestorDirs("a/b/c.indo"), ancestorDirs("c.indo")]).toEqual([["a", "a/b"], []]);
});

describe("buildExplorerRows", () => {
  const build = (input: Partial<ExplorerInput>) =>
    buildExplorerRows({ files: [], dirs: [], query: "", ...input });
  /** A folder shows its number of files, and "+" when it is folded. */
  const draw = (row: ExplorerRow): string => {
    if (row.kind === "dir") return `${row.dir}/${row.collapsed ? "+" : ""} ${row.fileCount}`;
    if (row.kind === "file") return row.file;
    return row.kind === "skipped" ? `- ${row.item.path}` : row.kind;
  };
  const rows = (input: Partial<ExplorerInput>) => build(input).rows.map(draw);

  const files = ["a/b/z.indo", "a/x.indo", "rute.kwg", "a/10.css", "a/9.css"];
  const dirs = ["a", "a/b", "kosong"];

  test.each<[string, Partial<ExplorerInput>, string[]]>([
    ["nothing", {}, ["root", "empty"]],
    [
      "files below their folders, those of the root first",
      { files, dirs },
      [
        "root",
        "rute.kwg",
        "a/ 3",
        "a/9.css",
        "a/10.css",
        "a/x.indo",
        "a/b/ 1",
        "a/b/z.indo",
        "kosong/ 0",
      ],
    ],
    [
      "a folded folder hides the ones below it",
      { files, dirs, collapsedDirs: new Set(["a"]) },
      ["root", "rute.kwg", "a/+ 3", "kosong/ 0"],
    ],
    [
      "but not those that are folded themselves",
      { files, dirs, collapsedDirs: new Set(["a", "a/b"]) },
      ["root", "rute.kwg", "a/+ 3", "a/b/+ 1", "kosong/ 0"],
    ],
    [
      "a search looks into folded folders",
      { files, dirs, collapsedDirs: new Set(["a"]), query: "Z" },
      ["root", "a/b/ 1", "a/b/z.indo"],
    ],
    [
      "a folder that matches without a file",
      { files, dirs, query: "kosong" },
      ["root", "kosong/ 0"],
    ],
    [
      "what the editor does not open, also found by its reason",
      {
        skippedFiles: [
          { path: "b.png", reason: "biner" },
          { path: "a", reason: "folder" },
        ],
        query: "biner",
      },
      ["root", "skipped-header", "- b.png"],
    ],
  ])("%s", (_, input, expected) => {
    expect(rows(input)).toEqual(expected);
  });

  test("a large project has a row for every file, and the first of what is not opened", () => {
    const folders = Array.from({ length: 500 }, (_, i) => `d${i}`);
    const files = folders.flatMap((dir) => [`${dir}/a.indo`, `${dir}/b.indo`]);
    const skippedFiles = folders.map((path) => ({ path, reason: "biner" }));
    const { rows, matched, matchedSkipped } = build({ dirs: folders, files, skippedFiles });
    expect([matched, matchedSkipped]).toEqual([1000, 500]);
    expect(rows.filter(({ kind }) => kind === "dir")).toHaveLength(500);
    expect(rows.filter(({ kind }) => kind === "skipped")).toHaveLength(200);
    expect(explorerActiveRowIndex(rows, "d499/b.indo")).toBe(1500);
  });
});
