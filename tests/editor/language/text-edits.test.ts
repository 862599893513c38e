// @test stateless
import { describe, expect, test } from "vitest";
import {
  applyTextEdits,
  diffSummary,
  planWorkspaceEdit,
} from "../../../src/editor/language/text-edits.ts";
import type { SuntinganTeks } from "../../../src/engine/lsp/protokol.ts";
import { range, uri } from "./ranges.ts";

describe("edits", () => {
  const edits = (...list: [string, string][]): SuntinganTeks[] =>
    list.map(([at, newText]) => ({ range: range(at), newText }));

  test.each([
    ["touching", "abcdef", edits(["0:2-0:4", "Y"], ["0:0-0:2", "X"]), "XYef"],
    ["overlapping", "abcdef", edits(["0:0-0:3", ""], ["0:2-0:5", ""]), null],
    ["two insertions at one place", "ab", edits(["0:1", "1"], ["0:1", "2"]), "a12b"],
    ["an insertion before a replacement", "abc", edits(["0:1-0:2", "B"], ["0:1", "<"]), "a<Bc"],
    ["behind the line's end", "ab\ncd", edits(["0:9", "!"]), "ab!\ncd"],
    ["behind the last line", "ab", edits(["1:0", "!"]), null],
    ["over lines", "ab\ncd\nef", edits(["0:1-2:1", "-"]), "a-f"],
    ["backwards", "abc", edits(["0:2-0:1", ""]), null],
  ])("%s", (_name, text, list, result) => {
    expect(applyTextEdits(text, list)).toBe(result);
  });

  test("a plan holds whole texts, or nothing when one file does not fit", () => {
    const files = new Map([
      ["b.indo", "satu"],
      ["a.indo", "satu"],
    ]);
    const read = (path: string) => files.get(path) ?? null;
    const changes = {
      [uri("b.indo")]: edits(["0:0-0:4", "dua"]),
      [uri("a.indo")]: edits(["0:4", "!"], ["0:0", ">"]),
      "file:///tmp/c": edits(["0:0", ""], ["0:0", ""]),
    };
    expect(planWorkspaceEdit({ changes }, read)).toEqual({
      skippedOutside: 2,
      changes: [
        { path: "a.indo", before: "satu", after: ">satu!", editCount: 2 },
        { path: "b.indo", before: "satu", after: "dua", editCount: 1 },
      ],
    });
    expect(planWorkspaceEdit(null, read)).toEqual({ changes: [], skippedOutside: 0 });
    const same = { [uri("a.indo")]: edits(["0:0-0:4", "satu"]) };
    expect(planWorkspaceEdit({ changes: same }, read)).toMatchObject({ changes: [] });
    for (const [path, at, error] of [
      ["hilang.indo", "0:0", "Berkas hilang.indo tidak ada di workspace editor."],
      ["a.indo", "7:0", "Edit bahasa untuk a.indo tidak valid terhadap isi terkini."],
    ]) {
      const plan = planWorkspaceEdit(
        { changes: { ...changes, [uri(path)]: edits([at, "x"]) } },
        read,
      );
      expect(plan).toEqual({ error: expect.stringContaining(error) });
    }
  });

  test("the summary shows the first lines that differ", () => {
    const before = "a\nb\nc\nd";
    expect(diffSummary({ path: "", before, after: "a\n  B\nc\nd\ne" })).toEqual([
      "- 2: b",
      "+ 2: B",
      "+ 5: e",
    ]);
    expect(diffSummary({ path: "", before, after: `x\n${before}` })).toHaveLength(6);
  });
});
