/**
 * The emulator's cursor blinks by an animation, for which browsers draw the page sixty times a second as long as
 * the keyboard is open. Here the animation stands still, and two steps a second move it on.
 */
import type { Terminal } from "@xterm/xterm";

const HALF_MS = 500;
/** The page's styles let the animation begin there. */
const PLACE = "--cursor-animation";

export function blinkCalmly(host: HTMLElement, terminal: Terminal): void {
  let timer: number | undefined;
  const show = (isSeen: boolean) => {
    host.style.setProperty(PLACE, `${isSeen ? 0 : -HALF_MS}ms`);
    timer = window.setTimeout(show, HALF_MS, !isSeen);
  };
  const restart = () => {
    window.clearTimeout(timer);
    // Without the keyboard it doesn't blink.
    if (document.activeElement === terminal.textarea) show(true);
  };
  // Whoever types sees it all the time.
  terminal.onCursorMove(restart);
  terminal.textarea?.addEventListener("focus", restart);
  terminal.textarea?.addEventListener("blur", restart);
}
