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

const DOUBLE_TAP_MS = 300;
/** CSS pixels. */
const DOUBLE_TAP_DISTANCE = 24;

let last: Tap | null = null;

/** To be asked once for every press: whether it belongs together with the one before. */
export function isSecondTap(tap: Tap): boolean {
  const before = last;
  last = tap;
  if (!before || before.detail === 0 || tap.detail === 0) return false;
  return (
    tap.timeStamp - before.timeStamp < DOUBLE_TAP_MS &&
    Math.hypot(tap.clientX - before.clientX, tap.clientY - before.clientY) < DOUBLE_TAP_DISTANCE
  );
}
