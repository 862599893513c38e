/*
 * Tests the functions that turn keys, modifiers and typed text into what a shell reads, and the
 * one that puts an exit code into words.
 */
import { describe, expect, test } from "vitest";
import {
  applyStickyModifiers,
  ctrlByte,
  describeTerminalExit,
  isViewportScrollKey,
  type TerminalKey,
  terminalControlSequence,
} from "../../../src/screens/terminal/terminal-keys.ts";

describe("keys", () => {
  // The modifier parameter is 1, plus 2 for Alt and 4 for Ctrl: up with Ctrl gives 5, delete with
  // both gives 7. Escape and Tab have no such parameter, so Alt puts an ESC in front, except that
  // Tab with both stays plain.
  test.each<[TerminalKey, string, string]>([
    ["escape", "", "\x1b"],
    ["escape", "ctrl", "\x1b"],
    ["escape", "ctrl alt", "\x1b\x1b"],
    ["tab", "ctrl alt", "\t"],
    ["tab", "alt", "\x1b\t"],
    ["up", "", "\x1b[A"],
    ["up", "ctrl", "\x1b[1;5A"],
    ["home", "alt", "\x1b[1;3H"],
    ["pageup", "ctrl", "\x1b[5;5~"],
    ["delete", "", "\x1b[3~"],
    ["delete", "ctrl alt", "\x1b[3;7~"],
  ])("%s with «%s» sends %j", (key, held, expected) => {
    const modifiers = { ctrl: held.includes("ctrl"), alt: held.includes("alt") };
    expect(terminalControlSequence(key, modifiers)).toBe(expected);
  });

  test("page keys scroll only without a modifier", () => {
    expect(isViewportScrollKey("pageup", { ctrl: false, alt: false })).toBe(true);
    expect(isViewportScrollKey("pageup", { ctrl: false, alt: true })).toBe(false);
    expect(isViewportScrollKey("up", { ctrl: false, alt: false })).toBe(false);
  });

  // Ctrl keeps the low five bits, so 0x63 and 0x43 both give 3; "?" is special and gives DEL.
  test.each([
    ["c", "\x03"],
    ["C", "\x03"],
    ["[", "\x1b"],
    [" ", "\x00"],
    ["?", "\x7f"],
    ["1", null],
    ["ab", null],
    ["", null],
  ])("Ctrl makes %j of %j", (character, expected) => {
    expect(ctrlByte(character)).toBe(expected);
  });

  test("sticky modifiers change a single character, and Alt any text", () => {
    // Ctrl comes first and makes x 0x18, then Alt puts ESC before it.
    expect(applyStickyModifiers("x", { ctrl: true, alt: true })).toBe("\x1b\x18");
    expect(applyStickyModifiers("ls", { ctrl: true, alt: false })).toBe("ls");
    expect(applyStickyModifiers("1", { ctrl: true, alt: false })).toBe("1");
    expect(applyStickyModifiers("ls", { ctrl: false, alt: true })).toBe("\x1bls");
  });
});

// Codes 129 to 192 are signals, less 128; 128 and 193 lie just outside.
test.each([
  [0, "Sesi berakhir (kode keluar 0)."],
  [128, "Sesi berakhir (kode keluar 128)."],
  [129, "Sesi berakhir oleh sinyal 1."],
  [192, "Sesi berakhir oleh sinyal 64."],
  [193, "Sesi berakhir (kode keluar 193)."],
  [-1, "Sesi berakhir (kode keluar tidak diketahui)."],
])("exit code %i is told as %j", (code, expected) => {
  expect(describeTerminalExit(code)).toBe(expected);
});
