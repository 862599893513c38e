// @test stateless
import { expect, test } from "vitest";
import {
  pindaiPola,
  temukanRisikoBacktrack,
} from "../../../../src/engine/analisis/util/pola-regex.ts";

const apakahEksponensial = (pola: string, bendera?: string) =>
  temukanRisikoBacktrack(pola, bendera).length > 0;

const AMAN = String.raw`
(?:a+){1,19}$
(?:a+)?$
(?:a+b)+$
(?:(b)a+\1)+$
(?:a{2})+$
^(\d{3})+$
a*a*$
(ab|ac)*$
(a|A)*$
(.|\n)*$
(ab*)*$
^[a-z]+(-[a-z]+)*$
^(\w+\s)*\w+$
^[A-Za-z]+( [A-Za-z]+)*$
^[^\s@]+@[^\s@]+\.[^\s@]+$
^([A-Z][a-z]+ ?)+$
^([a-z0-9]+\.)+[a-z]{2,}$
^[\w.+-]+@([\w-]+\.)+[\w-]{2,}$
^\w+([-+.']\w+)*@\w+([-.]\w+)*\.\w+([-.]\w+)*$
"([^"\\]|\\.)*"
(a+)+$(
(a+)+$[a
(?<nama(a+)+$`;

/** The time of each doubles with every few letters of a long text that doesn't match. */
const EKSPONENSIAL = String.raw`
(a+)+$
(a+)+b
((a+)+b)*
(a*)*$
(a*b*)*$
(\w+\s?)*$
(a|a)*$
(\w|\d)+$
(a|ab|b)*$
(\d|[a-z]\d*)+$
(a*(ba*))+$
([a-c]|[^b])*$
([a-\d]|-)*$
(\x41|A)*$
(x+x+)+y
^(\d{1,3}\.?)+$
^\w+([.-]?\w+)*@\w+([.-]?\w+)*(\.\w{2,3})+$`;

test.each([
  ["aman", AMAN, false],
  ["eksponensial", EKSPONENSIAL, true],
])("%s", (_, daftar, eksponensial) => {
  const salah = daftar.split("\n").filter((pola) => {
    return pola !== "" && apakahEksponensial(pola) !== eksponensial;
  });
  expect(salah).toEqual([]);
});

test("flags change what overlaps", () => {
  expect(apakahEksponensial("(a|A)*$", "i")).toBe(true);
  expect(apakahEksponensial("(.|\\n)*$", "s")).toBe(true);
  expect(apakahEksponensial("(\\u{41}|A)*$", "u")).toBe(true);
});

test("gives up on patterns that are too large or too deep", () => {
  const dalam = (n: number) => `${"(".repeat(n)}a${")".repeat(n)}`;
  expect(pindaiPola("a".repeat(4000))).not.toBeNull();
  expect(pindaiPola("a".repeat(4001))).toBeNull();
  expect(pindaiPola(dalam(64))).not.toBeNull();
  expect(pindaiPola(dalam(65))).toBeNull();
});

test("reads a brace that is no quantifier, and a second quantifier, as characters", () => {
  expect(pindaiPola("a{,2}")?.[0]).toHaveLength(5);
  expect(pindaiPola("a+?+")?.[0].map((simpul) => simpul.t)).toEqual(["ulang", "kar"]);
});
