// @test stateless
import { expect, test } from "vitest";
import {
  isKawungPath,
  isRunnablePath,
  languageOf,
  packForId,
} from "../../../src/workspace/model/language-packs.ts";

test.each([
  ["src/App.INDO", "Kawung"],
  ["komponen/Kartu.kwg", "Kawung"],
  ["index.htm", "HTML"],
  [".md", "Markdown"],
  ["a.b/Makefile", "Teks"],
  ["data.yaml", "Teks"],
  ["arsip.json.", "Teks"],
])("%s is %s", (path, language) => {
  expect(languageOf(path)).toBe(language);
});

test("components are sources that do not run", () => {
  expect([isKawungPath("komponen/Kartu.KWG"), isRunnablePath("komponen/Kartu.KWG")]).toEqual([
    true,
    false,
  ]);
  expect(isRunnablePath("main.Indo")).toBe(true);
  expect(isKawungPath("indo")).toBe(false);
});

test("an unknown pack id means the language of the IDE", () => {
  expect([packForId("css").id, packForId("cobol").id]).toEqual(["css", "kawung"]);
});
