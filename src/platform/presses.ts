/**
 * Which clicks were meant. What stands under a finger can change while it is down: the browser then
 * clicks what has come there, and the user has pressed something else.
 *
 * And some people tap everything twice. Where a press changes what stands under the finger, the second tap
 * would press something that nobody has seen yet: end the session that was just started, or close the
 * question that was just asked.
 */

/** What a click event tells. */
interface Tap {
  /** Milliseconds. */
  timeStamp: number;
  clientX: number;
  clientY: number;
  /** 0 when a key made the click, and in older browsers also when its button has left the focus elsewhere. */
  detail: number;
  /** Empty when a key made the click. Not every browser tells. */
  pointerType?: string;
}

/**
 * How a press belongs to the one before it: not at all, as the second tap of a double tap, or as such a
 * tap on a button that has come under the finger since the first one, which nobody has meant.
 */
export type TapOrder = "single" | "second" | "unseen";

/** Nobody has decided to press what has come up so shortly before, in milliseconds. */
const NOTICE_MS = 250;
const CONTROLS = "button, input, textarea, .modal-outside";

const DOUBLE_TAP_MS = 300;
/** CSS pixels. */
const DOUBLE_TAP_DISTANCE = 24;

let last: { tap: Tap; button: Element } | null = null;
/** Where the last finger came down, and when. */
let down: { control: Element | null; time: number } | null = null;
let isWatching = false;

/** To be called when a control comes up; gives the time for `tapOrder`. */
export function comeUp(): number {
  if (!isWatching) document.addEventListener("pointerdown", follow, { capture: true });
  isWatching = true;
  return performance.now();
}

function follow({ target, timeStamp }: PointerEvent): void {
  const control = target instanceof Element ? target.closest(CONTROLS) : null;
  down = { control, time: timeStamp };
}

/** A finger that comes down beside a control may still mean it, as browsers know, if it was there. */
function isPressed(button: Element, since: number): boolean {
  if (!down) return true;
  return down.control ? down.control === button : down.time - since >= NOTICE_MS;
}

function isByKey({ detail, pointerType }: Tap): boolean {
  return detail === 0 && !pointerType;
}

/** To be asked once for every press. `since` is when the button has come up. */
export function tapOrder(tap: Tap, button: Element, since: number): TapOrder {
  if (!isByKey(tap) && !isPressed(button, since)) return "unseen";
  const before = last;
  last = { tap, button };
  if (!before || isByKey(before.tap) || isByKey(tap)) return "single";
  const { timeStamp, clientX: x, clientY: y } = before.tap;
  const distance = Math.hypot(tap.clientX - x, tap.clientY - y);
  if (tap.timeStamp - timeStamp >= DOUBLE_TAP_MS || distance >= DOUBLE_TAP_DISTANCE)
    return "single";
  if (button === before.button) return "second";
  const { left, right, top, bottom } = button.getBoundingClientRect();
  return left <= x && x < right && top <= y && y < bottom ? "unseen" : "second";
}
