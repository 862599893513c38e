// @test stateless
import { describe, expect, test } from "vitest";
import { editorText, storedText } from "../../../src/editor/text/line-ends.ts";

describe("line ends", () => {
  test.each([
    { stored: "a\nb", edited: "a\nc\nb", written: "a\nc\nb" },
    { stored: "a\r\nb\r\n", edited: "a\nc\nb\n", written: "a\r\nc\r\nb\r\n" },
    { stored: "a\r\nb\nc\r\nd", edited: "a\nB\nc\nd", written: "a\r\nB\nc\r\nd" },
    { stored: "a\r\nb\nc\r\nd", edited: "b\nc\nd", written: "b\nc\r\nd" },
    { stored: "a\nb\r\nc", edited: "a\nb\nx\ny\nc", written: "a\nb\r\nx\r\ny\r\nc" },
    { stored: "a\r\nb", edited: "", written: "" },
    { stored: "a\r\r\nb\rc\r", edited: "a␍\nbb␍c␍", written: "a\r\r\nbb\rc\r" },
    { stored: "\ufeffa\r\nb", edited: "c\na\nb", written: "\ufeffc\r\na\r\nb" },
    { stored: "\ufeffa", edited: "", written: "\ufeff" },
  ])("$edited gets back those of $stored", ({ stored, edited, written }) => {
    expect(editorText(stored)).not.toMatch(/[\r\ufeff]/);
    expect(storedText(editorText(stored), stored)).toBe(stored);
    expect(storedText(edited, stored)).toBe(written);
  });
});
