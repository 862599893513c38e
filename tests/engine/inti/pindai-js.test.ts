// @test stateless
import { type Options, parse } from "acorn";
import { expect, it } from "vitest";
import { akhirBlokJs, PemindaiJs } from "../../../src/engine/inti/pindai-js.ts";

/** Comments, strings and regular expressions as a parser of the whole language finds them. */
function menurutParser(teks: string): string[] {
  const hasil: string[] = [];
  const opsi: Options = {
    ecmaVersion: "latest",
    allowReturnOutsideFunction: true,
    onComment: (_blok, _isi, awal, akhir) => hasil.push(teks.slice(awal, akhir)),
    onToken: ({ type, start, end }) => {
      if (type.label === "regexp" || type.label === "string") hasil.push(teks.slice(start, end));
    },
  };
  parse(teks, opsi);
  return hasil;
}

function menurutPemindai(teks: string): string[] {
  const hasil: string[] = [];
  const pemindai = new PemindaiJs(teks);
  while (pemindai.maju()) {
    const { jenis, awal, akhir } = pemindai;
    if (jenis === "komentar" || jenis === "string" || jenis === "regex") {
      hasil.push(teks.slice(awal, akhir));
    }
  }
  return hasil;
}

it.each([
  "var i = 4, a = i++ / 2, o = { b: 1 / 1 };",
  "var a = 4 /* x */ / 2 / 1, b = /* { */ /[/}]/g;",
  "a\n++/b'/.lastIndex; a-- / 2 / 1; c = a\n/b/g;",
  'if (a) /["]/.test(b); f(a) / 2 / 1; while (a) /}/.test(b)',
  "x = {} / 1 / 2; { } /'/.test(b); ({ a: {} / 1 / 2 })",
  "switch (a) { case 1: { } /'/.test(b); case /}/.test(b): } x: { } /'/.test(b)",
  "for (const m of /'/g[Symbol.matchAll](s)) of / 2 / 1;",
  "for (const m in /'/) do /}/.test(m); while (m);",
  "o.return / 2 / 1; o?.typeof / 2 / 1; typeof /'/; f(.../'/.exec(s))",
  "`a ${{ b: `}` }.b / 2} ' ${/`/.test(s) / 2} /`/ 2 / 1",
  "f(() => { })\nx = () => { }\n/'/.test(s)",
  "s = 'a\\\r\n{' + \"\\\\\" + 'é\u2028' // }\r/ 2 / 1",
  "harga$é / 2 / 1; 1. / 2 / 1; [a] / 2 / 1",
  `a = /${"x".repeat(20_000)}'/`,
])("finds in %j what a parser finds", (teks) => {
  expect(menurutPemindai(teks)).toEqual(menurutParser(teks));
  expect(akhirBlokJs(`{ ${teks}\n}`, 1)).toBe(teks.length + 3);
});

it("finds no end of a block that is not closed", () => {
  for (const teks of ["", "{", "'}", "`}", "`${}", "/*}", "/[}]/"]) {
    expect(akhirBlokJs(teks, 0), teks).toBe(-1);
  }
});
