// @test stateless
import { describe, expect, test } from "vitest";
import {
  currentSymbolIndex,
  filterSymbols,
  foldingFrom,
  outlineFrom,
} from "../../../src/editor/language/outline.ts";
import { range } from "./ranges.ts";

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
