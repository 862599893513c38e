// @test stateless
import { expect, test } from "vitest";
import { isHeavyDir, isUnderHeavyDir } from "../../../src/workspace/model/heavy-dirs.ts";

test("heavy folders", () => {
  expect([isHeavyDir("src/dist"), isHeavyDir("dist/src")]).toEqual([true, false]);
  expect([".git", ".git/x", "src/.git/config"].map(isUnderHeavyDir)).toEqual([false, true, true]);
});
