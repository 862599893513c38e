/*
 * Pins exact scores, so that a change in how matches are weighed shows up at once: whole paths
 * lead, scattered letters come last, null is no match, and an empty word scores 0.
 */
import { expect, test } from "vitest";
import { fuzzyScore } from "../../../src/screens/quick-open/fuzzy-score.ts";

test.each([
  ["src/app.indo", "SRC/app.indo", 7_000_000],
  ["halaman/beranda.indo", "BERANDA.INDO", 5_999_992],
  ["halaman/beranda.indo", "ber", 4_999_983],
  ["halaman/beranda.indo", "hal", 3_999_983],
  ["a/xbx", "b", 2_998_972],
  ["xbx/a", "b", 1_998_972],
  ["a_b", "ab", 1_000_959],
  ["a/b/c", "ac", 829],
  ["É/édith", "edith", 5_999_998],
  ["ab", "abc", null],
  ["ab", "ba", null],
  ["ab", "", 0],
])("%s scores %s with %s", (candidate, word, score) => {
  expect(fuzzyScore(candidate, word)).toBe(score);
});
