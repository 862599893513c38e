/**
 * One finger on the terminal: a drag scrolls and glides on, a long press selects a word and then more,
 * a tap stays what the browser makes of it, so that it opens the keyboard.
 */
import type { Terminal } from "@xterm/xterm";
import {
  TOUCH_LONG_PRESS_MS,
  TOUCH_MOMENTUM_MIN_VELOCITY_PX_PER_MS,
  TOUCH_SCROLL_SLOP_PX,
  type TouchSample,
  terminalArrowSequence,
  terminalExtendSelection,
  terminalWheelSequence,
  terminalWordRange,
  touchMomentumStep,
  touchScrollStep,
  touchVelocityPxPerMs,
} from "../touch-gestures.ts";

interface Cell {
  col: number;
  /** In the visible part. */
  row: number;
  bufferRow: number;
  /** CSS pixels. */
  cellHeight: number;
}

interface Gesture {
  id: number;
  /** "ignore": a sideways movement. */
  mode: "pending" | "scroll" | "select" | "ignore";
  startX: number;
  startY: number;
  lastY: number;
  remainderPx: number;
  samples: TouchSample[];
  cell: Cell;
  /** Linear cell indexes of the pressed word. */
  anchorStart: number;
  anchorEnd: number;
  longPress: ReturnType<typeof setTimeout>;
}

const SAMPLES_MS = 120;
/** A frame that comes late must not make the text jump. */
const MAX_FRAME_MS = 50;

