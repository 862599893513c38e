/**
 * One finger on the terminal: a drag scrolls and glides on, a long press selects a word and then more,
 * a tap stays what the browser makes of it, so that it opens the keyboard.
 *
 *     resting ──touch──→ pressing ──moves up or down──→ dragging ──let go at speed──→ gliding
 *                           ├──stays──→ selecting
 *                           └──moves sideways──→ resting
 *
 * Whatever else ends leads to resting, and a new touch ends whatever there was.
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

/** Nothing to do, also while a finger moves sideways or a second one is there. */
interface Resting {
  kind: "resting";
}

/** The finger may still mean anything. */
interface Pressing {
  kind: "pressing";
  finger: number;
  startX: number;
  startY: number;
  cell: Cell;
  samples: TouchSample[];
  longPress: ReturnType<typeof setTimeout>;
}

interface Dragging {
  kind: "dragging";
  finger: number;
  cell: Cell;
  lastY: number;
  remainderPx: number;
  samples: TouchSample[];
}

interface Selecting {
  kind: "selecting";
  finger: number;
  /** Linear cell indexes of the pressed word. */
  anchorStart: number;
  anchorEnd: number;
}

interface Gliding {
  kind: "gliding";
  cell: Cell;
  velocityPxPerMs: number;
  remainderPx: number;
  /** When it last moved, in milliseconds. */
  movedAt: number;
  frame: number;
}

const RESTING: Resting = { kind: "resting" };
const SAMPLES_MS = 120;
/** A frame that comes late must not make the text jump. */
const MAX_FRAME_MS = 50;

/** Returns the function that stops a gliding movement. */
export function followTouches(
  host: HTMLElement,
  terminal: Terminal,
  sendKeys: (text: string) => void,
): () => void {
  const gesture = new Gesture(host, terminal, sendKeys);
  const onEnd = (event: TouchEvent) => gesture.onEnd(event);
  host.addEventListener("touchstart", (event) => gesture.onStart(event), { passive: true });
  host.addEventListener("touchmove", (event) => gesture.onMove(event), { passive: false });
  host.addEventListener("touchend", onEnd, { passive: false });
  host.addEventListener("touchcancel", onEnd, { passive: false });
  host.addEventListener("contextmenu", (event) => {
    // With a mouse it is asked for, and has the browser's own copy and paste.
    if (!(event instanceof PointerEvent && event.pointerType === "mouse")) event.preventDefault();
  });
  return () => gesture.stopGlide();
}

class Gesture {
  readonly #host: HTMLElement;
  readonly #terminal: Terminal;
  readonly #sendKeys: (text: string) => void;
  #state: Resting | Pressing | Dragging | Selecting | Gliding = RESTING;

  constructor(host: HTMLElement, terminal: Terminal, sendKeys: (text: string) => void) {
    this.#host = host;
    this.#terminal = terminal;
    this.#sendKeys = sendKeys;
  }

  onStart({ touches }: TouchEvent): void {
    this.#rest();
    if (touches.length === 1) this.#press(touches[0]);
  }

  onMove(event: TouchEvent): void {
    const { touches } = event;
    const state = this.#state;
    if (!("finger" in state) || touches.length !== 1) return;
    const [touch] = touches;
    if (touch.identifier !== state.finger) return;
    if (state.kind === "pressing") this.#leavePress(state, touch);
    else if (state.kind === "dragging") this.#drag(state, touch);
    else this.#extendSelection(state, touch);
    const { kind } = this.#state;
    if (kind === "dragging" || kind === "selecting") event.preventDefault();
  }

  onEnd(event: TouchEvent): void {
    const state = this.#state;
    if (!("finger" in state)) return;
    this.#rest();
    if (state.kind === "pressing") return;
    // Else the browser makes a click of it, which opens the keyboard and drops the selection.
    event.preventDefault();
    if (state.kind === "dragging" && event.type !== "touchcancel") this.#glide(state);
  }

