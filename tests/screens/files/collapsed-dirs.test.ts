import { expect, test } from "vitest";
import {
  type CollapsedDirs,
  followWorkspace,
  toggleDir,
} from "../../../src/screens/files/collapsed-dirs.ts";

test("folded folders open for the file that becomes active, and all in another workspace", () => {
  let state: CollapsedDirs = { rootName: "toko", activePath: "x", dirs: new Set() };
  for (const dir of ["a", "a/b", "c", "d", "d"]) state = toggleDir(state, dir);
  expect([...state.dirs]).toEqual(["a", "a/b", "c"]);
  expect(followWorkspace(state, "toko", "x", null)).toBe(state);
  expect([...followWorkspace(state, "toko", "a/b/z.indo", null).dirs]).toEqual(["c"]);
  expect([...followWorkspace(state, "toko", "x", "a/b/baru").dirs]).toEqual(["c"]);
  expect([...followWorkspace(state, "lain", "x", null).dirs]).toEqual([]);
});
