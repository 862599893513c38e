import { expect, test } from "vitest";
import {
  bottomPanelHeight,
  isCompactHeight,
  isSidePanelLayout,
  modalCardMaxHeight,
  sidePanelWidth,
} from "../../src/ui/layout/metrics.ts";

test.each([
  [800, 0, 202, 120, 320],
  [700, 0, 300, 120, 280],
  [800, 300, 146, 60, 225],
  [600, 300, 146, 60, 96],
  [500, 300, 146, 60, 6],
  [400, 300, 146, 60, 0],
  [1200, 0, 146, 120, 440],
])("in a window of %i with a keyboard of %i the bottom panel keeps to its room", (...row) => {
  const [windowHeight, keyboard, reserved, editorMin, expected] = row;
  expect(bottomPanelHeight({ windowHeight, keyboard, reserved, editorMin })).toBe(expected);
});

test("limits of compact windows, side panels and cards", () => {
  expect([479.5, 480, 0, -1, Number.NaN, Infinity].map(isCompactHeight)).toEqual([
    true,
    false,
    false,
    false,
    false,
    false,
  ]);
  expect(isSidePanelLayout(760, 759)).toBe(true);
  expect(isSidePanelLayout(760, 760)).toBe(false);
  expect(isSidePanelLayout(759, 100)).toBe(false);
  expect([760, 900, 1157, 2000].map(sidePanelWidth)).toEqual([320, 342, 440, 440]);
  expect(modalCardMaxHeight(800, 320, 24)).toBe(432);
  expect(modalCardMaxHeight(200, 60, 24)).toBe(96);
});
