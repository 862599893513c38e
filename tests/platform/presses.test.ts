// @test stateless
import { expect, test } from "vitest";
import { tapOrder } from "../../src/platform/presses.ts";

/**
 * Each call makes a new object with the same rectangle, so the second press meets another target
 * at the place of the first.
 */
const button = () =>
  ({ getBoundingClientRect: () => ({ left: 0, right: 40, top: 0, bottom: 40 }) }) as Element;

test.each([
  ["a finger", { detail: 1, pointerType: "touch" }, "unseen"],
  ["a finger that the browser doesn't count", { detail: 0, pointerType: "touch" }, "unseen"],
  ["a key", { detail: 0, pointerType: "" }, "single"],
  ["a key, in a browser that names no finger", { detail: 0 }, "single"],
])("a second press right after the first, by %s, on what has just come there", (_, by, order) => {
  const place = { clientX: 20, clientY: 20 };
  tapOrder({ ...by, ...place, timeStamp: 1000 }, button(), 0);
  // The presses lie 100 ms apart. A finger's second one is `unseen`, while a key's counts as a
  // `single` press of its own.
  expect(tapOrder({ ...by, ...place, timeStamp: 1100 }, button(), 0)).toBe(order);
});
