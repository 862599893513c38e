import { describe, expect, test } from "vitest";
import { HOVER_MAX_CHARS, hoverText } from "../../src/editor/language/hover-text.ts";
import {
  definitionsFrom,
  filterReferences,
  groupReferences,
  referencesFrom,
} from "../../src/editor/language/locations.ts";
import { highlightsFrom, stepOccurrenceIndex } from "../../src/editor/language/occurrences.ts";
import {
  currentSymbolIndex,
  filterSymbols,
  foldingFrom,
  outlineFrom,
} from "../../src/editor/language/outline.ts";
import {
  applyTextEdits,
  diffSummary,
  planWorkspaceEdit,
} from "../../src/editor/language/text-edits.ts";
import type { SuntinganTeks } from "../../src/engine/lsp/protokol.ts";

/** "1:2-1:5" is a range from line 1, character 2, both counted from 0. */
function range(text: string) {
  const [start, end] = text.split("-").map((position) => {
    const [line, character] = position.split(":").map(Number);
    return { line, character };
  });
  return { start, end: end ?? start };
}

const uri = (path: string) => `file:///workspace/${path}`;
const location = (path: string, at: string) => ({ uri: uri(path), range: range(at) });

describe("locations", () => {
  test("are sorted, each once, and counted when they lie outside", () => {
    const found = referencesFrom([
      location("b.indo", "4:2-4:5"),
      location("a.indo", "9:0-9:3"),
      location("a.indo", "2:1-3:3"),
      location("b.indo", "4:2-4:5"),
      { uri: "file:///tmp/a.indo", range: range("0:0-0:1") },
      location("../rahasia", "0:0-0:1"),
      location("", "0:0-0:1"),
      { uri: "https://contoh.id/a.indo", range: range("0:0-0:1") },
      { uri: uri("a.indo"), range: range("-1:0") },
      { range: range("0:0") },
      null,
    ]);
    expect(found).toEqual({
      outside: 4,
      truncated: false,
      items: [
        { path: "a.indo", line: 3, column: 2, endColumn: 2 },
        { path: "a.indo", line: 10, column: 1, endColumn: 4 },
        { path: "b.indo", line: 5, column: 3, endColumn: 6 },
      ],
    });
    expect(groupReferences(found.items).map(({ path, items }) => [path, items.length])).toEqual([
      ["a.indo", 2],
      ["b.indo", 1],
    ]);
    expect(filterReferences(found.items, " B in ")).toEqual([found.items[2]]);
    expect(referencesFrom("bukan daftar").items).toEqual([]);
  });

  test("repetitions after the last one that is taken leave the list whole", () => {
    const three = [0, 1, 2].map((line) => location("a.indo", `${line}:0-${line}:1`));
    expect(referencesFrom([...three, three[0]], 3).truncated).toBe(false);
    expect(referencesFrom([...three, location("a.indo", "9:0-9:1")], 3)).toMatchObject({
      truncated: true,
      items: { length: 3 },
    });
  });

  test.each([
    ["one location", location("a.indo", "1:0-1:2"), 2],
    ["a link", { targetUri: uri("a.indo"), targetRange: range("5:0-9:0") }, 6],
    [
      "a link with the name's own place",
      {
        targetUri: uri("a.indo"),
        targetRange: range("5:0-9:0"),
        targetSelectionRange: range("6:1"),
      },
      7,
    ],
  ])("a definition may be %s", (_name, result, line) => {
    expect(definitionsFrom(result).items[0].line).toBe(line);
    expect(definitionsFrom([result]).items[0].line).toBe(line);
  });
});

describe("hover", () => {
  test.each([
    ["```kawung\ntetap a\n```\nDi **baris** `1`.", "tetap a\n\nDi baris 1."],
    [["a", { value: "**b**" }, null], "a\n\nb"],
    ["## Judul\n####### tujuh\n[teks](x.md) ** a **", "Judul\n####### tujuh\nteks ** a **"],
    ["a\n\n\n\nb\n", "a\n\nb"],
    [undefined, ""],
  ])("%j", (contents, text) => {
    expect(hoverText(contents)).toBe(text);
  });

  test("a long text ends in a note", () => {
    const whole = "a".repeat(HOVER_MAX_CHARS);
    expect(hoverText(whole)).toBe(whole);
    expect(hoverText(`${whole}b`)).toBe(`${whole}\n\n… (info dipotong pada 6000 karakter)`);
  });
});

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

describe("outline", () => {
  const symbol = (name: string, at: string, children: unknown[] = []) => ({
    name,
    kind: 12,
    detail: "()",
    range: range(at),
    selectionRange: range(at.replace(/-.*/, "")),
    children,
  });

  test("symbols stand before those inside them, down to a depth", () => {
    const nested = (depth: number): unknown =>
      symbol(`s${depth}`, "1:0-9:0", depth < 9 ? [nested(depth + 1)] : []);
    const { symbols, truncated } = outlineFrom([nested(0), symbol(" ", "1:0"), null]);
    expect([symbols.map(({ depth }) => depth), truncated]).toEqual([
      [0, 1, 2, 3, 4, 5, 6, 7, 8],
      true,
    ]);
  });

  test("the innermost symbol around the caret is the current one", () => {
    const { symbols } = outlineFrom([
      symbol("kelas", "0:2-9:0", [symbol("metode", "2:4-4:0"), symbol("ambil", "4:4-5:0")]),
      { name: "lama", kind: 99, location: { range: range("11:3-12:0") } },
    ]);
    const names = [1, 3, 5, 7, 11, 13].map(
      (line) => symbols[currentSymbolIndex(symbols, line)]?.name,
    );
    expect(names).toEqual(["kelas", "metode", "ambil", "kelas", undefined, "lama"]);
    expect(symbols[3]).toMatchObject({ kind: 0, line: 12, column: 4, endColumn: 8, endLine: 13 });
    expect(filterSymbols(symbols, "fungsi met").map(({ name }) => name)).toEqual(["metode"]);
  });

  test("folds are whole lines that go down", () => {
    const fold = (startLine: number, endLine: number) => ({ startLine, endLine });
    expect(foldingFrom([fold(4, 6), fold(1, 9), fold(1, 9), fold(3, 3), {}]).folds).toEqual([
      fold(2, 10),
      fold(5, 7),
    ]);
  });
});

test("steps go from occurrence to occurrence, and round at both ends", () => {
  const { items } = highlightsFrom([
    { range: range("5:2-5:5"), kind: 2 },
    { range: range("1:2-1:5"), kind: 3 },
    { range: range("1:2-1:5"), kind: 3 },
    { range: range("1:9-2:5") },
    { range: range("3:0-3:3") },
  ]);
  expect(items.map(({ line, kind }) => [line, kind])).toEqual([
    [2, 3],
    [4, 1],
    [6, 2],
  ]);
  const steps = [
    [1, 1],
    [2, 3],
    [3, 1],
    [6, 4],
    [9, 1],
  ].map(([line, column]) => [
    stepOccurrenceIndex(items, line, column, 1),
    stepOccurrenceIndex(items, line, column, -1),
  ]);
  expect(steps).toEqual([
    [0, 2],
    [1, 2],
    [1, 0],
    [0, 1],
    [0, 2],
  ]);
  expect(stepOccurrenceIndex([], 1, 1, 1)).toBe(-1);
});
