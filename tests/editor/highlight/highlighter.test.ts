// @test stateless
import { describe, expect, test } from "vitest";
import {
  type LineState,
  type TokenKind,
  tokenizeLine,
  tokenizeLineState,
} from "../../../src/editor/highlight/highlighter.ts";
import { harapkanLinear } from "../../bantuan/pertumbuhan.ts";

const SHORT: Readonly<Record<TokenKind, string>> = {
  plain: "",
  comment: "C",
  string: "S",
  keyword: "K",
  number: "N",
  tag: "T",
  heading: "H",
  key: "P",
  variable: "V",
};

/** "K‹tetap› x" is the keyword "tetap" and the plain text " x". */
function show(line: string, language: string, state?: LineState): string {
  const { tokens } = tokenizeLineState(line, language, state);
  expect(tokens.map(({ text }) => text).join("")).toBe(line);
  return tokens
    .map(({ text, type }) => (type === "plain" ? text : `${SHORT[type]}‹${text}›`))
    .join("");
}

describe("Kawung", () => {
  test.each([
    ["tetap s = `a${b}c`", "K‹tetap› s = S‹`a›T‹${›bT‹}›S‹c`›"],
    ['kembalikan <div class="a" id=x>', 'K‹kembalikan› T‹<div› P‹class›=S‹"a"› P‹id›=S‹x›T‹>›'],
    ["a<b", "a<b"],
    ["x = <b>hi</b>", "x = T‹<b>›hiT‹</b>›"],
    ["a {{ nama }} b", "a T‹{{› nama T‹}}› b"],
    ["{{ jika {{ a }} b", "T‹{{› K‹jika› T‹{{› a T‹}}› b"],
    ['a atau /"/.uji(b)', 'a K‹atau› S‹/"/›.uji(b)'],
    ["o.baru / 2 / 1", "o.K‹baru› / N‹2› / N‹1›"],
    ["hasilkan /a/g; hasilkan / 2 / 1", "K‹hasilkan› S‹/a/g›; K‹hasilkan› / N‹2› / N‹1›"],
    ["return /'/; 4 /* ' */ / 2 / 1", "return S‹/'/›; N‹4› C‹/* ' */› / N‹2› / N‹1›"],
    ["`${ (<b }`", "S‹`›T‹${› (T‹<b› T‹}›S‹`›"],
    ["`${ '}' + `}` + {} }`x", "S‹`›T‹${› S‹'}'› + S‹`}`› + {} T‹}›S‹`›x"],
    ["\u00e9t\u00e9_2 \u{1f600}", "\u00e9t\u00e9_2 \u{1f600}"],
  ])("%s", (line, expected) => {
    expect(show(line, "Kawung")).toBe(expected);
  });
});

describe("JavaScript", () => {
  test.each([
    ["x = a / b / c", "x = a / b / c"],
    ["return /ab+c/gi.test(s)", "K‹return› S‹/ab+c/gi›.test(s)"],
    ["baru / 2 / 1", "baru / N‹2› / N‹1›"],
    ["f(/[/]\\//, /[a)", "f(S‹/[/]\\//›, /[a)"],
    ["0xFF_FF + 10n + .5e3 + 0x", "N‹0xFF_FF› + N‹10n› + N‹.5e3› + N‹0›x"],
    ["#priv = 1 // a", "P‹#priv› = N‹1› C‹// a›"],
    ["a {{ nama }} <b>", "a {{ nama }} <b>"],
    ["'a\\'b' \"c", "S‹'a\\'b'› S‹\"c›"],
    ["/*/ a */ b", "C‹/*/ a */› b"],
  ])("%s", (line, expected) => {
    expect(show(line, "JavaScript")).toBe(expected);
  });

  test("a regular expression ends where the pattern for it says", () => {
    const pattern = /^\/(?:\\.|\[(?:\\.|[^\]])*\]|[^/\\])+\/[a-z]*/;
    const units = ["/", "[", "]", "\\", "a", "^"];
    let seed = 7;
    for (let round = 0; round < 5000; round++) {
      let line = "/a";
      for (let i = 0; i < 9; i++) {
        seed = (seed * 48271) % 2147483647;
        line += units[seed % units.length];
      }
      const first = tokenizeLine(line, "JavaScript")[0];
      const expected = pattern.exec(line)?.[0] ?? null;
      expect(first.type === "string" ? first.text : null, line).toBe(expected);
    }
  });
});

