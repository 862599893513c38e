/** What a mouse and a whole keyboard ask of the terminal. */
import type { Terminal } from "@xterm/xterm";
import { terminalArrowSequence, touchScrollStep } from "../touch-gestures.ts";

/** A wheel moves by notches, and a touchpad by less at a time. In CSS pixels. */
const LEAST_NOTCH = 50;
const LINES_PER_NOTCH = 3;

export function followDesk(
  host: HTMLElement,
  terminal: Terminal,
  sendKeys: (text: string) => void,
  copy: () => void,
  leave: () => void,
): void {
  let remainderPx = 0;
  terminal.attachCustomWheelEventHandler((event) => {
    const { deltaY, deltaMode, ctrlKey } = event;
    const { applicationCursorKeysMode, mouseTrackingMode } = terminal.modes;
    // The emulator moves its own history, and tells programs that follow the mouse.
    if (terminal.buffer.active.type === "normal" || mouseTrackingMode !== "none") return true;
    if (deltaY === 0 || ctrlKey) return true;
    event.preventDefault();
    const cell = host.clientHeight / terminal.rows;
    const isNotch = deltaMode !== WheelEvent.DOM_DELTA_PIXEL || Math.abs(deltaY) >= LEAST_NOTCH;
    const movement = isNotch ? Math.sign(deltaY) * LINES_PER_NOTCH * cell : deltaY;
    const step = touchScrollStep(isNotch ? 0 : remainderPx, -movement, cell);
    remainderPx = step.remainderPx;
    if (step.lines !== 0) sendKeys(terminalArrowSequence(step.lines, applicationCursorKeysMode));
    return false;
  });
  // Ctrl+C alone is for the program, and so is Tab, which leads on everywhere else.
  window.addEventListener(
    "keydown",
    (event) => {
      if (!event.ctrlKey) return;
      const act =
        event.shiftKey && event.code === "KeyC" ? copy : event.key === "F6" ? leave : undefined;
      if (!act) return;
      event.preventDefault();
      event.stopPropagation();
      act();
    },
    { capture: true },
  );
}
