/*
 * Tests how tabs are numbered and replaced, and which sequence closes a session's output.
 */
import { expect, test } from "vitest";
import {
  activeTabAfterClose,
  nextTerminalTabTitle,
  terminalEndSequence,
} from "../../../src/screens/terminal/tab-rules.ts";

test("tabs take the lowest free number and make way for a neighbour", () => {
  expect(nextTerminalTabTitle([])).toBe("Sesi 1");
  expect(nextTerminalTabTitle(["Sesi 1", "Sesi 3"])).toBe("Sesi 2");
  // The arguments are the ids, the closed tab and the active one. The right neighbour follows, or
  // the left one at the end.
  expect(activeTabAfterClose([1, 2, 3], 2, 2)).toBe(3);
  expect(activeTabAfterClose([1, 2, 3], 3, 3)).toBe(2);
  expect(activeTabAfterClose([1, 2, 3], 1, 3)).toBe(3);
  expect(activeTabAfterClose([1], 1, 1)).toBeNull();
});

test.each([
  // To leave a screen that the terminal isn't in would put the cursor on old text.
  ["$ ls\r\n", ""],
  ["\x1b[?1049h\x1b[?1004;2004h\x1b[?25l", "\x1b[?25h\x1b[?2004l\x1b[?1004l\x1b[?1049l"],
  ["\x1b[?1049h\x1b[?1004h\x1b[?1004l\x1b[?1049l\x1b[?7l", "\x1b[?7h"],
])("the end of a session takes back what is still on after %j", (output, undone) => {
  const sequence = terminalEndSequence("habis", new TextEncoder().encode(output));
  // CAN aborts a sequence that the output left unfinished; then the modes are undone, the last one
  // set first.
  expect(sequence).toBe(`\x18${undone}\x1b[!p\r\n\x1b[2m— habis —\x1b[0m\r\n`);
});
