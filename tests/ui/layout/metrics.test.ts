import { expect, test } from "vitest";
import {
  isCompactHeight,
  isSidePanelLayout,
  modalCardMaxHeight,
  sidePanelWidth,
} from "../../../src/ui/layout/metrics.ts";

test("a phone held sideways is compact, a window that is not measured yet is not", () => {
  expect([360, 640, 0].map(isCompactHeight)).toEqual([true, false, false]);
});

test("a side panel stands only in a wide window, and leaves most of it to the editor", () => {
  expect(isSidePanelLayout(915, 412)).toBe(true);
  expect(isSidePanelLayout(640, 360)).toBe(false);
  expect(isSidePanelLayout(800, 1280)).toBe(false);
  for (const width of [760, 915, 1280, 2000]) expect(sidePanelWidth(width)).toBeLessThan(width / 2);
});

test("a card fits between the status bar and the keyboard, and never vanishes", () => {
  expect(modalCardMaxHeight(800, 320, 24)).toBeLessThan(800 - 320 - 24);
  expect(modalCardMaxHeight(200, 190, 24)).toBeGreaterThan(0);
});
