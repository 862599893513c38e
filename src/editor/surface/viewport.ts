/** Which part of the text is in view, and how a caret gets there. */

import { createStore } from "../../platform/store.ts";
import { caretScrollTarget, type EditorMetrics } from "../editor-metrics.ts";
import type { LineRange } from "./text-window.ts";

/** Blocks count from 0; both belong to the range. */
export interface BlockRange {
  readonly first: number;
  readonly last: number;
}

/** Where a caret is drawn. */
export interface CaretPlace {
  /** Counts from 1. */
  readonly line: number;
  /** Characters of the monospaced font before it. */
  readonly columns: number;
}

/** Lines that are drawn, and drawn anew, together. */
export const HIGHLIGHT_BLOCK_LINES = 10;
export const TOP_PADDING = 10;
export const SIDE_PADDING = 13;

/** Lines drawn beyond those in view: a fling may be so many ahead of the next frame. */
const LINES_AHEAD = 50;
/** A surface stands still when it has not scrolled for so long. */
const REST_MS = 80;
/** The longest that the two taps of a double tap lie apart. */
const DOUBLE_TAP_MS = 300;
/** Before the surface has been measured. */
const FIRST_HEIGHT = 800;
/** Of the height above a line that was jumped to. */
const JUMP_PLACE = 0.25;

export class Viewport {
  readonly blocks;
  /** Called when the surface has come to rest, and at the touch that may stop it. */
  onRest: () => void = () => {};
  /** Called while it scrolls. */
  onScroll: () => void = () => {};
  /** Called when the surface or its lines have got another height. */
  onHeight: () => void = () => {};
  #metrics: EditorMetrics;
  #gutterWidth = 0;
  #scroller: HTMLElement | null = null;
  /** Where the surface is, or will be when the current change has been drawn. */
  #top = 0;
  #left = 0;
  /** Where it was seen last. To ask it would lay out the page. */
  #seen = { top: 0, left: 0 };
  #width = 0;
  #height = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #wanted: { readonly caret: CaretPlace; readonly columns: number } | null = null;
  /** Runs after a finger has touched the text: its second tap is meant for what stands there now. */
  #tap: ReturnType<typeof setTimeout> | undefined;
  #isJump = false;
  /** None until a finger may scroll, so that files open and letters appear at once. */
  #linesAhead = 0;

