// @test stateless
import { expect, it } from "vitest";
import {
  KesalahanBatasSumber,
  lindungiTumpukan,
  type SimpulAst,
  ukurKedalamanAst,
} from "../../../src/engine/inti/batas.ts";

/** Nodes within nodes; a list and a plain record between two of them add no level. */
function rantai(tingkat: number): SimpulAst {
  let simpul: SimpulAst = { tipe: "Daun" };
  for (let i = tingkat - 1; i > 0; i--) {
    simpul = { tipe: `Tingkat${i}`, isi: [{ nilai: [simpul] }] } as SimpulAst;
  }
  return simpul;
}

it("measures the depth of a tree and names the first node below the limit", () => {
  expect(ukurKedalamanAst({ tipe: "Program" })).toEqual({ kedalaman: 1, pelanggar: null });
  expect(ukurKedalamanAst(rantai(512))).toEqual({ kedalaman: 512, pelanggar: null });
  expect(ukurKedalamanAst(rantai(513))).toEqual({ kedalaman: 513, pelanggar: { tipe: "Daun" } });
  expect(ukurKedalamanAst(rantai(100_000), 5).pelanggar?.tipe).toBe("Tingkat6");
});

it("looks into the last field first, and into a list from its start", () => {
  const dua = (a: string, b: string) => [{ tipe: a }, { tipe: b }];
  const pohon = { tipe: "Akar", kiri: dua("a", "b"), kanan: dua("c", "d") };
  expect(ukurKedalamanAst(pohon, 1).pelanggar?.tipe).toBe("c");
});

it("turns an exhausted stack into an error that names the stage, and nothing else", () => {
  const tanpaAkhir = (): number => 1 + tanpaAkhir();
  expect(() => lindungiTumpukan("generator", tanpaAkhir)).toThrow(KesalahanBatasSumber);
  expect(() => lindungiTumpukan("generator", tanpaAkhir)).toThrow("(tahap generator)");
  const lain = new RangeError("Invalid array length");
  expect(() =>
    lindungiTumpukan("parser", () => {
      throw lain;
    }),
  ).toThrow(lain);
  expect(lindungiTumpukan("parser", () => 7)).toBe(7);
});
