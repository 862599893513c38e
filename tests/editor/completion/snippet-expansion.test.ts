// @test stateless
import { describe, expect, test } from "vitest";
import {
  expandSnippet,
  indentAt,
  type StopRange,
} from "../../../src/editor/completion/snippet-expansion.ts";

/** "1:0-3" is stop 1 over the offsets 0 to 3. */
const show = (ranges: readonly StopRange[]) =>
  ranges.map(({ n, start, end }) => `${n}:${start}-${end}`).join(" ");

/**
 * nested(2) gives "${1:${2:$99}}". At depth 32 the innermost $99 still becomes a stop; at 33 it
 * stays as plain text, and the 33 stops around it each cover its three characters.
 */
const nested = (depth: number) => {
  const openers = Array.from({ length: depth }, (_, i) => `\${${i + 1}:`);
  return `${openers.join("")}$99${"}".repeat(depth)}`;
};

describe("expansion", () => {
  // The first place of a number is its stop and later ones are mirrors, even if the default text
  // comes with a later one: "$1 ${1:x}" fills both with "x". Stops are listed by number, not by
  // position. Only the first $0 counts, and its default text is dropped. Constructs that are cut
  // short or malformed mostly stay as literal text.
  test.each([
    { body: "costs $ 5", text: "costs $ 5" },
    { body: "${1:foo", text: "foo", stops: "1:0-3" },
    { body: "${1:a}}", text: "a}", stops: "1:0-1" },
    { body: "\\$1 \\} \\n", text: "$1 } \\n" },
    { body: "$12abc ${01}", text: "abc ", stops: "1:4-4 12:0-0" },
    { body: "${1|a,b|} x", text: "a x", stops: "1:0-1" },
    { body: "${1|a\\,b,c|}", text: "a,b", stops: "1:0-3" },
    { body: "${x|a,b|} ${1|a", text: "${x|a,b|} ${1|a" },
    { body: "${1:a} and ${1:b}", text: "a and a", stops: "1:0-1", mirrors: "1:6-7" },
    { body: "$1 ${1:x}", text: "x x", stops: "1:0-1", mirrors: "1:2-3" },
    { body: "${2:two} ${1:one} $0", text: "two one ", stops: "1:4-7 2:0-3", final: 8 },
    { body: "${0:done}!", text: "!", final: 0 },
    { body: "a$0b$0c", text: "abc", final: 1 },
    { body: "${1:outer ${2:inner}}", text: "outer inner", stops: "1:0-11 2:6-11" },
    { body: "${1:a${1}b}", text: "ab", stops: "1:0-2", mirrors: "1:1-1" },
    { body: "${NOPE:dflt}$NOPE ${NAME:$1}", text: "dflt app.test.indo" },
    { body: "${NAME/(.*)\\..*$/$1/}", text: "app.test" },
    { body: "${1/a/b", text: "${1/a/b" },
    { body: "${1/a}${1/b/c/}", text: "${1/a}" },
    {
      body: nested(32),
      text: "",
      stops: `${Array.from({ length: 32 }, (_, i) => `${i + 1}:0-0`).join(" ")} 99:0-0`,
    },
    {
      body: nested(33),
      text: "$99",
      stops: Array.from({ length: 33 }, (_, i) => `${i + 1}:0-3`).join(" "),
    },
  ])("$body", ({ body, text, stops = "", mirrors = "", final = null }) => {
    const expansion = expandSnippet(body, "", { NAME: "app.test.indo" });
    expect(expansion).toMatchObject({ text, finalStop: final });
    expect([show(expansion.stops), show(expansion.mirrors)]).toEqual([stops, mirrors]);
    // The selection starts on the lowest numbered stop, else at the final stop, else at the end of
    // the text. "${2:two} ${1:one} $0" thus selects 4 to 7, which is "one".
    const first = expansion.stops[0] ?? { start: final ?? text.length, end: final ?? text.length };
    expect([expansion.selectStart, expansion.selectEnd]).toEqual([first.start, first.end]);
  });

  // Without flags a transform still replaces each match, hence "Hello World". An invalid pattern
  // or invalid flags leave the value as it was. In "a1b" the digit yields "nno1else" and the
  // letter "yesnoneb", since each match sees only its own group filled.
  test.each([
    ["hello world", "(\\w+)/${1:/capitalize}/", "Hello World"],
    ["my var", "^(.*)$/${1:/camelcase}/", "myVar"],
    ["my var", "^(.*)$/${1:/pascalcase}-${1:/kebabcase}-${1:/snakecase}/", "MyVar-my-var-my_var"],
    ["abc", "(/x/", "abc"],
    ["abc", "b/x/gg", "abc"],
    ["aBc", "b/\\/$0\\//i", "a/B/c"],
    ["a1b", "(\\d)|(b)/${1:+n}${2:?yes:no}${1:-none}${2:else}/", "anno1elseyesnoneb"],
    ["a\\\\b", "(.+)/<$1>/", "<a\\\\b>"],
    ["a", "a/{${0:+\\$x\\}}/", "{$x}"],
  ])("%s rewritten by /%s", (source, sections, expected) => {
    // Backslashes in a variable's value are kept as they are; only the snippet body is unescaped.
    expect(expandSnippet(`\${V/${sections}}`, "", { V: source }).text).toBe(expected);
  });

  test("a transform follows the stop's content", () => {
    expect(expandSnippet("${1:ab} ${1/(.+)/${1:/upcase}/}").text).toBe("ab AB");
  });

  test("further lines get the indentation, blank ones none", () => {
    const expansion = expandSnippet("if (${1:c}) {\n\t$0\n\n}", "  ");
    expect(expansion.text).toBe("if (c) {\n  \t\n\n  }");
    // The final stop includes the added indentation: the second line starts at 9, and two spaces
    // and a tab put it at 12.
    expect([show(expansion.stops), expansion.finalStop]).toEqual(["1:4-5", 12]);
    // Only the blanks before the offset count, so the space at offset 4 itself is left out.
    expect(indentAt("a\n \t b", 4)).toBe(" \t");
  });

  test("the date comes from the clock, unless the caller gives it", () => {
    const year = new Date().getFullYear();
    expect(expandSnippet("$CURRENT_YEAR").text).toBe(String(year));
    expect(expandSnippet("$CURRENT_YEAR", "", { CURRENT_YEAR: "1" }).text).toBe("1");
  });
});
