/*
 * Pins how byte counts are worded: 1024 per step, decimal commas, and TB as the last unit.
 */
import { expect, test } from "vitest";
import { formatBytes } from "../../src/platform/numbers.ts";

test.each([
  [1023, "1023 byte"],
  [10 * 1024 + 100, "10,1 KB"],
  [1024 * 1024 - 1, "1.024 KB"],
  [1.5 * 1024 ** 4, "1,5 TB"],
  [1024 ** 5, "1.024 TB"],
])("%d bytes are %s", (bytes, text) => expect(formatBytes(bytes)).toBe(text));
