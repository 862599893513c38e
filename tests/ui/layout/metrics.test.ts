import { expect, test } from "vitest";
import {
  isCompactHeight,
  isSidePanelLayout,
  modalCardMaxHeight,
  sidePanelWidth,
} from "../../../src/ui/layout/metrics.ts";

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
