// @test stateless
import { describe, expect, test } from "vitest";
import { planReplaceAll } from "../../src/search/replace-plan.ts";
import {
  applyPreserveCase,
  replaceOne,
  STALE_MATCH_MESSAGE,
} from "../../src/search/replacement.ts";
import { findInText } from "../../src/search/search-text.ts";

/**
 * Runs a single text through a whole plan, so these rows test the template together with the
 * search that feeds it.
 */
const replaceAll = (text: string, query: string, replacement: string, options = {}) =>
  planReplaceAll([{ path: "a", text }], { query, regex: true, ...options }, replacement).perFile[0]
    ?.after;

describe("the text that is inserted", () => {
  // In "$<$1>" the name is unknown, so "$<" stays and the $1 inside is still filled in, giving
  // "$<a>". The "^" row gets a third insertion because the text ends in a line break and an empty
  // last line follows it.
  test.each([
    ["ab-cd", "(\\w+)-(\\w+)", "$2-$1", "cd-ab"],
    ["a", "a", "$1 $0 $01 $ $", "$1 $0 $01 $ $"],
    ["a", "(a)", "$10", "a0"],
    ["abc", "b", "[$&$$$`$']", "a[b$ac]c"],
    ["ab", "(?<x>a)(?<y>z)?", "<$<x>$<y>$<z>$<$1>", "<a$<z>$<a>b"],
    ["x\nx\n", "^", "// ", "// x\n// x\n// "],
    ["a\r\n\r\nb", "^\\r?\\n", "", "a\r\nb"],
  ])("%j: %s by %s", (text, query, replacement, expected) => {
    expect(replaceAll(text, query, replacement)).toBe(expected);
  });

  test("literal searches insert literally", () => {
    // With regex off, $& and $1 are plain characters, and the dot in the query matches only a dot.
    expect(replaceAll("a.b", "a.b", "$& $1", { regex: false })).toBe("$& $1");
  });

  // An empty replacement has no first letter to raise and must come back empty.
  test.each([
    ["FOO", "bar", "BAR"],
    ["foo", "Bar", "bar"],
    ["Foo", "bar", "Bar"],
    ["Foo Bar", "baz qux", "Baz qux"],
    ["fooBar", "baz", "baz"],
    ["123", "abc", "abc"],
    ["Foo", "", ""],
  ])("%s makes %s to %s", (matched, replacement, expected) => {
    expect(applyPreserveCase(matched, replacement)).toBe(expected);
  });

  test("one that makes a file grow without end is refused", () => {
    // The input has just 10,000 characters; the limit is about the text that would result.
    expect(() => replaceAll("a".repeat(10_000), "a", "$'")).toThrow("melewati batas 2 MB");
  });
});

describe("replaceOne", () => {
  // The boundary after the group makes a match depend on the character behind it, so a change
  // outside the matched text can invalidate it.
  const options = { query: "(?<a>\\w)\\b", regex: true };
  const [match] = findInText("xy z", options);

  test("uses the groups and surroundings of the text as it is now", () => {
    expect(match && replaceOne("xy z", match, "<$<a>>", options)).toEqual({
      text: "x<y> z",
      start: 1,
      end: 4,
      insertedText: "<y>",
    });
  });

  test.each(["xyz", "x", "xx z"])("refuses a match that %s no longer holds", (text) => {
    // If the search had found nothing, nothing would be thrown and the test would fail, so the
    // guard cannot hide a missing match.
    expect(() => match && replaceOne(text, match, "", options)).toThrow(STALE_MATCH_MESSAGE);
  });
});