test.each([
  ["HTML", "<p>a &amp; b</p>", "T‹<p>›a &amp; bT‹</p>›"],
  ["HTML", "<b>&amp;</b> &lt;", "T‹<b>›N‹&amp;›T‹</b>› &lt;"],
  ["HTML", "<!DOCTYPE html>", "T‹<!DOCTYPE› P‹html›T‹>›"],
  ["HTML", "<img src=a.png/>", "T‹<img› P‹src›=S‹a.png›T‹/>›"],
  ["HTML", '<p title={{ "a" + b }}>', 'T‹<p› P‹title›=T‹{{› S‹"a"› + b T‹}}>›'],
  ["HTML", "<script>if (a < b) x()</script>", "T‹<script>›if (a < b) x()T‹</script>›"],
  [
    "CSS",
    "a:hover, .b > #c { color: #fff; margin: 0 1.5em !important }",
    "P‹a›K‹:hover›, T‹.b› > T‹#c› { P‹color›: N‹#fff›; P‹margin›: N‹0› N‹1.5em› K‹!important› }",
  ],
  ["CSS", "border: 1px solid #fff;", "P‹border›: N‹1px› solid T‹#fff›;"],
  ["CSS", "color: #ffff; x: #fffff", "P‹color›: N‹#ffff›; P‹x›: T‹#fffff›"],
  ["CSS", "width: calc(100% - var(--gap));", "P‹width›: V‹calc›(N‹100%› - V‹var›(V‹--gap›));"],
  ["CSS", "a, b > c ~ d + e {", "T‹a›, T‹b› > T‹c› ~ T‹d› + T‹e› {"],
  ["CSS", "@media (max-width: 600px) {", "K‹@media› (max-width: N‹600px›) {"],
  ["CSS", "li::before:nth-child(2n) /* x */", "P‹li›:K‹:before:nth-child(2n)› C‹/* x */›"],
  [
    "JSON",
    '"k": -1.5e3, "v": [true, null], "s": "x"',
    'P‹"k"›: N‹-1.5e3›, P‹"v"›: [K‹true›, K‹null›], P‹"s"›: S‹"x"›',
  ],
  ["JSON", "nullable", "K‹null›able"],
  ["Markdown", "- **bold** [t](u) ![i](p.png)", "T‹- ›H‹**bold**› P‹[t]›S‹(u)› !P‹[i]›S‹(p.png)›"],
  ["Markdown", "1. item __u__ end", "T‹1. ›item __u__ end"],
  ["Markdown", "__u__ `c` ** a", "H‹__u__› S‹`c`› ** a"],
  ["Markdown", "## a", "H‹## a›"],
  ["Markdown", "####### x", "####### x"],
  ["Markdown", " > a", "C‹ > a›"],
  ["Teks", "tetap 1", "tetap 1"],
])("%s: %s", (language, line, expected) => {
  expect(show(line, language)).toBe(expected);
});

test.each<[string, LineState, string, string, LineState]>([
  ["JavaScript", "code", "/* start", "C‹/* start›", "blockComment"],
  ["JavaScript", "blockComment", "end */ x", "C‹end */› x", "code"],
  ["JavaScript", "template", "", "", "template"],
  ["JavaScript", "template", "def` + 1", "S‹def`› + N‹1›", "code"],
  ["JavaScript", "code", "`a${b", "S‹`a›T‹${›b", "template"],
  ["JavaScript", "code", "`${`a /* b", "S‹`›T‹${›S‹`a /* b›", "template"],
  ["Kawung", "code", "x = <a b={{ `c", "x = T‹<a› P‹b›=T‹{{› S‹`c›", "tag"],
  ["Kawung", "tag", 'b="c"> jika', 'P‹b›=S‹"c"›T‹>› K‹jika›', "code"],
  ["HTML", "code", '<a href="x"', 'T‹<a› P‹href›=S‹"x"›', "tag"],
  ["HTML", "tag", '  title="t">text', '  P‹title›=S‹"t"›T‹>›text', "code"],
  ["HTML", "code", "<!--->", "C‹<!--->›", "htmlComment"],
  ["HTML", "htmlComment", "x -->y", "C‹x -->›y", "code"],
  ["CSS", "code", "a /* b", "T‹a› C‹/* b›", "blockComment"],
  ["Markdown", "code", "~~~js", "S‹~~~js›", "markdownFence"],
  ["Markdown", "markdownFence", "x = 1", "x = 1", "markdownFence"],
  ["Markdown", "markdownFence", "   ```  ", "S‹   ```  ›", "code"],
  ["Markdown", "markdownFence", "    ```", "    ```", "markdownFence"],
  ["JSON", "template", "1", "N‹1›", "code"],
])("%s from %s: %s", (language, state, line, expected, end) => {
  expect(show(line, language, state)).toBe(expected);
  expect(tokenizeLineState(line, language, state).state).toBe(end);
});

test.each([
  ["many", 4002, ""],
  ["long", 40, "x".repeat(50_000)],
])("a known line gives the same record until too %s lines are known", (_, count, start) => {
  const known = tokenizeLineState("tetap x", "Kawung");
  expect(tokenizeLineState("tetap x", "Kawung")).toBe(known);
  for (let i = 0; i < count; i++) tokenizeLineState(`${start}x${i}`, "Kawung");
  expect(tokenizeLineState("tetap x", "Kawung")).not.toBe(known);
});

test.each([
  ["JavaScript", "(/", "[a]"],
  ["JavaScript", "", "(/[{{(/[}}"],
  ["JavaScript", "", "`${"],
  ["Kawung", "", "{{"],
  ["Kawung", "", "<a {{"],
  ["Kawung", "", "{{/*}}"],
  ["HTML", "", "<a {{"],
  ["CSS", "", "a:b("],
  ["Markdown", "", "[a](b"],
])("openers without an end cost one pass in %s: %s%s…", (language, start, opener) => {
  let round = 0;
  harapkanLinear(1500, (count) => {
    // A known line would not be read again.
    const line = `${start}${opener.repeat(count)} ${round++}`;
    expect(tokenizeLine(line, language).length).toBeGreaterThan(0);
  });
});
