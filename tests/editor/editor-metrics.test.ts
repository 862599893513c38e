// @test stateless
import { expect, test } from "vitest";
import {
  caretScrollTarget,
  editorMetrics,
  gutterWidthFor,
  terminalFontSize,
} from "../../src/editor/editor-metrics.ts";

// Scales are held between 0.5 and 2.5, so 3 gives a line of 22 * 2.5 = 55; NaN and negative scales
// count as 1. The style line height stays unscaled at 22.
test.each([
  { size: 14, scale: 1, line: 22, width: 8.4, fontScale: 1, gutter: 60 },
  { size: 14, scale: 1.3, line: 29, width: 10.92, fontScale: 1.3, gutter: 70 },
  { size: 14, scale: 1.25, line: 28, width: 10.5, fontScale: 1.25, gutter: 68 },
  { size: 14, scale: 3, line: 55, width: 21, fontScale: 2.5, gutter: 110 },
  { size: 14, scale: 0.2, line: 11, width: 4.2, fontScale: 0.5, gutter: 43 },
  { size: 14, scale: Number.NaN, line: 22, width: 8.4, fontScale: 1, gutter: 60 },
  { size: 14, scale: -2, line: 22, width: 8.4, fontScale: 1, gutter: 60 },
])("size $size at scale $scale", ({ size, scale, line, width, fontScale, gutter }) => {
  const metrics = editorMetrics(size, scale);
  expect(metrics).toMatchObject({ layoutLineHeight: line, fontScale, styleLineHeight: 22 });
  expect(metrics.charWidth).toBeCloseTo(width, 10);
  // Four digits at 8.4 take 33.6, rounded up to 34, plus 26 that doesn't grow with the scale: 60.
  expect(gutterWidthFor(1234, metrics)).toBe(gutter);
  expect(gutterWidthFor(0, metrics)).toBe(gutterWidthFor(9, metrics));
});

test.each([
  { name: "first line in view", line: 1, height: 20, viewport: 200, offset: 0, target: null },
  { name: "last line in view", line: 9, height: 20, viewport: 200, offset: 10, target: null },
  { name: "partly below the viewport", line: 10, height: 20, viewport: 200, offset: 0, target: 30 },
  { name: "above the viewport", line: 3, height: 20, viewport: 200, offset: 100, target: 30 },
  { name: "viewport below a line", line: 1, height: 20, viewport: 10, offset: 100, target: 20 },
  { name: "no line height", line: 9, height: 0, viewport: 200, offset: 0, target: null },
])("caret: $name", ({ line, height, viewport, offset, target }) => {
  expect(caretScrollTarget(line, height, viewport, offset, 10)).toBe(target);
});

test.each([
  [14, 1, 14],
  [14, 3, 35],
  [16, 2.5, 36],
  [4, 1, 8],
  [13, 1.15, 15],
  [14, Number.POSITIVE_INFINITY, 14],
])("terminal font of size %d at scale %d is %d", (size, scale, expected) => {
  // The scale is limited first, then the rounded size is held between 8 and 36: 16 * 2.5 = 40
  // becomes 36. An infinite scale counts as 1, not as the largest.
  expect(terminalFontSize(size, scale)).toBe(expected);
});
