import { beforeEach, expect, test, vi } from "vitest";
import {
  deserializeRecent,
  deserializeScopedRecent,
  normalizeRecent,
} from "../../../src/workspace/model/recent-files.ts";

vi.mock("react", () => ({
  useMemo: (make: () => unknown) => make(),
  useSyncExternalStore: (_: unknown, read: () => unknown) => read(),
}));

const storage = { get: vi.fn(), set: vi.fn(), remove: vi.fn() };
vi.mock("../../../src/platform/key-value.ts", () => ({ keyValue: storage }));

/** A device that keeps one text and answers late. */
let stored: string | null;
beforeEach(() => {
  const late = () => new Promise((resolve) => setTimeout(resolve));
  storage.get.mockReset().mockImplementation(async () => {
    await late();
    return stored;
  });
  storage.set.mockReset().mockImplementation(async (_, text) => {
    stored = text;
  });
  storage.remove.mockReset().mockImplementation(async () => {
    stored = null;
  });
});

test.each([
  ["", null, []],
  ["[1]", null, []],
  ['{"workspaceName":"","paths":["a"]}', null, []],
  ['{"workspaceName":"w"}', "w", []],
  ['{"workspaceName":"w","paths":["a",1,"","a","b"]}', "w", ["a", "b"]],
])("stored text %j", (text, workspaceName, paths) => {
  expect(deserializeScopedRecent(text)).toEqual({ workspaceName, paths });
});

test("plain lists", () => {
  expect(deserializeRecent('["a","b","a"]')).toEqual(["a", "b"]);
  expect(deserializeRecent('{"a":1}')).toEqual([]);
  expect(normalizeRecent(["a", "b"], 1.9)).toEqual(["a"]);
  expect(normalizeRecent(["a", "b"], Number.NaN)).toEqual(["a", "b"]);
  expect(normalizeRecent(["a", "b"], -1)).toEqual([]);
});
