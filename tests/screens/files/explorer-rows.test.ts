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

  test("keeps the active file among the first 400", () => {
    const many = Array.from({ length: 401 }, (_, i) => `d/${i}.indo`);
    const result = build({ files: many, activePath: "d/400.indo" });
    expect(result).toMatchObject({ matched: 401, groupCount: 1, truncated: true });
    const shown = result.rows.map(draw);
    expect(shown.slice(-3)).toEqual(["d/398.indo", "d/400.indo", "truncated"]);
    expect(shown).toHaveLength(403);
    expect(explorerActiveRowIndex(result.rows, "d/400.indo")).toBe(401);
    expect(explorerActiveRowIndex(result.rows, "d/399.indo")).toBe(-1);
  });

  test("caps folders and skipped files, and keeps the active file's folder", () => {
    const folders = Array.from({ length: 500 }, (_, i) => `d${i}`);
    const skippedFiles = folders.map((path) => ({ path, reason: "biner" }));
    const input = { dirs: folders, files: ["d499/x"], activePath: "d499/x", skippedFiles };
    const { rows, groupCount, matchedSkipped } = build(input);
    expect([groupCount, matchedSkipped]).toEqual([500, 500]);
    expect(rows.filter(({ kind }) => kind === "dir")).toHaveLength(400);
    expect(rows.filter(({ kind }) => kind === "skipped")).toHaveLength(200);
    expect(rows.map(draw)).toContain("d499/x");
  });
});
