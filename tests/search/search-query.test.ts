// @test stateless
import { describe, expect, test } from "vitest";
import { dangerousPatternError } from "../../src/search/pattern-guard.ts";
import { certainPart, compileSearch } from "../../src/search/search-query.ts";

describe("compileSearch", () => {
  test.each([
    ["an empty query", "", {}, "Kata pencarian tidak boleh kosong. Ketik teks yang ingin dicari."],
    ["a long one", "x".repeat(1001), {}, /\(1001 karakter, maksimal 1000\)/],
    ["a broken pattern", "(a", { regex: true }, /^Pola regex tidak valid: .*Periksa tanda kurung/],
    // What is put around the pattern for whole words would make this one valid.
    [
      "a broken one for whole words",
      "a)|(b",
      { regex: true, wholeWord: true },
      /^Pola regex tidak valid/,
    ],
    ["a slow one", "(a+)+", { regex: true }, /berpotensi sangat lambat/],
  ])("refuses %s", (_, query, flags, error) => {
    const result = compileSearch({ query, ...flags });
    // An accepted query turns into null, which toMatch refuses, so a row cannot pass by accident.
    expect(result.ok ? null : result.error).toMatch(error);
  });

  test("never refuses literal text of the longest length", () => {
    // Five characters times 200 is exactly the limit of 1000. The same text would be refused as a
    // regex, but in a literal search nothing in it repeats.
    expect(compileSearch({ query: "(a+)+".repeat(200) }).ok).toBe(true);
  });

  // Refused are neighbouring repeats that can share characters, repeats within repeats, repeated
  // alternatives that overlap or may be empty, and a count above 10000.
  test.each([
    ".*.*",
    "\\d+\\d*",
    "[a-z]+[a-z]+",
    "[^]*[^]*",
    "(a+)+",
    "(a?)*",
    "(a|aa)+",
    "(?:x|)+",
    "((a)+)+",
    "(a+){2}",
    "(a{2,3})+",
    "a{10001}",
    "(?<n>a+)+",
    "😀+😀+",
  ])("the guard refuses %s", (pattern) => expect(dangerousPatternError(pattern)).not.toBeNull());

  // A fixed x between the repeats, an outer "?" that does not repeat, a fixed inner count or
  // escaped brackets take away the ambiguity.
  test.each([
    ".*x.*",
    "(a+)?",
    "(ab)+",
    "(a|b)+",
    "(a{2})+",
    "a{10000}",
    "a{20000,}",
    "\\(+a+\\)+",
  ])("the guard lets %s pass", (pattern) => expect(dangerousPatternError(pattern)).toBeNull());
});

test.each([
  ["stok kopi", "stok kopi"],
  ["é", undefined],
  ["naïve.kata", "ve.kata"],
])("%s is in no file without %s", (query, part) => {
  expect(certainPart({ query })).toBe(part);
  // A pattern need not occur in the text that it matches, so regex queries promise no part.
  expect(certainPart({ query, regex: true })).toBe(undefined);
});
