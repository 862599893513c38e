/**
 * What a finger on the terminal means: lines to scroll, momentum, words to select, keys for
 * full-screen programs.
 *
 * Lines are negative towards older output. A linear cell index is the buffer row times the number of
 * columns plus the column.
 */

export interface ScrollStep {
  lines: number;
  /** Movement that doesn't make a whole line yet. */
  remainderPx: number;
}

export interface TouchSample {
  /** CSS pixels. */
  y: number;
  /** Milliseconds. */
  t: number;
}

export interface MomentumStep {
  distancePx: number;
  velocityPxPerMs: number;
}

export interface WordRange {
  start: number;
  length: number;
}

/** A run of cells that continues across rows. */
export interface CellRun {
  col: number;
  row: number;
  length: number;
}

/** So far a finger moves, in CSS pixels, before its touch is more than a tap. */
export const TOUCH_SCROLL_SLOP_PX = 8;
export const TOUCH_LONG_PRESS_MS = 450;
/** The least speed at release that lets the text glide on. */
export const TOUCH_MOMENTUM_MIN_VELOCITY_PX_PER_MS = 0.15;

const MOMENTUM_DECAY_MS = 300;
/** Slower than this the text stands still. */
const MOMENTUM_END_PX_PER_MS = 0.02;
/** These end a word; so does an empty cell. */
const WORD_SEPARATORS = " \t()[]{}<>'\"`|;";

export function touchScrollStep(
  remainderPx: number,
  movementPx: number,
  cellHeightPx: number,
): ScrollStep {
  if (!(cellHeightPx > 0 && Number.isFinite(cellHeightPx)) || !Number.isFinite(movementPx)) {
    return { lines: 0, remainderPx: 0 };
  }
  const total = (Number.isFinite(remainderPx) ? remainderPx : 0) + movementPx;
  const cells = Math.trunc(total / cellHeightPx);
  return { lines: 0 - cells, remainderPx: total - cells * cellHeightPx };
}

/** The speed at release; 0 when the finger rested before. Samples come oldest first. */
export function touchVelocityPxPerMs(samples: readonly TouchSample[], now: number): number {
  const first = samples.find(({ t }) => now - t <= 100);
  const last = samples[samples.length - 1];
  if (!first || !last || last.t - first.t < 1) return 0;
  return Math.max(-4, Math.min(4, (last.y - first.y) / (last.t - first.t)));
}

/** The distance is the one covered while the speed decays, not the first speed times the time. */
export function touchMomentumStep(velocityPxPerMs: number, elapsedMs: number): MomentumStep {
  const moves =
    Number.isFinite(velocityPxPerMs) && Math.abs(velocityPxPerMs) >= MOMENTUM_END_PX_PER_MS;
  if (!moves || !Number.isFinite(elapsedMs) || elapsedMs <= 0) {
    return { distancePx: 0, velocityPxPerMs: 0 };
  }
  const decay = Math.exp(-elapsedMs / MOMENTUM_DECAY_MS);
  const next = velocityPxPerMs * decay;
  return {
    distancePx: velocityPxPerMs * MOMENTUM_DECAY_MS * (1 - decay),
    velocityPxPerMs: Math.abs(next) < MOMENTUM_END_PX_PER_MS ? 0 : next,
  };
}

/**
 * The word around a column. A cell is its characters, "" for the second half of a wide character and
 * " " when empty. Paths are one word; brackets, quotes, "|" and ";" end one.
 */
export function terminalWordRange(
  cells: readonly string[] | null | undefined,
  column: number,
): WordRange | null {
  const pressed = cells?.[column];
  if (!cells || pressed === undefined || isSeparator(pressed)) return null;
  let start = column;
  let end = column + 1;
  while (start > 0 && !isSeparator(cells[start - 1] ?? " ")) start--;
  while (end < cells.length && !isSeparator(cells[end] ?? " ")) end++;
  return { start, length: end - start };
}

function isSeparator(cell: string): boolean {
  return cell !== "" && WORD_SEPARATORS.includes(cell.charAt(0));
}

/** From the anchors, which are linear cell indexes, to the cell under the finger; all included. */
export function terminalExtendSelection(
  anchorStart: number,
  anchorEnd: number,
  column: number,
  bufferRow: number,
  columns: number,
): CellRun | null {
  if (!(columns >= 1 && Number.isFinite(columns))) return null;
  const current = bufferRow * columns + column;
  const start = Math.min(anchorStart, current);
  const end = Math.max(anchorEnd, current);
  return { col: start % columns, row: Math.floor(start / columns), length: end - start + 1 };
}

/** Mouse-wheel reports for a program that follows the mouse; column and row count from 0. */
export function terminalWheelSequence(lines: number, column: number, row: number): string {
  const report = `\x1b[<${lines < 0 ? 64 : 65};${column + 1};${row + 1}M`;
  return report.repeat(Math.min(10, Math.abs(lines)));
}

/** Arrow keys for a program that doesn't. */
export function terminalArrowSequence(lines: number, applicationCursorKeys: boolean): string {
  const key = `\x1b${applicationCursorKeys ? "O" : "["}${lines < 0 ? "A" : "B"}`;
  return key.repeat(Math.min(20, Math.abs(lines)));
}
