// @test stateless
import { describe, expect, test } from "vitest";
import { HOVER_MAX_CHARS, hoverText } from "../../../src/editor/language/hover-text.ts";

describe("hover", () => {
  test.each([
    ["```kawung\ntetap a\n```\nDi **baris** `1`.", "tetap a\n\nDi baris 1."],
    [["a", { value: "**b**" }, null], "a\n\nb"],
    ["## Judul\n####### tujuh\n[teks](x.md) ** a **", "Judul\n####### tujuh\nteks ** a **"],
    ["a\n\n\n\nb\n", "a\n\nb"],
    [undefined, ""],
  ])("%j", (contents, text) => {
    expect(hoverText(contents)).toBe(text);
  });

  test("a long text ends in a note", () => {
    const whole = "a".repeat(HOVER_MAX_CHARS);
    expect(hoverText(whole)).toBe(whole);
    expect(hoverText(`${whole}b`)).toBe(`${whole}\n\n… (info dipotong pada 6000 karakter)`);
  });
});
