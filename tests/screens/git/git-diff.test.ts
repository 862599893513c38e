import { expect, test } from "vitest";
import { parseDiffLines } from "../../../src/screens/git/git-diff.ts";

test.each([
  ["@@ -1 +1 @@ fungsi", "hunk"],
  ["+baru", "add"],
  ["-lama", "del"],
  ["+++ b/x", "meta"],
  ["--- a/x", "meta"],
  ["+++i;", "context"],
  ["--- ", "meta"],
  ["---", "context"],
  ["similarity index 90%", "meta"],
  ["Binary files a/x and b/x differ", "meta"],
  ["\\ No newline at end of file", "context"],
  ["", "context"],
])("diff line %j is %s", (text, kind) => {
  expect(parseDiffLines(`${text}\r\n`).lines).toEqual([{ kind, text }]);
});

test.each([
  ["", 0, false],
  [" x\n".repeat(600), 600, false],
  [" x\n".repeat(601), 600, true],
  [`${" x\n".repeat(600)}\n`, 600, true],
  [`${" x\n".repeat(599)} x`, 600, false],
])("the cap on diff lines, case %#", (text, count, truncated) => {
  const diff = parseDiffLines(text);
  expect([diff.lines.length, diff.truncated]).toEqual([count, truncated]);
});
