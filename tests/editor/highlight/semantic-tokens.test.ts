// @test stateless
import { expect, test } from "vitest";
import {
  decodeSemantic,
  mergeSemanticTokens,
  reuseSemanticSpans,
  type SemanticSpan,
} from "../../../src/editor/highlight/semantic-tokens.ts";
import { TIPE_TOKEN } from "../../../src/engine/lsp/leksikon.ts";
import { tokenSemantikPenuh } from "../../../src/engine/lsp/token-semantik.ts";

test("spans of the language server lie over the line's own colours", () => {
  const show = (line: string, language: string, spans: SemanticSpan[], state?: "blockComment") =>
    mergeSemanticTokens(line, language, spans, state).map(({ text, type }) => `${type}:${text}`);
  const name: SemanticSpan = { start: 6, length: 5, type: "variable" };
  const merged = ["keyword:tetap", "plain: ", "variable:nilai", "plain: = ", "number:1"];
  expect(show("tetap nilai = 1", "Kawung", [name])).toEqual(merged);
  const ignored: SemanticSpan[] = [
    { start: 40, length: 2, type: "tag" },
    { start: 7, length: 2, type: "tag" },
  ];
  expect(show("tetap nilai = 1", "Kawung", [...ignored, name])).toEqual(merged);
  expect(
    show("x */ a b", "JavaScript", [{ start: 5, length: 1, type: "key" }], "blockComment"),
  ).toEqual(["comment:x */", "plain: ", "key:a", "plain: b"]);
  expect(show("1 2", "JavaScript", [{ start: 1, length: 1, type: "number" }])).toEqual([
    "number:1 2",
  ]);
});

test("the language server's answer becomes spans of the lines", () => {
  const lines = ["fungsi sapa(nama) {", "", "  kembalikan nama dan 1;", "}"];
  const spans = decodeSemantic(tokenSemantikPenuh(lines.join("\n")).data, TIPE_TOKEN);
  const read = ([line, list]: [number, readonly SemanticSpan[]]) => [
    line,
    list.map(({ start, length, type }) => `${type}:${lines[line].slice(start, start + length)}`),
  ];
  expect([...spans].map(read)).toEqual([
    [0, ["keyword:fungsi", "key:sapa", "variable:nama"]],
    [2, ["keyword:kembalikan", "variable:nama", "keyword:dan", "number:1"]],
  ]);
});

test("a type that the editor has no colour for leaves a gap", () => {
  const spans = decodeSemantic([0, 1, 2, 0, 0, 0, 3, 4, 1, 0, 0, 5, 1, 9, 0], ["label", "class"]);
  expect([...spans]).toEqual([[0, [{ start: 4, length: 4, type: "variable" }]]]);
});

test("unchanged lines keep their lists", () => {
  const spans = (length: number) => decodeSemantic([0, 0, 1, 0, 0, 1, 0, length, 0, 0], ["class"]);
  const old = spans(1);
  expect(reuseSemanticSpans(old, spans(1))).toBe(old);
  const changed = reuseSemanticSpans(old, spans(2));
  expect(changed).toEqual(spans(2));
  expect([changed.get(0) === old.get(0), changed.get(1) === old.get(1)]).toEqual([true, false]);
  expect(reuseSemanticSpans(old, decodeSemantic([], [])).size).toBe(0);
});
