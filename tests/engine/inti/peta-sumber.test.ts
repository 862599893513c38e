// @test stateless
import { SourceMap } from "node:module";
import { describe, expect, test } from "vitest";
import { buatPetaSumberV3, komentarPetaSumber, vlq } from "../../../src/engine/inti/peta-sumber.ts";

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

  test("lines of other sources, and of none", () => {
    const peta = [2, { berkas: "b.indo", baris: 4 }, null, 3];
    const hasil = buatPetaSumberV3({ ...bahan, peta, barisAwal: 0 });
    const terbaca = new SourceMap({ ...hasil, sourceRoot: "", sourcesContent: [] });
    expect([0, 1, 2, 3].map((baris) => terbaca.findEntry(baris, 0))).toMatchObject([
      { originalSource: "a.indo", originalLine: 1 },
      { originalSource: "b.indo", originalLine: 3 },
      { originalSource: undefined },
      { originalSource: "a.indo", originalLine: 2 },
    ]);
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