/** Returns the function that stops a gliding movement. */
export function followTouches(
  host: HTMLElement,
  terminal: Terminal,
  sendKeys: (text: string) => void,
): () => void {
  let gesture: Gesture | null = null;
  let glide: number | null = null;

  const stopGlide = () => {
    if (glide !== null) cancelAnimationFrame(glide);
    glide = null;
  };

  const cellAt = (x: number, y: number): Cell => {
    const { cols, rows } = terminal;
    const box = (host.querySelector(".xterm-screen") ?? host).getBoundingClientRect();
    const place = (offset: number, size: number, count: number) =>
      Math.max(0, Math.min(count - 1, Math.floor((offset / size) * count) || 0));
    const row = place(y - box.top, box.height, rows);
    return {
      col: place(x - box.left, box.width, cols),
      row,
      bufferRow: row + terminal.buffer.active.viewportY,
      cellHeight: box.height / rows,
    };
  };

  /** Full-screen programs have no history; they get the movement as input. */
  const scroll = (lines: number, { col, row }: Cell) => {
    if (lines === 0) return;
    if (terminal.buffer.active.type === "normal") {
      terminal.scrollLines(lines);
      return;
    }
    const { mouseTrackingMode, applicationCursorKeysMode } = terminal.modes;
    const followsMouse = mouseTrackingMode !== "none" && mouseTrackingMode !== "x10";
    sendKeys(
      followsMouse
        ? terminalWheelSequence(lines, col, row)
        : terminalArrowSequence(lines, applicationCursorKeysMode),
    );
  };

  const dragBy = (active: Gesture, movementPx: number) => {
    const step = touchScrollStep(active.remainderPx, movementPx, active.cell.cellHeight);
    active.remainderPx = step.remainderPx;
    scroll(step.lines, active.cell);
  };

  const startGlide = (startVelocity: number, cell: Cell) => {
    let velocity = startVelocity;
    let remainder = 0;
    let last = performance.now();
    const advance = () => {
      const now = performance.now();
      const step = touchMomentumStep(velocity, Math.min(MAX_FRAME_MS, now - last));
      const moved = touchScrollStep(remainder, step.distancePx, cell.cellHeight);
      last = now;
      velocity = step.velocityPxPerMs;
      remainder = moved.remainderPx;
      const buffer = terminal.buffer.active;
      const before = buffer.viewportY;
      scroll(moved.lines, cell);
      const isAtEnd = moved.lines !== 0 && buffer.type === "normal" && buffer.viewportY === before;
      glide = velocity === 0 || isAtEnd ? null : requestAnimationFrame(advance);
    };
    glide = requestAnimationFrame(advance);
  };

  const selectWord = (active: Gesture) => {
    active.mode = "select";
    const { col, bufferRow } = active.cell;
    const line = terminal.buffer.active.getLine(bufferRow);
    const cells = Array.from({ length: terminal.cols }, (_, column) => {
      const cell = line?.getCell(column);
      if (cell?.getWidth() === 0) return "";
      return cell?.getChars() || " ";
    });
    const { start, length } = terminalWordRange(cells, col) ?? { start: col, length: 1 };
    active.anchorStart = bufferRow * terminal.cols + start;
    active.anchorEnd = active.anchorStart + length - 1;
    terminal.select(start, bufferRow, length);
    try {
      navigator.vibrate?.(10);
    } catch {
      // Some devices forbid it.
    }
  };

  const end = () => {
    if (gesture) clearTimeout(gesture.longPress);
    gesture = null;
  };

  const start = (event: TouchEvent) => {
    stopGlide();
    end();
    const [touch] = event.touches;
    if (!touch || event.touches.length !== 1) return;
    const { identifier: id, clientX, clientY } = touch;
    const started: Gesture = {
      id,
      mode: "pending",
      startX: clientX,
      startY: clientY,
      lastY: clientY,
      remainderPx: 0,
      samples: [{ y: clientY, t: performance.now() }],
      cell: cellAt(clientX, clientY),
      anchorStart: 0,
      anchorEnd: 0,
      longPress: setTimeout(() => {
        if (started.mode === "pending") selectWord(started);
      }, TOUCH_LONG_PRESS_MS),
    };
    gesture = started;
  };

  const move = (event: TouchEvent) => {
    const [touch] = event.touches;
    if (!gesture || !touch || event.touches.length !== 1 || touch.identifier !== gesture.id) return;
    const { clientX: x, clientY: y } = touch;
    const now = performance.now();
    gesture.samples.push({ y, t: now });
    while (gesture.samples.length > 2 && now - (gesture.samples[0]?.t ?? now) > SAMPLES_MS) {
      gesture.samples.shift();
    }
    if (gesture.mode === "pending") {
      const across = Math.abs(x - gesture.startX);
      const along = y - gesture.startY;
      if (across <= TOUCH_SCROLL_SLOP_PX && Math.abs(along) <= TOUCH_SCROLL_SLOP_PX) return;
      clearTimeout(gesture.longPress);
      if (Math.abs(along) < across) {
        gesture.mode = "ignore";
        return;
      }
      gesture.mode = "scroll";
      gesture.cell = cellAt(x, y);
      dragBy(gesture, along - Math.sign(along) * TOUCH_SCROLL_SLOP_PX);
    } else if (gesture.mode === "scroll") {
      dragBy(gesture, y - gesture.lastY);
    } else if (gesture.mode === "select") {
      const { col, bufferRow } = cellAt(x, y);
      const { anchorStart, anchorEnd } = gesture;
      const { cols } = terminal;
      const run = terminalExtendSelection(anchorStart, anchorEnd, col, bufferRow, cols);
      if (run) terminal.select(run.col, run.row, run.length);
    } else {
      return;
    }
    gesture.lastY = y;
    event.preventDefault();
  };

  const release = (event: TouchEvent) => {
    const released = gesture;
    end();
    if (released?.mode !== "scroll" && released?.mode !== "select") return;
    // Else the browser makes a click of it, which opens the keyboard and drops the selection.
    event.preventDefault();
    if (released.mode === "select" || event.type === "touchcancel") return;
    const velocity = touchVelocityPxPerMs(released.samples, performance.now());
    if (Math.abs(velocity) >= TOUCH_MOMENTUM_MIN_VELOCITY_PX_PER_MS)
      startGlide(velocity, released.cell);
  };

  host.addEventListener("touchstart", start, { passive: true });
  host.addEventListener("touchmove", move, { passive: false });
  host.addEventListener("touchend", release, { passive: false });
  host.addEventListener("touchcancel", release, { passive: false });
  host.addEventListener("contextmenu", (event) => event.preventDefault());
  return stopGlide;
}
