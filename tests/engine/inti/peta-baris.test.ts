// @test stateless
import { describe, expect, test } from "vitest";
import { cariBarisIndo, ekstrakPetaBaris, penanda } from "../../../src/engine/inti/peta-baris.ts";

describe("ekstrakPetaBaris", () => {
  const kasus: [nama: string, kode: string, bersih: string, peta: number[]][] = [
    ["empty text", "", "", [1]],
    ["no marker", "a\nb", "a\nb", [1, 1]],
    [
      "marked statements",
      `let t;\n${penanda(3)}if (a) {\n${penanda(4)}    b;\n}\n`,
      "let t;\nif (a) {\n    b;\n}\n",
      [1, 3, 4, 4, 4],
    ],
    [
      "line ends that only JavaScript counts",
      `${penanda(2)}a\u2028b\r\n${penanda(5)}c\rd\u2029`,
      "a\u2028b\r\nc\rd\u2029",
      [2, 2, 5, 5, 5],
    ],
    ["leading zeros", "/*@kwg-baris:007*/a", "a", [7]],
    ["second marker stays", `${penanda(2)}${penanda(3)}a`, `${penanda(3)}a`, [2]],
    ["marker inside a line", `${penanda(2)}a: ${penanda(5)}b`, `a: ${penanda(5)}b`, [2]],
    ["no number", "/*@kwg-baris:*/a", "/*@kwg-baris:*/a", [1]],
    ["unclosed", "/*@kwg-baris:4\n*/a", "/*@kwg-baris:4\n*/a", [1, 1]],
  ];
  test.each(kasus)("%s", (_nama, kode, bersih, peta) => {
    expect(ekstrakPetaBaris(kode)).toEqual({ kode: bersih, peta });
  });
});

test("cariBarisIndo clamps a line to the map", () => {
  const peta = [3, 4, 9];
  expect([0, 1, 2, 3, 99].map((baris) => cariBarisIndo(peta, baris))).toEqual([3, 3, 4, 9, 9]);
  expect(cariBarisIndo([], 1)).toBeNull();
  expect(cariBarisIndo(peta, 1.5)).toBeNull();
});
