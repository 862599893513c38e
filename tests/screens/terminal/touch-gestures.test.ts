/*
 * Tests the sums behind touch: scrolling with its momentum, selecting by word, and the sequences
 * that scrolling sends to a program.
 */
import { describe, expect, test } from "vitest";
import {
  terminalArrowSequence,
  terminalExtendSelection,
  terminalWheelSequence,
  terminalWordRange,
  touchMomentumStep,
  touchScrollStep,
  touchVelocityPxPerMs,
} from "../../../src/screens/terminal/touch-gestures.ts";

describe("touch", () => {
  test("movement becomes whole lines and keeps the rest", () => {
    // Rest and movement are added, then whole lines taken out: 0 + 25 gives 2 lines and 5 px, 5 -
    // 12 = -7 gives none, and -7 - 5 = -12 gives one the other way.
    expect(touchScrollStep(0, 25, 10)).toEqual({ lines: -2, remainderPx: 5 });
    expect(touchScrollStep(5, -12, 10)).toEqual({ lines: 0, remainderPx: -7 });
    expect(touchScrollStep(-7, -5, 10)).toEqual({ lines: 1, remainderPx: -2 });
    expect(touchScrollStep(3, 25, 0)).toEqual({ lines: 0, remainderPx: 0 });
  });

  test("a finger that rested before its release starts no momentum", () => {
    const samples = [0, 40, 80].map((t) => ({ y: t * 1.25, t }));
    // 100 px in 80 ms make 1.25. At 150 the last sample is 70 ms old and counts as rest; -10 px
    // per ms is capped at -4.
    expect(touchVelocityPxPerMs(samples, 100)).toBe(1.25);
    expect(touchVelocityPxPerMs(samples, 150)).toBe(0);
    const fast = [
      { y: 0, t: 0 },
      { y: -100, t: 10 },
    ];
    expect(touchVelocityPxPerMs(fast, 10)).toBe(-4);
  });

  test("momentum decays and ends", () => {
    const { distancePx, velocityPxPerMs } = touchMomentumStep(1, 300);
    // Speed falls to exp(-1) = 0.368 here, and the distance is 300 × (1 - 0.368).
    expect(distancePx).toBeCloseTo(189.6, 1);
    expect(velocityPxPerMs).toBeCloseTo(0.368, 3);
    expect(touchMomentumStep(0.01, 16)).toEqual({ distancePx: 0, velocityPxPerMs: 0 });
  });

  test("a word reaches to the next separator, over wide characters", () => {
    const cells = ["l", "s", " ", "/", "文", "", "a"];
    // The empty cell 5 is the second half of the wide character, so it belongs to the word.
    expect(terminalWordRange(cells, 5)).toEqual({ start: 3, length: 4 });
    expect(terminalWordRange(cells, 2)).toBeNull();
    expect(terminalWordRange(cells, 7)).toBeNull();
  });

  test("a selection runs from the pressed word to the finger, both ways", () => {
    // Both ends count: 2 to 14 is 13 cells, and 10 to 80 across the row break is 71.
    expect(terminalExtendSelection(10, 14, 2, 0, 80)).toEqual({ col: 2, row: 0, length: 13 });
    expect(terminalExtendSelection(10, 14, 0, 1, 80)).toEqual({ col: 10, row: 0, length: 71 });
    expect(terminalExtendSelection(10, 14, 0, 1, 0)).toBeNull();
  });

  test("a fling never floods a program with keys", () => {
    // Cells count from 1 in the report; one call sends at most 10 wheel steps or 20 arrows.
    expect(terminalWheelSequence(-3, 4, 9)).toBe("\x1b[<64;5;10M".repeat(3));
    expect(terminalWheelSequence(25, 0, 0)).toBe("\x1b[<65;1;1M".repeat(10));
    expect(terminalArrowSequence(2, true)).toBe("\x1bOB\x1bOB");
    expect(terminalArrowSequence(-30, false)).toBe("\x1b[A".repeat(20));
  });
});
