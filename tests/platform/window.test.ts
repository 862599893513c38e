import { expect, test } from "vitest";
import { separateKeyboard } from "../../src/platform/window.ts";

const before = { width: 400, height: 800 };

test.each([
  ["no keyboard", [400, 800, 800, false], [400, 800, 0]],
  ["the keyboard covers the page", [400, 800, 500, true], [400, 800, 300]],
  ["the keyboard shrinks the page", [400, 500, 500, true], [400, 800, 300]],
  ["the browser's own bar moved in", [400, 744, 744, true], [400, 744, 0]],
  ["the page was made lower without a field", [400, 500, 500, false], [400, 500, 0]],
  ["the phone was turned while typing", [800, 400, 180, true], [800, 400, 220]],
] as const)("%s", (_, [width, height, visibleHeight, editing], [w, h, keyboard]) => {
  expect(separateKeyboard(before, { width, height, visibleHeight, editing })).toEqual({
    width: w,
    height: h,
    keyboard,
  });
});