  constructor(metrics: EditorMetrics) {
    this.#metrics = metrics;
    this.blocks = createStore<BlockRange>(this.#blocksInView());
  }

  /** Returns the function that ends it. */
  attach(scroller: HTMLElement): () => void {
    this.#scroller = scroller;
    const sizes = new ResizeObserver(() => this.#measure(scroller));
    sizes.observe(scroller);
    const ended = new AbortController();
    const options = { signal: ended.signal, passive: true };
    scroller.addEventListener("scroll", () => this.#onScroll(scroller), options);
    scroller.addEventListener("pointerdown", () => this.#drawAhead(), options);
    return () => {
      sizes.disconnect();
      ended.abort();
      clearTimeout(this.#timer);
      clearTimeout(this.#tap);
      this.#scroller = null;
    };
  }

  setLook(metrics: EditorMetrics, gutterWidth: number): void {
    const isOtherHeight = metrics.layoutLineHeight !== this.#metrics.layoutLineHeight;
    this.#metrics = metrics;
    this.#gutterWidth = gutterWidth;
    this.#update();
    if (isOtherHeight) this.onHeight();
  }

  /**
   * Another text takes the surface, at the place where the line of its caret is in view. The start of the lines is,
   * too: whoever has long lines would else find a part of one, or nothing.
   */
  open(caret: CaretPlace): void {
    this.#top = 0;
    this.#left = 0;
    this.#isJump = false;
    this.#wanted = null;
    this.#endTap();
    this.#turnTo(caret, 0);
    this.showCaret(caret, false, 0);
  }

  linesInView(): LineRange {
    const height = this.#metrics.layoutLineHeight;
    const first = Math.max(1, Math.floor((this.#top - TOP_PADDING) / height) + 1);
    return { first, last: first + Math.ceil((this.#height || FIRST_HEIGHT) / height) };
  }

  scrollLines(lines: number): void {
    const scroller = this.#scroller;
    if (!scroller) return;
    scroller.scrollBy({ top: lines * this.#metrics.layoutLineHeight, behavior: "instant" });
    this.#onScroll(scroller);
  }

  /**
   * Once the change that moved the caret has been drawn, since the surface may have to grow first. After
   * a jump its line comes into the upper third, with what follows it. `columns` behind the caret come into
   * view with it, as far as there is room; with none of them, only its line does.
   */
  showCaret(caret: CaretPlace, isJump: boolean, columns = 1): void {
    queueMicrotask(() => this.#showWanted());
    // Whoever jumps to a place while the file opens wants all of it, also when its height is known only then.
    this.#wanted = { caret, columns: Math.max(columns, this.#wanted?.columns ?? 0) };
    this.#isJump ||= isJump;
  }

  #showWanted(): void {
    const isMeasured = this.#width > 0;
    if (!this.#wanted || !isMeasured || (this.#tap !== undefined && !this.#isJump)) return;
    const { caret, columns } = this.#wanted;
    this.#turnTo(caret, columns);
    this.#wanted = null;
    const [top, left] = [this.#top, this.#left];
    if (top === this.#seen.top && left === this.#seen.left) return;
    this.#seen = { top, left };
    this.#scroller?.scrollTo({ top, left, behavior: "instant" });
  }

  /** What is drawn from here on is for the place that shows the caret. */
  #turnTo({ line, columns: columnsBefore }: CaretPlace, columns: number): void {
    const { layoutLineHeight, charWidth } = this.#metrics;
    const isSideways = this.#isJump || columns > 0;
    let top = caretScrollTarget(line, layoutLineHeight, this.#height, this.#top, TOP_PADDING);
    if (this.#isJump && top !== null) {
      top = Math.max(0, (line - 1) * layoutLineHeight - this.#height * JUMP_PLACE);
    }
    // A file that has just opened has no height yet, and is asked again with the first one.
    if (this.#height > 0) this.#isJump = false;
    this.#top = top ?? this.#top;
    if (isSideways) {
      const x = this.#gutterWidth + SIDE_PADDING + columnsBefore * charWidth;
      const end = x + Math.max(1, columns) * charWidth;
      this.#left = caretScrollLeft({ x, end }, charWidth, this.#width, this.#left);
    }
    this.#linesAhead = 0;
    this.#update();
  }

  #onScroll({ scrollTop, scrollLeft }: HTMLElement): void {
    this.#seen = { top: scrollTop, left: scrollLeft };
    if (scrollTop === this.#top && scrollLeft === this.#left) return;
    // Whoever scrolls has seen enough of what he tapped on.
    if (this.#tap !== undefined) this.#wanted = null;
    this.#top = scrollTop;
    this.#left = scrollLeft;
    this.#linesAhead = LINES_AHEAD;
    this.#update();
    this.onScroll();
    this.#restLater();
  }

  /** A touch may be the start of a fling; it also ends one, and may then be a tap on a line. */
  #drawAhead(): void {
    this.#linesAhead = LINES_AHEAD;
    this.#update();
    this.onRest();
    clearTimeout(this.#tap);
    this.#tap = setTimeout(() => {
      this.#endTap();
      this.#showWanted();
    }, DOUBLE_TAP_MS);
  }

  #endTap(): void {
    clearTimeout(this.#tap);
    this.#tap = undefined;
  }

  #measure({ clientWidth, clientHeight }: HTMLElement): void {
    const isOtherHeight = clientHeight !== this.#height;
    this.#width = clientWidth;
    this.#height = clientHeight;
    if (!isOtherHeight) return;
    this.#update();
    this.onHeight();
    this.#restLater();
  }

  #restLater(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.onRest(), REST_MS);
  }

  #update(): void {
    const { first, last } = this.blocks.get();
    const next = this.#blocksInView();
    if (next.first !== first || next.last !== last) this.blocks.set(next);
  }

  #blocksInView(): BlockRange {
    const { first, last } = this.linesInView();
    const blockOf = (line: number) => Math.floor((line - 1) / HIGHLIGHT_BLOCK_LINES);
    return {
      first: Math.max(0, blockOf(first - this.#linesAhead)),
      last: blockOf(last + this.#linesAhead),
    };
  }
}

/**
 * Back to the start of the lines whenever the caret is in view there. A browser that follows the caret
 * stops with it at the very edge, and would hide all that stands before it.
 */
function caretScrollLeft(
  { x, end }: { x: number; end: number },
  charWidth: number,
  width: number,
  left: number,
): number {
  const isAtEdge = left > 0 && x < left + charWidth;
  if (width === 0 || (!isAtEdge && end <= left + width)) return left;
  if (end <= width) return 0;
  return Math.max(0, Math.min(x - charWidth, Math.max(x - width / 2, end - width)));
}