  stopGlide(): void {
    if (this.#state.kind === "gliding") this.#rest();
  }

  // From one state to the next.

  #rest(): void {
    if (this.#state.kind === "pressing") clearTimeout(this.#state.longPress);
    if (this.#state.kind === "gliding") cancelAnimationFrame(this.#state.frame);
    this.#state = RESTING;
  }

  #press({ identifier, clientX, clientY }: Touch): void {
    const state: Pressing = {
      kind: "pressing",
      finger: identifier,
      startX: clientX,
      startY: clientY,
      cell: this.#cellAt(clientX, clientY),
      samples: [{ y: clientY, t: performance.now() }],
      longPress: setTimeout(() => this.#selectWord(state), TOUCH_LONG_PRESS_MS),
    };
    this.#state = state;
  }

  #leavePress({ finger, startX, startY, samples }: Pressing, { clientX, clientY }: Touch): void {
    addSample(samples, clientY);
    const across = Math.abs(clientX - startX);
    const along = clientY - startY;
    if (across <= TOUCH_SCROLL_SLOP_PX && Math.abs(along) <= TOUCH_SCROLL_SLOP_PX) return;
    this.#rest();
    if (Math.abs(along) < across) return;
    const cell = this.#cellAt(clientX, clientY);
    const state: Dragging = {
      kind: "dragging",
      finger,
      cell,
      lastY: clientY,
      remainderPx: 0,
      samples,
    };
    this.#state = state;
    this.#dragBy(state, along - Math.sign(along) * TOUCH_SCROLL_SLOP_PX);
  }

  #selectWord({ finger, cell: { col, bufferRow } }: Pressing): void {
    const terminal = this.#terminal;
    const line = terminal.buffer.active.getLine(bufferRow);
    const cells = Array.from({ length: terminal.cols }, (_, column) => {
      const cell = line?.getCell(column);
      if (cell?.getWidth() === 0) return "";
      return cell?.getChars() || " ";
    });
    const { start, length } = terminalWordRange(cells, col) ?? { start: col, length: 1 };
    const anchorStart = bufferRow * terminal.cols + start;
    const anchorEnd = anchorStart + length - 1;
    this.#state = { kind: "selecting", finger, anchorStart, anchorEnd };
    terminal.select(start, bufferRow, length);
    try {
      navigator.vibrate?.(10);
    } catch {
      // Some devices forbid it.
    }
  }

  #glide({ samples, cell }: Dragging): void {
    const now = performance.now();
    const velocityPxPerMs = touchVelocityPxPerMs(samples, now);
    if (Math.abs(velocityPxPerMs) < TOUCH_MOMENTUM_MIN_VELOCITY_PX_PER_MS) return;
    const state: Gliding = {
      kind: "gliding",
      cell,
      velocityPxPerMs,
      remainderPx: 0,
      movedAt: now,
      frame: requestAnimationFrame(() => this.#glideOn(state)),
    };
    this.#state = state;
  }

  // What happens within a state.

  #drag(state: Dragging, { clientY }: Touch): void {
    addSample(state.samples, clientY);
    this.#dragBy(state, clientY - state.lastY);
    state.lastY = clientY;
  }

  #dragBy(state: Dragging, movementPx: number): void {
    const step = touchScrollStep(state.remainderPx, movementPx, state.cell.cellHeight);
    state.remainderPx = step.remainderPx;
    this.#scroll(step.lines, state.cell);
  }

  #extendSelection({ anchorStart, anchorEnd }: Selecting, { clientX, clientY }: Touch): void {
    const { col, bufferRow } = this.#cellAt(clientX, clientY);
    const { cols } = this.#terminal;
    const run = terminalExtendSelection(anchorStart, anchorEnd, col, bufferRow, cols);
    if (run) this.#terminal.select(run.col, run.row, run.length);
  }

  #glideOn(state: Gliding): void {
    const now = performance.now();
    const elapsed = Math.min(MAX_FRAME_MS, now - state.movedAt);
    const step = touchMomentumStep(state.velocityPxPerMs, elapsed);
    const moved = touchScrollStep(state.remainderPx, step.distancePx, state.cell.cellHeight);
    state.movedAt = now;
    state.velocityPxPerMs = step.velocityPxPerMs;
    state.remainderPx = moved.remainderPx;
    const buffer = this.#terminal.buffer.active;
    const before = buffer.viewportY;
    this.#scroll(moved.lines, state.cell);
    const isAtEnd = moved.lines !== 0 && buffer.type === "normal" && buffer.viewportY === before;
    if (state.velocityPxPerMs === 0 || isAtEnd) this.#state = RESTING;
    else state.frame = requestAnimationFrame(() => this.#glideOn(state));
  }

  /** Full-screen programs have no history; they get the movement as input. */
  #scroll(lines: number, { col, row }: Cell): void {
    if (lines === 0) return;
    const terminal = this.#terminal;
    if (terminal.buffer.active.type === "normal") {
      terminal.scrollLines(lines);
      return;
    }
    const { mouseTrackingMode, applicationCursorKeysMode } = terminal.modes;
    const followsMouse = mouseTrackingMode !== "none" && mouseTrackingMode !== "x10";
    this.#sendKeys(
      followsMouse
        ? terminalWheelSequence(lines, col, row)
        : terminalArrowSequence(lines, applicationCursorKeysMode),
    );
  }

  #cellAt(x: number, y: number): Cell {
    const { cols, rows, buffer } = this.#terminal;
    const screen = this.#host.querySelector(".xterm-screen") ?? this.#host;
    const box = screen.getBoundingClientRect();
    const place = (offset: number, size: number, count: number) =>
      Math.max(0, Math.min(count - 1, Math.floor((offset / size) * count) || 0));
    const row = place(y - box.top, box.height, rows);
    return {
      col: place(x - box.left, box.width, cols),
      row,
      bufferRow: row + buffer.active.viewportY,
      cellHeight: box.height / rows,
    };
  }
}

/** Keeps those that tell the speed at release. */
function addSample(samples: TouchSample[], y: number): void {
  const now = performance.now();
  samples.push({ y, t: now });
  while (samples.length > 2 && now - samples[0].t > SAMPLES_MS) samples.shift();
}
