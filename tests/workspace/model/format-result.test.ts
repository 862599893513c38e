// @test stateless
import { expect, it } from "vitest";
import { normalizeFormatResult } from "../../../src/workspace/model/format-result.ts";

it.each([
  [undefined, "a", "tidak valid"],
  [{ teks: 1 }, "a", "tidak valid"],
  [{ teks: " \n" }, "a", "teks kosong"],
  [{ teks: "x".repeat(8 * 1024 * 1024 + 1) }, "a", "terlalu besar"],
])("an answer of the formatter that is no text is refused", (result, before, message) => {
  expect(normalizeFormatResult(result, before)).toEqual({
    ok: false,
    message: expect.stringContaining(message),
  });
  expect(normalizeFormatResult({ teks: "" }, " ")).toEqual({ ok: true, text: "", changed: true });
});
