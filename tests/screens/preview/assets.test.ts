import { expect, test } from "vitest";
import { fragmentOf, resolvePath } from "../../../src/screens/preview/assets.ts";

test.each([
  ["a/b/c.indo", "x.css?v=3#y", "a/b/x.css"],
  ["a/b/c.indo", "../x%20y.css", "a/x y.css"],
  ["a/b/c.indo", "/x.css", "x.css"],
  ["a/b/c.indo", "./%2E%2E//x", "a/x"],
  ["a/b/c.indo", "../../../x.css", null],
  ["c.indo", "%E0%A4%A", null],
  ["c.indo", "//luar.id/x.css", null],
  ["c.indo", "HTTPS://luar.id/x.css", null],
  ["c.indo", "?x", null],
  ["c.indo", "/", null],
])("in %s the reference %j means %s", (base, reference, path) => {
  expect(resolvePath(base, reference)).toBe(path);
});

test("only plain fragments are kept", () => {
  expect(["a#b-1:%20", "a#", "a#b c", 'a#"', "a"].map(fragmentOf)).toEqual([
    "#b-1:%20",
    "",
    "",
    "",
    "",
  ]);
});
