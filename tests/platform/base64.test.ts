/*
 * Checks the base64 helpers against Node's own encoder, against known bytes, and against input
 * that they must refuse.
 */
import { expect, it } from "vitest";
import { base64ToBytes, bytesToBase64, textToBase64 } from "../../src/platform/base64.ts";

it("carries bytes of any length", () => {
  const bytes = Uint8Array.from({ length: 20_000 }, (_, i) => i % 251);
  expect(bytesToBase64(bytes)).toBe(Buffer.from(bytes).toString("base64"));
  expect(base64ToBytes(bytesToBase64(bytes))).toEqual(bytes);
});

it("carries texts as UTF-8", () => {
  expect(textToBase64("é")).toBe("w6k=");
  // A lone surrogate has no UTF-8 form, so it comes out as U+FFFD, the bytes ef bf bd.
  expect([...base64ToBytes(textToBase64("a\ud83d"))]).toEqual([0x61, 0xef, 0xbf, 0xbd]);
});

it("skips white space and refuses what is no base64", () => {
  expect([...base64ToBytes("w6\nk=")]).toEqual([0xc3, 0xa9]);
  expect([...base64ToBytes("YQ==")]).toEqual([0x61]);
  for (const wrong of ["YQ=", "YQ-_"]) expect(() => base64ToBytes(wrong)).toThrow("tidak valid");
});
