/**
 * Some people tap everything twice. Where a press changes what stands under the finger, the second tap
 * would press something that nobody has seen yet: end the session that was just started, or close the
 * question that was just asked.
 */

/** What a click event tells. */
interface Tap {
  /** Milliseconds. */
  timeStamp: number;
  clientX: number;
  clientY: number;
  /** 0 when a key made the click. */
  detail: number;
}

/**
 * How a press belongs to the one before it: not at all, as the second tap of a double tap, or as such a
 * tap on a button that has come under the finger since the first one, which nobody has meant.
 */
export type TapOrder = "single" | "second" | "unseen";

const DOUBLE_TAP_MS = 300;
/** CSS pixels. */
const DOUBLE_TAP_DISTANCE = 24;

let last: { tap: Tap; button: Element } | null = null;

/** To be asked once for every press. */
export function tapOrder(tap: Tap, button: Element): TapOrder {
  const before = last;
  last = { tap, button };
  if (!before || before.tap.detail === 0 || tap.detail === 0) return "single";
  const { timeStamp, clientX: x, clientY: y } = before.tap;
  const distance = Math.hypot(tap.clientX - x, tap.clientY - y);
  if (tap.timeStamp - timeStamp >= DOUBLE_TAP_MS || distance >= DOUBLE_TAP_DISTANCE)
    return "single";
  if (button === before.button) return "second";
  const { left, right, top, bottom } = button.getBoundingClientRect();
  return left <= x && x < right && top <= y && y < bottom ? "unseen" : "second";
}
