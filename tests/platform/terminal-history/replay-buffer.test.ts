/*
 * Feeds chunks of terminal output to a replay buffer and compares what it would show again. Two
 * helpers turn text into bytes and back, so a table row reads as input and expected replay.
 * Covered are erasing, the limit on kept bytes, the modes that must survive a loss, and the
 * cutting of a history into pieces.
 */
import { describe, expect, test } from "vitest";
import {
  TerminalReplayBuffer,
  terminalReplayChunks,
} from "../../../src/platform/terminal-history/replay-buffer.ts";

const bytes = (text: string) => Uint8Array.from(text, (unit) => unit.charCodeAt(0));
const textOf = (buffer: TerminalReplayBuffer) => String.fromCharCode(...buffer.snapshot());

function keep(chunks: string[], capacity?: number): TerminalReplayBuffer {
  const buffer = new TerminalReplayBuffer(capacity);
  for (const chunk of chunks) buffer.append(bytes(chunk));
  return buffer;
}

describe("what a program erases from the scrollback is forgotten", () => {
  // At 202 characters the sequence is longer than what is kept of one, so the short `\x1b[3J`
  // stands in for it.
  const long = `\x1b[3${";1".repeat(99)}J`;
  test.each([
    ["full reset", ["ab\x1bccd"], "\x1bccd"],
    ["the last of two", ["a\x1bcb\x1b[3Jc"], "\x1b[3Jc"],
    ["erase of the saved lines", ["ab", "c\x1b[3Jde"], "\x1b[3Jde"],
    ["with further parameters", ["ab\x1b[3;1Jc"], "\x1b[3;1Jc"],
    ["split between chunks", ["ab\x1b", "cde"], "\x1bcde"],
    ["longer than is kept", [`ab${long}c`], "\x1b[3Jc"],
    ["inside a control string, which it ends", ["ab\x1b]0;t\x1bcd"], "\x1bcd"],
    ["after a title ended by BEL", ["ab\x1b]0;t\x07\x1bcd"], "\x1bcd"],
    ["after a title ended by its terminator", ["ab\x1b]0;t\x1b\\\x1bcd"], "\x1bcd"],
  ])("%s", (_, chunks, expected) => {
    expect(textOf(keep(chunks))).toBe(expected);
  });

  test.each([
    "ab\x1b[2J",
    "ab\x1b[J",
    "ab\x1b[03J",
    "ab\x1b[?3J",
    "ab\x1b(cc",
    "ab\x1bPq\x07[3Jc",
    "ab\x1b[3\x1b[0J",
  ])("%j keeps it", (output) => {
    expect(textOf(keep([output]))).toBe(output);
  });

  test("a sequence begun before the history was cleared doesn't count", () => {
    const buffer = keep(["ab\x1b"]);
    buffer.clear();
    expect(buffer.isEmpty).toBe(true);
    buffer.append(bytes("cd"));
    buffer.append(bytes("e"));
    // Had the escape outlived `clear`, the `c` after it would make a full reset and the text would
    // begin with `\x1bc`.
    expect(textOf(buffer)).toBe("cde");
  });
});

describe("capacity", () => {
  // Whole chunks go from the front until at most 10 bytes remain: 6 and 6 leave only the second.
  // After a loss, the rest of a cut line goes too, up to the first line break if there is one,
  // like `gh`.
  test.each([
    ["the oldest chunk goes", ["abcdef", "ghijkl"], "ghijkl"],
    ["a chunk that is too large keeps its end", ["abcdefghijklmnopqrstuvwxy"], "pqrstuvwxy"],
    ["a cut-off line at the front isn't shown", ["abcdef", "gh\nijk"], "ijk"],
    ["a whole history is shown whole", ["a\nb", "c"], "a\nbc"],
  ])("%s", (_, chunks, expected) => {
    expect(textOf(keep(chunks, 10))).toBe(expected);
  });

  // Only modes that differ from their normal state are written in front: in the first row `?25l`
  // returns, but not `?1l` or the bold `1m`.
  test.each([
    ["set", ["\x1b[?1049h\x1b[?1;25l\x1b[1m", "0123456789"], "\x1b[?1049h\x1b[?25l0123456789"],
    ["set and left", ["\x1b[?1049h\x1b[?25l", "\x1b[?1049l\x1b[?25h", "0123456789"], "0123456789"],
    [
      "set, and left by another name for it",
      ["\x1b[?1049h\x1b[?1002h", "\x1b[?1047l\x1b[?1000l", "0123456789"],
      "0123456789",
    ],
    ["set before a full reset", ["\x1b[?1049h\x1bc", "0123456789"], "0123456789"],
    ["cut in two by the loss", ["ab\x1b[?10", "49h3456789"], "\x1b[?1049h3456789"],
    ["set in the line that isn't shown", ["abcdef", "\x1b[?1h\n789"], "\x1b[?1h789"],
    [
      "set before the saved lines were erased",
      ["\x1b[?1049h", "\x1b[3Jab"],
      "\x1b[?1049h\x1b[3Jab",
    ],
  ])("a full-screen program's mode outlives the loss: %s", (_, chunks, expected) => {
    expect(textOf(keep(chunks, 10))).toBe(expected);
  });

  test("hours of single characters take little more memory than their bytes", () => {
    const buffer = new TerminalReplayBuffer();
    for (let i = 0; i < 600_000; i++) buffer.append(Uint8Array.of(46));
    expect(buffer.byteLength).toBeGreaterThan(520_000);
    // The 600,000 bytes overrun the limit of 512 KiB. Fewer than 2000 chunks for what is left
    // means that small appends share one, at 260 bytes or more on average.
    expect(buffer.byteLength).toBeLessThanOrEqual(524_288);
    expect(buffer.chunks.length).toBeLessThan(2000);
  });
});

test("a history is replayed in pieces", () => {
  const sizes = terminalReplayChunks(new Uint8Array(65537)).map(({ length }) => length);
  expect(sizes).toEqual([32768, 32768, 1]);
  expect(terminalReplayChunks(new Uint8Array(0))).toEqual([]);
});
