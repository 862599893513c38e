import { expect, test } from "vitest";
import {
  compareExplorerNames,
  foldExplorerText,
  matchesExplorerQuery,
} from "../../../src/screens/files/explorer-names.ts";

test("names are ordered as people count", () => {
  const names = ["", "-a", "2", "10", "a", "a b", "a-c", "a/b", "bab1", "bab01", "bab2", "bab10"];
  names.push("e", "é", "Readme", "readme", "réadme");
  const shuffled = names.toSorted((a, b) => (a > b ? -1 : 1));
  expect(shuffled.sort(compareExplorerNames)).toEqual(names);
  expect(compareExplorerNames("a01b2", "a1b9")).toBeGreaterThan(0);
});

test.each([
  ["src/app.indo", "SRC ä", true],
  ["src/Édith.indo", "edith", true],
  ["src/app.indo", "src x", false],
  ["src/app.indo", "  ", true],
])("%s matches %j: %s", (text, query, expected) => {
  expect(matchesExplorerQuery(text, query)).toBe(expected);
  expect(foldExplorerText("Édith")).toBe("edith");
});
