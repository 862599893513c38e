// @test stateless
import { describe, expect, test } from "vitest";
import { Dokumen } from "../../../src/engine/lsp/dokumen.ts";
import type { SimbolDokumen } from "../../../src/engine/lsp/protokol.ts";
import { simbolDokumen } from "../../../src/engine/lsp/simbol-dokumen.ts";

/**
 * Checks the outline that simbolDokumen derives from source text, directly and without a server
 * process. Each case wraps its text in a fresh Dokumen, so no state passes between cases. The
 * symbols are then flattened into short strings, either name, kind and detail or positions, and
 * compared with literals.
 */
const dokumen = (teks: string) => new Dokumen("file:///a.indo", "kawung", 1, teks);

describe("kerangka", () => {
  // Nested symbols are rendered recursively in brackets, so one string pins the whole tree. The
  // kind is the number from the LSP symbol kinds, such as 5 for a class and 12 for a function.
  const tampil = ({ name, detail, kind, children }: SimbolDokumen): string =>
    `${name}/${kind}/${detail}${children.length > 0 ? ` [${children.map(tampil).join(", ")}]` : ""}`;
  const kerangka = (teks: string) => simbolDokumen(dokumen(teks)).map(tampil);
  test.each<[string, string[]]>([
    ['pakai Kartu dari "k.kwg";', ['Kartu/5/pakai "k.kwg"']],
    ["tetap tambah = (a, b) => a + b;", ["tambah/12/tetap · fungsi(a, b)"]],
    [
      "ubah { a, b: [c, ...d] } = n;",
      ["a/13/ubah · destrukturisasi", "c/13/ubah · destrukturisasi", "d/13/ubah · destrukturisasi"],
    ],
    [
      "jika (1) { fungsi x() { } }\nasinkron fungsi f({ a }, ...b) { fungsi g() { } }",
      ["f/12/asinkron fungsi({...}, b) [g/12/fungsi()]"],
    ],
    [
      "kelas Anjing turunan Hewan { konstruktor() { induk(); } #a = 1; ambil b() { kembalikan 1; } statis c() { } [d]() { } statis { } }",
      [
        "Anjing/5/kelas turunan Hewan [konstruktor/9/konstruktor, #a/8/field, b/7/ambil, c/6/statis metode, […]/6/metode]",
      ],
    ],
    ["tetap x = ;\ntetap y = 1;", ["x/14/tetap · belum utuh", "y/14/tetap"]],
    ["js_asli {", []],
  ])("%s", (teks, hasil) => expect(kerangka(teks)).toEqual(hasil));

  test.each([
    "kons\ntetap b = 2;",
    "tetap a =\ntetap b = 2;",
    "konsol.catat(1)\nfungsi b() { }",
    "tetap a =\nasinkron fungsi b() { }",
    "konsol.\ntetap b = 2;",
    "tetap\nkelas b { }",
    "tetap a =\nekspor tetap b = 2;",
  ])("%j: yang belum selesai tidak menelan pernyataan berikutnya", (teks) => {
    // Looks at the last top-level symbol only; whether the unfinished part before it yields a
    // symbol of its own is left open.
    expect(kerangka(teks).at(-1)).toMatch(/^b\//);
  });

  test("rentang sampai sesudah penutup, dan nama impor di tempat tertulisnya", () => {
    const di = (teks: string) =>
      simbolDokumen(dokumen(teks)).map(({ range, selectionRange }) =>
        [range.start, range.end, selectionRange.start]
          .map((p) => `${p.line}:${p.character}`)
          .join(" "),
      );
    // Ends are exclusive: `tetap a = 1;` starts at column 3 and is 12 characters long, hence 1:15.
    expect(di("fungsi f() {\n}  tetap a = 1;\ntetap b = 1")).toEqual([
      "0:0 1:1 0:7",
      "1:3 1:15 1:9",
      "2:0 2:11 2:6",
    ]);
    // The selection starts at the local name `y`, column 12, not at the imported `x`.
    expect(di(' pakai {\n  x sebagai y\n} dari "p.indo";')).toEqual(["0:1 2:16 1:12"]);
  });
});
