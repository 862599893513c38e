import { SourceMap } from "node:module";
import { describe, expect, test } from "vitest";
import { cariBarisIndo, ekstrakPetaBaris, penanda } from "../../../src/engine/inti/peta-baris.ts";
import { buatPetaSumberV3, komentarPetaSumber, vlq } from "../../../src/engine/inti/peta-sumber.ts";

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

test("vlq", () => {
  expect([0, 1, -1, 15, 16, 1000, 2 ** 31].map(vlq)).toEqual([
    "A",
    "C",
    "D",
    "e",
    "gB",
    "w+B",
    "ggggggE",
  ]);
  expect(() => vlq(1.5)).toThrow(new RangeError("VLQ memerlukan bilangan bulat aman, dapat 1.5"));
});

describe("buatPetaSumberV3", () => {
  const bahan = { berkas: "a.js", sumber: "a.indo" };
  test.each([
    [0, [], ""],
    [2, [], ";"],
    [1, [1, 1, 3], ";AAAA;AAAA;AAEA;A;"],
    [0, [5, 2], "AAIA;AAHA;A;"],
  ])("%i lines before %j", (barisAwal, peta, mappings) => {
    expect(buatPetaSumberV3({ ...bahan, peta, barisAwal })).toEqual({
      version: 3,
      file: "a.js",
      sources: ["a.indo"],
      names: [],
      mappings,
    });
  });

  test("refuses maps that no source can have", () => {
    const buat = (peta: number[], barisAwal = 0) => buatPetaSumberV3({ ...bahan, peta, barisAwal });
    expect(() => buat([0])).toThrow("baris .indo tidak sah di peta: 0");
    expect(() => buat([1.5])).toThrow(RangeError);
    expect(() => buat([1], -1)).toThrow("barisAwal harus bilangan bulat >= 0");
  });

  test("a debugger finds the Kawung line through the comment", () => {
    const peta = buatPetaSumberV3({
      ...bahan,
      peta: [2, 2, 7],
      barisAwal: 3,
      isiSumber: 'tetap é = "漢字🙂";',
    });
    const komentar = komentarPetaSumber(peta);
    const [awal, isi] = komentar.split("base64,");
    expect(awal).toBe("//# sourceMappingURL=data:application/json;");
    const terbaca = JSON.parse(Buffer.from(isi ?? "", "base64").toString("utf8"));
    expect(terbaca).toEqual(peta);
    expect(new SourceMap(terbaca).findEntry(5, 4)).toMatchObject({
      originalSource: "a.indo",
      originalLine: 6,
    });
  });
});
