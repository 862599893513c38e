// @test stateless
import { expect, test } from "vitest";
import {
  deserializeRecent,
  deserializeScopedRecent,
  normalizeRecent,
} from "../../../src/workspace/model/recent-files.ts";

test.each([
  ["", null, []],
  ["[1]", null, []],
  ['{"workspaceName":"","paths":["a"]}', null, []],
  ['{"workspaceName":"w"}', "w", []],
  ['{"workspaceName":"w","paths":["a",1,"","a","b"]}', "w", ["a", "b"]],
])("stored text %j", (text, workspaceName, paths) => {
  // Text of another shape gives no name and no paths. An empty name makes its paths worthless too,
  // while a good name survives missing paths.
  expect(deserializeScopedRecent(text)).toEqual({ workspaceName, paths });
});

test("plain lists", () => {
  expect(deserializeRecent('["a","b","a"]')).toEqual(["a", "b"]);
  expect(deserializeRecent('{"a":1}')).toEqual([]);
  // 1.9 counts as 1, a negative limit keeps nothing, and NaN doesn't cut this list at all.
  expect(normalizeRecent(["a", "b"], 1.9)).toEqual(["a"]);
  expect(normalizeRecent(["a", "b"], Number.NaN)).toEqual(["a", "b"]);
  expect(normalizeRecent(["a", "b"], -1)).toEqual([]);
});
