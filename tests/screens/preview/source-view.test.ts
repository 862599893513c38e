/*
 * Pins both sides of the limit: 60,000 characters stay whole, one more is cut to 60,000 while
 * total still says 60,001.
 */
import { expect, test } from "vitest";
import { truncatePreviewSource } from "../../../src/screens/preview/source-view.ts";

test("the source view cuts behind 60,000 characters", () => {
  expect(truncatePreviewSource("x".repeat(60_000)).truncated).toBe(false);
  const { text, truncated, total } = truncatePreviewSource("x".repeat(60_001));
  expect([text.length, truncated, total]).toEqual([60_000, true, 60_001]);
});
