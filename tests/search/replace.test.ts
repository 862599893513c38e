/*
 * Covers replacing from the inserted text up to whole plans. A plan is computed from the given
 * texts and holds the text before and after with a preview; applyPlan then compares it with the
 * current texts and gives either changes or an error. Replacing one match starts from what
 * findInText returned and checks that match again. The sample texts and the match are constants,
 * so the tests can run in any order.
 */
import { describe, expect, test } from "vitest";
import { applyPlan, invertReplacePlan, planReplaceAll } from "../../src/search/replace-plan.ts";
import {
  applyPreserveCase,
  replaceOne,
  STALE_MATCH_MESSAGE,
} from "../../src/search/replacement.ts";
import { findInText } from "../../src/search/search-text.ts";

/**
 * Options are spread last, so a row can switch regex off again. The result is undefined when the
 * plan holds no file.
 */
const replaceAll = (text: string, query: string, replacement: string, options = {}) =>
  planReplaceAll([{ path: "a", text }], { query, regex: true, ...options }, replacement).perFile[0]
    ?.after;

describe("the text that is inserted", () => {
  // References without a group stay as written, and with one group "$10" means group 1 followed by
  // a zero. In "abc", $& is b, $$ is a dollar sign, $` is a and $' is c, which gives "[b$ac]". A
  // named group that took no part inserts nothing, while the unknown name z stays in the text.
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
    expect(replaceAll("a.b", "a.b", "$& $1", { regex: false })).toBe("$& $1");
  });

  // The pattern is taken from the matched text: all capitals, all small, or a capital first
  // letter, which changes just the first letter of "baz qux". Without letters the replacement
  // stays as it is.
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
    // Each "a" is replaced by everything behind it: 9999 + 9998 + … + 0 is about 50 million
    // characters.
    expect(() => replaceAll("a".repeat(10_000), "a", "$'")).toThrow("melewati batas 2 MB");
  });
});

describe("replaceOne", () => {
  const options = { query: "(?<a>\\w)\\b", regex: true };
  // The pattern finds y at 1 and z at 3; the tests use the first.
  const [match] = findInText("xy z", options);

  test("uses the groups and surroundings of the text as it is now", () => {
    // The end is counted in the new text: 1 plus the three characters of "<y>".
    expect(match && replaceOne("xy z", match, "<$<a>>", options)).toEqual({
      text: "x<y> z",
      start: 1,
      end: 4,
      insertedText: "<y>",
    });
  });

  // In "xyz" no word ends after y, "x" is too short, and in "xx z" the pattern still matches at 1
  // but finds x instead of y.
  test.each(["xyz", "x", "xx z"])("refuses a match that %s no longer holds", (text) => {
    expect(() => match && replaceOne(text, match, "", options)).toThrow(STALE_MATCH_MESSAGE);
  });
});

describe("planReplaceAll", () => {
  const text = "satu\ndua a\ntiga a a\nempat\nlima a\r\n";

  test("shows neighbouring changes together", () => {
    const { perFile, totalCount } = planReplaceAll(
      [{ path: "x", text }],
      { query: "a a\nempat" },
      "b",
    );
    expect(totalCount).toBe(1);
    expect(perFile[0]?.diffPreview).toEqual([
      { line: 3, before: "tiga a a\nempat", after: "tiga b" },
    ]);
    // Every match takes its leading space along, so " bb" has to bring it back.
    const lines = planReplaceAll([{ path: "x", text }], { query: " a" }, " bb").perFile[0];
    expect(lines?.diffPreview).toEqual([
      { line: 2, before: "dua a", after: "dua bb" },
      { line: 3, before: "tiga a a", after: "tiga bb bb" },
      { line: 5, before: "lima a", after: "lima bb" },
    ]);
  });

  test("cuts long previews and long lines", () => {
    const long = Array.from({ length: 25 }, () => "a".padEnd(300, ".")).join("\n");
    const [file] = planReplaceAll([{ path: "x", text: long }], { query: "a" }, "b").perFile;
    expect(file).toMatchObject({ diffTruncated: true, totalDiffLines: 25 });
    expect(file?.diffPreview).toHaveLength(20);
    // The cut keeps 240 characters, b and 239 dots, and the ellipsis comes on top.
    expect(file?.diffPreview[0]?.after).toBe(`${"b".padEnd(240, ".")}…`);
  });

  test("a plan fits only the texts that it was made for, and can be taken back", () => {
    const plan = planReplaceAll([{ path: "x", text }], { query: "a" }, "b");
    const after = plan.perFile[0]?.after ?? "";
    expect(applyPlan(plan, [{ path: "x", text }])).toMatchObject({
      ok: true,
      changes: [{ after }],
    });
    const back = applyPlan(invertReplacePlan(plan), [{ path: "x", text: after }]);
    expect(back).toMatchObject({ ok: true, changes: [{ before: after, after: text }] });
    const refusal = (current: { path: string; text: string }[]) => {
      const result = applyPlan(plan, current);
      return result.ok ? null : result.error;
    };
    expect(refusal([{ path: "x", text: `${text} ` }])).toMatch("sudah berubah sejak pratinjau");
    expect(refusal([])).toMatch("tidak ditemukan lagi");
    // Two texts with the same path are refused even when both equal the text of the plan.
    expect(
      refusal([
        { path: "x", text },
        { path: "x", text },
      ]),
    ).toMatch("duplikat");
  });
});
