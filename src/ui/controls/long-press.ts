/**
 * A press that is held. It ends when the finger moves, opens no context menu of the browser, and is
 * followed by no tap: what it has opened may lie under the finger that still has to go up. A mouse has its right
 * button for it.
 */
import {
  type MouseEvent,
  type PointerEvent as PressEvent,
  type SyntheticEvent,
  useEffect,
  useRef,
  useState,
} from "react";

const LONG_PRESS_MS = 350;
/** CSS pixels that a resting finger may wander. */
const MOVE_TOLERANCE = 10;

/** Handlers for an element around whatever is held. */
export function useLongPress(onLongPress: () => void) {
  const latest = useRef(onLongPress);
  useEffect(() => {
    latest.current = onLongPress;
  });
  const [press] = useState(() => new Press(() => latest.current()));
  useEffect(() => press.cancel, [press]);
  return press.handlers;
}

class Press {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private start = { x: 0, y: 0 };
  /** The finger that was held long enough is still down. */
  private held = false;
  private readonly onHeld: () => void;

  constructor(onHeld: () => void) {
    this.onHeld = onHeld;
  }

  readonly cancel = () => clearTimeout(this.timer);

  readonly handlers = {
    onPointerDown: ({ isPrimary, button, clientX, clientY }: PressEvent) => {
      this.cancel();
      this.held = false;
      if (!isPrimary || button !== 0) return;
      this.start = { x: clientX, y: clientY };
      this.timer = setTimeout(() => {
        this.held = true;
        this.onHeld();
      }, LONG_PRESS_MS);
    },
    onPointerMove: ({ clientX, clientY }: PressEvent) => {
      const moved = Math.hypot(clientX - this.start.x, clientY - this.start.y);
      if (moved > MOVE_TOLERANCE) this.cancel();
    },
    onPointerUp: this.cancel,
    /** The browser has begun to scroll. */
    onPointerCancel: this.cancel,
    onContextMenu: (event: MouseEvent) => {
      event.preventDefault();
      const { nativeEvent } = event;
      if (nativeEvent instanceof PointerEvent && nativeEvent.pointerType === "mouse") this.onHeld();
    },
    /** Without this the browser would tap what lies there now, unless the finger has scrolled. */
    onTouchEnd: (event: SyntheticEvent) => {
      if (this.takeHeld() && event.cancelable) event.preventDefault();
    },
    onClickCapture: (event: SyntheticEvent) => {
      if (this.takeHeld()) event.stopPropagation();
    },
  };

  private takeHeld(): boolean {
    const { held } = this;
    this.held = false;
    return held;
  }
}
