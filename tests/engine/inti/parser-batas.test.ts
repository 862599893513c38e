// @test stateless
import { expect, test } from "vitest";
import { ukurKedalamanAst } from "../../../src/engine/inti/batas.ts";
import { KesalahanParser, Parser, parse, parseToleran } from "../../../src/engine/inti/parser.ts";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";
import { sekaligus } from "../../../src/engine/util/bertahap.ts";

const BANYAK = 20_000;
const FRAME =
  /^Bersarang terlalu dalam: melebihi batas kedalaman parser \(1200 frame, sekitar 400 /;
const POHON = /^Ekspresi terlalu dalam: kedalaman pohon sintaks melebihi 512 tingkat /;

function gagal(sumber: string): KesalahanParser {
  try {
    parse(tokenisasi(sumber));
  } catch (galat) {
    if (galat instanceof KesalahanParser) return galat;
    throw galat;
  }
  throw new Error("diterima");
}

test.each([
  ["parentheses", "x = ", "("],
  ["arrays", "x = ", "["],
  ["objects", "x = ", "{ a: "],
  ["arrows", "x = ", "a => "],
  ["conditionals", "x = ", "a ? b : "],
  ["unary operators", "x = ", "- "],
  ["patterns", "tetap ", "["],
  ["functions", "", "fungsi f() { "],
  ["classes", "", "kelas A { m() { "],
  ["branches", "", "jika (a) { "],
])("%s nested without end stop at a position", (_, awal, buka) => {
  const sumber = awal + buka.repeat(BANYAK);
  expect(gagal(sumber).message).toMatch(FRAME);
  expect(parseToleran(tokenisasi(sumber)).galat.length).toBeGreaterThan(0);
});

test.each([
  ["operators", `x = ${"a + ".repeat(BANYAK)}1;`],
  ["members", `x = a${".b".repeat(BANYAK)};`],
  ["calls", `x = a${"()".repeat(BANYAK)};`],
  ["branches", `jika (a) { }${" atau_jika (a) { }".repeat(600)}`],
])("a chain of %s deeper than the later stages can walk is refused", (_, sumber) => {
  expect(gagal(sumber).message).toMatch(POHON);
  const { galat, terlaluDalam } = parseToleran(tokenisasi(sumber));
  expect([galat[0].message, terlaluDalam]).toEqual([expect.stringMatching(POHON), true]);
});

test("a chain too deep is still found when later statements are broken", () => {
  const { galat } = parseToleran(tokenisasi(`x = a${".b".repeat(600)};\ny = (1 + ;`));
  expect(galat.map((satu) => satu.baris)).toEqual([2, 1]);
});

test("a power chain longer than the stack ends in an error", () => {
  const galat = gagal(`x = ${"a ** ".repeat(500_000)}1;`);
  expect(galat.message).toMatch(/^(Bersarang|Ekspresi) terlalu dalam: /);
  expect(galat.kolom).toBeGreaterThan(1);
});

test("the depth of a tree is measured whenever it may be too great", () => {
  const mata: [buka: string, tutup: string][] = [
    ["- ", ""],
    ["a => ", ""],
    ["a ** ", ""],
    ["a + (", ")"],
    ["[...", "]"],
    ["a?.b(", ")?.c"],
    ["`${", "}`"],
    ["baru a.b(", ")"],
    ["kelas turunan (", ") { }"],
    ["{ m() { kembalikan ", "; } }"],
    ["a.b.c.d + ", ""],
  ];
  for (const [buka, tutup] of mata) {
    // Templates nest at most 64 deep.
    for (let n = 40; n <= (buka === "`${" ? 60 : 560); n += 20) {
      const tokens = tokenisasi(`x = ${buka.repeat(n)}1${tutup.repeat(n)};`);
      const parser = new Parser(tokens);
      let dalam: boolean;
      try {
        dalam = ukurKedalamanAst(sekaligus(parser.parseProgram())).pelanggar !== null;
      } catch (galat) {
        expect(galat).toBeInstanceOf(KesalahanParser);
        break;
      }
      const lolos = parseToleran(tokens).galat.length === 0;
      expect([buka, n, lolos]).toEqual([buka, n, !dalam]);
    }
  }
});

test.each([
  ["names in one block", `fungsi f() { ${"tetap a = 1; ".repeat(BANYAK)} }`, 0],
  ["elements", `x = [${"a(b), ".repeat(BANYAK)}1];`, 0],
  ["broken statements", "x = (;\n".repeat(5000), 100],
  ["broken members", `kelas A { ${"a = (\n".repeat(5000)} }`, 5000],
  ["closing braces", "}".repeat(5000), 1],
  ["closing braces on lines of their own", "};\n".repeat(5000), 100],
])("%s by the thousand are read in one go", (_, sumber, galat) => {
  expect(parseToleran(tokenisasi(sumber)).galat).toHaveLength(galat);
});
