import { describe, expect, test } from "vitest";
import {
  limitPasteText,
  MAX_PASTE_CHARS,
  parseTerminalWebMessage,
  utf8Decode,
} from "../../../src/screens/terminal/web-messages.ts";

describe("messages from the page", () => {
  const size = { type: "ready", rows: 24, cols: 80 };
  const result = { type: "search-result", index: 0, total: 3, capped: false };
  test.each([
    [{ ...size, extra: 1 }, size],
    [
      { ...size, rows: 1000.5 },
      { ...size, rows: 1000 },
    ],
    [
      { type: "input", data: "" },
      { type: "input", data: "" },
    ],
    [
      { type: "input", data: "bHM=" },
      { type: "input", data: "bHM=" },
    ],
    [{ ...result, capped: undefined }, result],
    [
      { ...result, index: -1 },
      { ...result, index: -1 },
    ],
    [
      { ...result, index: -1, total: 0 },
      { ...result, index: -1, total: 0 },
    ],
    [
      { type: "scroll-state", linesFromBottom: 6000 },
      { type: "scroll-state", linesFromBottom: 6000 },
    ],
    [
      { type: "selection", text: "ab" },
      { type: "selection", text: "ab", truncated: false },
    ],
    [
      { type: "selection", text: "a".repeat(65537) },
      { type: "selection", text: "a".repeat(65536), truncated: true },
    ],
  ])("%j is taken", (message, expected) => {
    expect(parseTerminalWebMessage(JSON.stringify(message))).toStrictEqual(expected);
  });

  test.each([
    null,
    [],
    42,
    { type: "output", data: "" },
    { ...size, rows: "24" },
    { ...size, rows: 0.5 },
    { ...size, cols: 1001 },
    { type: "input", data: "abc" },
    { type: "input", data: "YQ==YQ==" },
    { type: "input", data: "YWJ\n" },
    { type: "input" },
    { ...result, total: 0 },
    { ...result, index: 3 },
    { ...result, index: -2 },
    { ...result, total: 1001 },
    { type: "scroll-state", linesFromBottom: 6001 },
    { type: "scroll-state", linesFromBottom: 2.5 },
  ])("%j is refused", (message) => {
    expect(parseTerminalWebMessage(JSON.stringify(message))).toBeNull();
  });

  test("only texts of bounded length are examined", () => {
    const message = JSON.stringify(size);
    expect(parseTerminalWebMessage(message.padEnd(300_000))).toEqual(size);
    expect(parseTerminalWebMessage(message.padEnd(300_001))).toBeNull();
    for (const raw of ["", "{", size, undefined]) expect(parseTerminalWebMessage(raw)).toBeNull();
  });
});

test.each([
  ["E2 82 AC", "€"],
  ["F0 9F 98 80", "😀"],
  ["C0 80", "\ufffd\ufffd"],
  ["ED A0 80", "\ufffd\ufffd\ufffd"],
  ["F4 90 80 80", "\ufffd\ufffd\ufffd\ufffd"],
  ["41 E2 82", "A\ufffd"],
  ["E2 41 42", "\ufffdAB"],
  ["FF 41", "\ufffdA"],
])("the bytes %s are read as %j", (hex, expected) => {
  const bytes = Uint8Array.from(hex.split(" "), (byte) => Number.parseInt(byte, 16));
  expect(utf8Decode(bytes)).toBe(expected);
});

test("a pasted text is cut between characters", () => {
  const full = "a".repeat(MAX_PASTE_CHARS);
  expect(limitPasteText(full)).toEqual({ text: full, truncated: false });
  expect(limitPasteText(`${full}b`)).toEqual({ text: full, truncated: true });
  expect(limitPasteText(`${full.slice(1)}😀`).text).toBe(full.slice(1));
});
