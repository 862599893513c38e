// @test stateless
import { expect, test } from "vitest";
import { classifyPath } from "../../../src/workspace/model/path-class.ts";

test.each([
  ["a/.env.production", "text"],
  [".envrc", "text"],
  ["CMakeLists.txt", "text"],
  ["README", "text"],
  ["readme", "other"],
  ["x/Kartu.KWG", "text"],
  ["LOGO.PNG", "binary"],
  [".bashrc", "other"],
  ["a.b/Procfile", "other"],
  ["a.constructor", "other"],
])("%s is %s", (path, expected) => {
  expect(classifyPath(path, "file")).toBe(expected);
});
