// @test stateless
import { describe, expect, test } from "vitest";
import {
  bersihkanJs,
  kataDari,
  posisiDariOffset,
} from "../../../../src/engine/analisis/util/js-mentah.ts";
import { harapkanLinear } from "../../../bantuan/pertumbuhan.ts";

describe("bersihkanJs", () => {
  test.each([
    ["komentar baris", "a // b\nc", "a     \nc"],
    ["komentar blok", "a /* b\n c */ d", "a     \n      d"],
    ["komentar blok yang tidak ditutup", "a /* b", "a     "],
    ["string", `x = "a\\"b" + 'c';`, `x = "    " + ' ';`],
    ["string yang putus di akhir baris", `x = "ab\ny = 'c'`, `x = "  \ny = ' '`],
    ["templat dengan kode di dalamnya", "`a${b + `c${d}e`}f`", "` ${b + ` ${d} `} `"],
    ["kurung di dalam templat", "`a${{ b: '}' }}c` + d", "` ${{ b: ' ' }} ` + d"],
    ["regex sesudah tanda sama dengan", "x = /a[/]b/gi.test(y)", "x = /     /gi.test(y)"],
    ["regex sesudah return", "return /ab/;", "return /  /;"],
    ["pembagian sesudah nama, angka, kurung", "a / b / 2 / (c) / d", "a / b / 2 / (c) / d"],
    ["garis miring tanpa pasangan", "x = /ab\nc / d", "x = /ab\nc / d"],
  ])("%s", (_, teks, bersih) => {
    expect(bersihkanJs(teks)).toBe(bersih);
  });

  test.each(["`${", "=/[", "`${{"])("%s tanpa pasangan dibaca sekali", (pembuka) => {
    harapkanLinear(2000, (n) => {
      expect(bersihkanJs(pembuka.repeat(n))).toHaveLength(n * pembuka.length);
    });
  });
});

test("kataDari memberi setiap pengenal sekali, menurut urutan kemunculan", () => {
  expect([...kataDari("b.a1 + $c; b(0xFF, 12)")]).toEqual(["b", "a1", "$c", "xFF"]);
});

test.each([
  [0, 0, 1],
  [2, 0, 3],
  [3, 1, 1],
  [5, 2, 2],
])("posisiDariOffset %i", (offset, barisRelatif, kolom) => {
  expect(posisiDariOffset("ab\n\nc", offset)).toEqual({ barisRelatif, kolom });
});
