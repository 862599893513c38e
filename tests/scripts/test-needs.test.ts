// @test stateless
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { readNeeds } from "../bantuan/test-needs.ts";

const folder = mkdtempSync(join(tmpdir(), "needs-"));
afterAll(() => rmSync(folder, { recursive: true }));

function needsOf(text: string): string[] {
  // Every call overwrites the same file, so the needs are read and copied into an array before the
  // next text replaces it.
  const file = join(folder, "a.test.ts");
  writeFileSync(file, text);
  return [...readNeeds(file)];
}

test("a file says in its first line what it needs", () => {
  // The names come back as alone, long although the line has them the other way round.
  expect(needsOf("// @test long alone\nimport {} from 'a';")).toEqual(["alone", "long"]);
  expect(needsOf("// What a user sees.\nimport {} from 'a';")).toEqual([]);
});

// Near misses must throw, not count as a file without needs. In the last row the declaration is
// correct but stands on the second line.
test.each([
  "// @test alnoe",
  "// @test alone, long",
  "// @test",
  "// @tset alone",
  "//@test alone",
  "/** @test alone */",
  "\n// @test alone",
])("%j is refused", (text) => {
  expect(() => needsOf(text)).toThrow("is no declaration");
});
