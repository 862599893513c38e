// @test stateless
import { describe, expect, it } from "vitest";
import {
  pindaiPola,
  temukanRisikoBacktrack,
} from "../../../../src/engine/analisis/util/pola-regex.ts";

const AKHIR = "pengulang-akhir";
const TUMPUK = "alternatif-tumpang-tindih";

describe("temukanRisikoBacktrack", () => {
  it.each<[string, string, string[]]>([
    // A repeated group that ends in something of variable size.
    ["(a+)+", "", [AKHIR]],
    ["(\\w+\\s?)*", "", [AKHIR]],
    ["(a+$)+", "", [AKHIR]],
    ["(a+(?=b))+", "", [AKHIR]],
    ["(?:x(a+)){1,20}", "", [AKHIR]],
    ["(?:a+){1,19}", "", []],
    ["(?:a+)?", "", []],
    ["(?:a+b)+", "", []],
    ["(?:(b)a+\\1)+", "", []],
    ["(?:a{2})+", "", []],
    ["(?:(?:a+){2})+", "", [AKHIR]],
    ["(?=(a+)+)b", "", [AKHIR]],
    ["(?=a+)*", "", []],
    ["a*a*", "", []],
    // A repeated group whose alternatives match the same text.
    ["(a|a)*", "", [TUMPUK]],
    ["(\\w|\\d)+", "", [TUMPUK]],
    ["(ab|ac)*", "", []],
    ["(a|ab)*", "", [TUMPUK]],
    ["(a|A)*", "", []],
    ["(a|A)*", "i", [TUMPUK]],
    ["(я|я)*", "", []],
    ["(😀|😀)*", "", [TUMPUK]],
    ["((a)|a)*", "", []],
    ["(a|)*", "", []],
    ["(.|\\n)*", "", []],
    ["(.|\\n)*", "s", [TUMPUK]],
    ["([a-c]|[^b])*", "", [TUMPUK]],
    ["([a-\\d]|-)*", "", [TUMPUK]],
    ["(\\x41|A)*", "", [TUMPUK]],
    ["(\\X41|A)*", "", []],
    ["(\\u{41}|A)*", "u", [TUMPUK]],
    ["(\\p{L}|a)*", "u", []],
    ["([\\b]|\\x08)*", "", [TUMPUK]],
    ["(a|a)*(b+)*(c+)*", "", [TUMPUK, AKHIR]],
    // What cannot be read is no risk.
    ["", "", []],
    ["(a+)+(", "", []],
    ["(a+)+[a", "", []],
    ["(a+)+\\", "", []],
    ["(a+)+)", "", []],
    ["(?<nama(a+)+", "", []],
    ["(?#a)(a+)+", "", []],
  ])("/%s/%s", (pola, bendera, jenis) => {
    expect(temukanRisikoBacktrack(pola, bendera).map((risiko) => risiko.jenis)).toEqual(jenis);
  });

  it("gives up on patterns that are too large or too deep", () => {
    const dalam = (n: number) => `${"(".repeat(n)}a${")".repeat(n)}`;
    expect(pindaiPola("a".repeat(4000))).not.toBeNull();
    expect(pindaiPola("a".repeat(4001))).toBeNull();
    expect(pindaiPola(dalam(64))).not.toBeNull();
    expect(pindaiPola(dalam(65))).toBeNull();
  });

  it("reads a brace that is no quantifier, and a second quantifier, as characters", () => {
    expect(pindaiPola("a{,2}")?.[0]).toHaveLength(5);
    expect(pindaiPola("a+?+")?.[0].map((simpul) => simpul.t)).toEqual(["ulang", "kar"]);
  });
});
