/** Sizes of the editor's text in layout units. The style values are before the system's font scale. */
export type EditorMetrics = {
  readonly styleFontSize: number;
  readonly styleLineHeight: number;
  /** Distance between two lines on the screen. */
  readonly layoutLineHeight: number;
  /** Width of one character of the monospaced font on the screen. */
  readonly charWidth: number;
  readonly fontScale: number;
};

const MIN_FONT_SCALE = 0.5;
const MAX_FONT_SCALE = 2.5;
const LINE_HEIGHT_RATIO = 1.6;
const CHAR_WIDTH_RATIO = 0.6;
/** Room beside the line number for the diagnostics mark and the margins. */
const GUTTER_MARGIN = 26;
const MIN_TERMINAL_FONT_SIZE = 8;
const MAX_TERMINAL_FONT_SIZE = 36;

export function clampFontScale(scale: number | undefined): number {
  if (scale === undefined || !Number.isFinite(scale) || scale <= 0) return 1;
  return Math.min(Math.max(scale, MIN_FONT_SCALE), MAX_FONT_SCALE);
}

export function editorMetrics(
  fontSize: number,
  systemFontScale: number | undefined,
): EditorMetrics {
  const fontScale = clampFontScale(systemFontScale);
  const styleLineHeight = Math.round(fontSize * LINE_HEIGHT_RATIO);
  return {
    styleFontSize: fontSize,
    styleLineHeight,
    layoutLineHeight: Math.round(styleLineHeight * fontScale),
    charWidth: fontSize * CHAR_WIDTH_RATIO * fontScale,
    fontScale,
  };
}

export function gutterWidthFor(lineCount: number, metrics: EditorMetrics): number {
  const digits = String(Math.max(1, lineCount)).length;
  return Math.ceil(digits * metrics.charWidth) + GUTTER_MARGIN;
}

/**
 * The scroll offset that brings the caret's line into view with one line of context, or `null`
 * when it is in view. `line` counts from 1.
 */
export function caretScrollTarget(
  line: number,
  lineHeight: number,
  viewportHeight: number,
  scrollOffset: number,
  topPadding: number,
): number | null {
  if (lineHeight <= 0 || viewportHeight <= 0) return null;
  const top = topPadding + Math.max(0, line - 1) * lineHeight;
  const bottom = top + lineHeight;
  if (top < scrollOffset) return Math.max(0, top - lineHeight, bottom - viewportHeight);
  if (bottom > scrollOffset + viewportHeight) {
    return Math.min(bottom + lineHeight - viewportHeight, top);
  }
  return null;
}

export function terminalFontSize(fontSize: number, systemFontScale: number | undefined): number {
  const size = Math.round(fontSize * clampFontScale(systemFontScale));
  return Math.min(Math.max(size, MIN_TERMINAL_FONT_SIZE), MAX_TERMINAL_FONT_SIZE);
}
