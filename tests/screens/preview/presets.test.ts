import { expect, test } from "vitest";
import { fitPreviewHeight, fitScale } from "../../../src/screens/preview/presets.ts";

test("presets fit into the panel", () => {
  expect([fitScale(360, 200), fitScale(1200, 100), fitScale(360, 400), fitScale(360, 0)]).toEqual([
    200 / 360,
    0.1,
    1,
    1,
  ]);
  expect([300, 500, 0].map((height) => fitPreviewHeight(640, height, 0.5))).toEqual([
    600, 640, 640,
  ]);
});
