/**
 * What a test file says it needs, in its first line: "// @test" and some of the words below. One that says
 * nothing gets modules of its own, in a process that it shares.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";

const NEEDS = [
  /** A process of its own: lets the disk of its process fail, or ends it with work under way. */
  "alone",
  /** No new modules: asks functions that remember nothing, and puts nothing in a module's place. */
  "stateless",
  /** No new modules: asks pages in a browser. */
  "browser",
  /** Seconds. */
  "long",
  /** More time than nearly all others. */
  "longest",
] as const;

export type Need = (typeof NEEDS)[number];

/** Whatever looks like a declaration must be one: a file that is misunderstood would pass unseen. */
const DECLARATION = /^(?:\/\/ *@|[/* ]+@test\b).*$/m;

const REPLACES_MODULES = /\bvi\.(?:mock|doMock)\(/;

/** Throws when the file says what nobody knows, or what is not true. */
export function readNeeds(file: string): ReadonlySet<Need> {
  const text = readFileSync(file, "utf8");
  const found = DECLARATION.exec(text);
  if (!found) return new Set();
  const [start, ...words] = found[0].split(" ").slice(1);
  const needs = NEEDS.filter((need) => words.includes(need));
  if (needs.includes("stateless") && REPLACES_MODULES.test(text)) {
    throw new Error(`${file}: who puts something in a module's place is not "stateless".`);
  }
  const isWhole = start === "@test" && words.length > 0 && needs.length === words.length;
  if (found.index === 0 && isWhole) return new Set(needs);
  throw new Error(
    `${file}: "${found[0]}" is no declaration. One stands in the first line, as "// @test" and some of: ${NEEDS.join(", ")}.`,
  );
}

/** Absolute paths. */
export function testFiles(folder: string): string[] {
  return readdirSync(folder, { recursive: true, encoding: "utf8" })
    .filter((name) => /\.test\.tsx?$/.test(name))
    .map((name) => join(folder, name));
}
