// @test stateless
import { describe, expect, it } from "vitest";
import {
  editShape,
  enforceHistoryBudget,
  type FileHistory,
  nextEditGroup,
  pushHistoryEntry,
  shouldCoalesce,
} from "../../../src/workspace/model/undo-coalescing.ts";

describe("an edit joins the one before", () => {
  it.each([
    ["typing on", "ab", "abc", 700, true],
    ["replacing a letter", "ab", "ax", 700, true],
    ["after a pause", "ab", "abc", 800, false],
    ["a paste", "ab", "abcde", 0, false],
    ["a line break", "ab", "ab\n", 0, false],
    ["deleting after typing", "ab", "a", 0, false],
  ])("%s", (_name, before, after, pause, expected) => {
    // The group begins with one typed letter at time 1000, and each case is a second edit that
    // comes after the given pause.
    const group = nextEditGroup(undefined, editShape("a", "ab"), 1000, false);
    expect(shouldCoalesce(group, editShape(before, after), 1000 + pause, 1)).toBe(expected);
    // With 0 as the last argument even the edits that would have joined stay separate.
    expect(shouldCoalesce(group, editShape(before, after), 1000 + pause, 0)).toBe(false);
  });

  it("but not for longer than five seconds", () => {
    let group = nextEditGroup(undefined, editShape("", "a"), 0, false);
    let now = 0;
    // Each pause of 500 is short enough by itself, so only the age of the group can end this loop.
    // The edit at 4500 still joins, the one at 5000 doesn't, which shows that the time counts from
    // the first edit and not from the latest.
    while (shouldCoalesce(group, editShape("a", "ab"), now + 500, 1)) {
      now += 500;
      group = nextEditGroup(group, editShape("a", "ab"), now, true);
    }
    expect(now).toBe(4500);
  });
});

describe("what is remembered", () => {
  it("has limits, but always the last entry", () => {
    const stack = ["a", "b"];
    // The text is the last entry already, so the answer is false.
    expect(pushHistoryEntry(stack, "b", 2, 10)).toBe(false);
    pushHistoryEntry(stack, "c", 2, 10);
    expect(stack).toEqual(["b", "c"]);
    // Eleven characters are more than the ten allowed. All older entries go, but the newest stays
    // although it is too long by itself.
    pushHistoryEntry(stack, "x".repeat(11), 2, 10);
    expect(stack).toEqual(["x".repeat(11)]);
  });

  it("goes first from the file that was used longest ago, last from the one in use", () => {
    const history = (...undo: string[]): FileHistory => ({ undo, redo: [] });
    const histories = new Map([
      ["2024", history("aaaa", "bb")],
      ["lama", history("cc")],
      ["ini", history("dddd", "ee")],
    ]);
    const use = new Map([
      ["2024", 2],
      ["lama", 1],
      ["ini", 0],
    ]);
    // The texts have 14 characters together. The history of "lama" goes first and leaves 12, then
    // "aaaa" goes and leaves exactly 8. The file in use is spared although its number is the
    // lowest, and a history without entries leaves the map.
    enforceHistoryBudget(histories, use, "ini", 8);
    expect([...histories]).toEqual([
      ["2024", history("bb")],
      ["ini", history("dddd", "ee")],
    ]);
    // Even a budget of 0 leaves the file in use its latest entry.
    enforceHistoryBudget(histories, use, "ini", 0);
    expect([...histories]).toEqual([["ini", history("ee")]]);
  });
});
