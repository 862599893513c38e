// @test stateless
import { expect, test } from "vitest";
import { buatRuntime } from "../../../src/engine/bahasa/runtime-html.ts";
import type { KonteksHtml } from "../../../src/engine/inti/konteks-html.ts";

const { html, keTeks } = buatRuntime();
const KASUS: [KonteksHtml, unknown, string][] = [
  ["teks", `<a href="x">&'`, "&lt;a href=&quot;x&quot;&gt;&amp;&#39;"],
  ["teks", html(["<b>", "</b>"], ["<"]), "<b>&lt;</b>"],
  ["teks", [1, [html(["<i>"], []), "&"]], "1<i>&amp;"],
  ["teks", null, "null"],
  ["teks", buatRuntime().html(["<b>"], []), "&lt;b&gt;"],
  ["atribut", html(["<b>"], []), "&lt;b&gt;"],
  ["atribut", [1, 2], "1,2"],
  ["atribut", null, ""],
  ["atribut", undefined, ""],
  ["url", "https://a/?b&c", "https://a/?b&amp;c"],
  ["url", "/a:b", "/a:b"],
  ["url", " \u0001java\nscript:alert(1)", "#diblokir"],
  ["url", "DATA:text/html,x", "#diblokir"],
  ["url", "MailTo:a@b", "MailTo:a@b"],
];
test.each(KASUS)("%s: %s", (konteks, nilai, harapan) => {
  expect(String(html(["[", "]"], [nilai], [konteks]))).toBe(`[${harapan}]`);
});

test.each([
  ['<input checked="', false, '">', "<input >"],
  ["<input type=a\nDISABLED = '", null, "'name=b>", "<input type=a\nname=b>"],
  ['<option selected="', undefined, '" hidden="">', '<option  hidden="">'],
  ['<input checked="', true, '">', '<input checked="true">'],
  ['<input checked="', "", '">', '<input checked="">'],
  ['<input checked="', false, 'x">', '<input checked="falsex">'],
  ["<input type='a'checked=\"", false, '"name=b>', "<input type='a'name=b>"],
])("%s{{ %s }}%s", (awal, nilai, akhir, harapan) => {
  expect(String(html([awal, akhir], [nilai], ["ya"]))).toBe(harapan);
  // The same beside another one that stays away.
  const dua = html([`<a open="`, `">${awal}`, akhir], [null, nilai], ["ya", "ya"]);
  expect(String(dua)).toBe(`<a >${harapan}`);
});

test("fungsi dan objek polos ditolak dengan petunjuk, di setiap konteks", () => {
  for (const konteks of ["teks", "atribut", "url"] as const) {
    expect(() => html(["", ""], [() => 1], [konteks])).toThrow(
      /panggil dulu, mis\. \{\{ f\(\) \}\}$/,
    );
    expect(() => html(["", ""], [{ a: 1 }], [konteks])).toThrow(/mis\. \{\{ objek\.nama \}\}$/);
  }
  expect(() => keTeks(new Map())).toThrow(TypeError);
  expect(keTeks("[object Object]")).toBe("[object Object]");
});
