import { describe, expect, it, vi } from "vitest";
import {
  applyModifier,
  backspace,
  insertText,
  type LineEditResult,
  moveCursor,
  wordLeft,
  wordRight,
} from "../../../src/screens/console/line-editing.ts";

/** "a[b]c": the text "abc" with "b" selected; "a|b": a cursor. Reversed selections: "a]b[c". */
function read(marked: string) {
  const start = marked.search(/[[|]/);
  const end = marked.includes("|") ? start : marked.indexOf("]");
  const text = marked.replace(/[[\]|]/g, "");
  return { text, start: start > end ? start - 1 : start, end: end > start ? end - 1 : end };
}

/** The line as it stands after the result, or what else is to be done. */
function show(marked: string, result: LineEditResult): string {
  if (result.kind !== "cursor" && result.kind !== "edit") return result.kind;
  const text = result.kind === "edit" ? result.text : read(marked).text;
  expect(result.end).toBe(result.start);
  return `${text.slice(0, result.start)}|${text.slice(result.start)}`;
}

describe("moving", () => {
  it.each([
    ["left", "ab|c", "a|bc"],
    ["left", "|ab", "|ab"],
    ["left", "a[b]c", "a|bc"],
    ["right", "a]b[c", "ab|c"],
    ["left", "a👩‍🏫|b", "a|👩‍🏫b"],
    ["right", "|é!", "é|!"],
    ["right", "ab|", "ab|"],
    ["word-left", "kwg run halaman/beranda.indo|", "kwg run |halaman/beranda.indo"],
    ["word-left", "kwg  |run", "|kwg  run"],
    ["word-right", "kwg| lisensi periksa", "kwg lisensi| periksa"],
    ["home", "a[b]", "|ab"],
    ["end", "|ab", "ab|"],
  ] as const)("%s on %s", (direction, line, expected) => {
    expect(show(line, moveCursor(read(line), direction))).toBe(expected);
  });

  it("leaves a character whole in browsers that tell only its units", () => {
    vi.stubGlobal("Intl", {});
    const ends = (["left", "right"] as const).map((direction) =>
      show("a👩|👩b", moveCursor(read("a👩|👩b"), direction)),
    );
    vi.unstubAllGlobals();
    expect([...ends, show("|a", moveCursor(read("|a"), "left"))]).toEqual([
      "a|👩👩b",
      "a👩👩|b",
      "|a",
    ]);
  });

  it("clamps positions", () => {
    const text = "kwg lisensi";
    expect([
      wordLeft(text, 99),
      wordLeft(text, -1),
      wordRight(text, -1),
      wordRight(text, 99),
    ]).toEqual([4, 0, 3, 11]);
    expect([wordLeft(" ; ", 3), wordRight(" ; ", 0)]).toEqual([0, 3]);
  });
});

describe("keys with Ctrl and Alt", () => {
  it.each([
    ["ctrl", "A", "ab|c", "|abc"],
    ["ctrl", "e", "a|bc", "abc|"],
    ["ctrl", "b", "ab cd|", "ab |cd"],
    ["ctrl", "f", "|ab cd", "ab| cd"],
    ["ctrl", "u", "kwg lisensi |periksa", "|periksa"],
    ["ctrl", "u", "a[b]c", "|bc"],
    ["ctrl", "k", "a[b]c", "a|"],
    ["ctrl", "w", "kwg lisensi periksa|", "kwg lisensi |"],
    ["ctrl", "w", "ab  |", "|"],
    ["ctrl", "d", "a|👍🏽b", "a|b"],
    ["ctrl", "d", "a[bc]d", "a|d"],
    ["ctrl", "d", "ab|", "none"],
    ["ctrl", "x", "ab|", "none"],
    ["ctrl", "l", "ab|", "clear"],
    ["ctrl", "c", "ab|", "cancel"],
    ["alt", "b", "ab cd|", "ab |cd"],
    ["alt", "f", "ab| cd", "ab cd|"],
    ["alt", "d", "kwg| lisensi periksa", "kwg| periksa"],
    ["alt", "d", "ab|", "ab|"],
    ["alt", "c", "ab|", "none"],
  ])("%s %s on %s", (modifier, key, line, expected) => {
    const modifiers = { ctrl: modifier === "ctrl", alt: modifier === "alt" };
    expect(show(line, applyModifier(key, read(line), modifiers, false))).toBe(expected);
  });

  it("lets Ctrl win over Alt, and stops what runs", () => {
    const line = read("a|b cd");
    expect(applyModifier("d", line, { ctrl: true, alt: true }, false)).toMatchObject({
      text: "a cd",
    });
    expect(applyModifier("c", line, { ctrl: true, alt: false }, true)).toEqual({ kind: "abort" });
  });

  it("deletes backwards and inserts over a selection", () => {
    const none = { ctrl: false, alt: false };
    const alt = { ctrl: false, alt: true };
    expect(show("ab|", backspace(read("ab|"), none))).toBe("none");
    expect(show("a]b[c", backspace(read("a]b[c"), none))).toBe("a|c");
    expect(show("a b/c |d", backspace(read("a b/c |d"), alt))).toBe("a |d");
    expect(show("a[b]c", insertText(read("a[b]c"), "/"))).toBe("a/|c");
  });
});
