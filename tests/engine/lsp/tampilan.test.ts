// What an editor draws of a script: its colours, its outline and its folds.

import { describe, expect, test } from "vitest";
import { Dokumen } from "../../../src/engine/lsp/dokumen.ts";
import { lipatanDari } from "../../../src/engine/lsp/lipatan.ts";
import type { SimbolDokumen } from "../../../src/engine/lsp/protokol.ts";
import { simbolDokumen } from "../../../src/engine/lsp/simbol-dokumen.ts";
import { hitungToken, kodekan } from "../../../src/engine/lsp/token-semantik.ts";

/**
 * Exercises three views of the same language: semantic colours, the document outline and folding
 * ranges. Colours are computed from plain text by hitungToken and packed into numbers by kodekan,
 * whereas the outline and the folds start from a Dokumen built here. Each group turns its results
 * into compact strings, so a failing case shows the complete difference. No case depends on
 * another.
 */
const dokumen = (teks: string) => new Dokumen("file:///a.indo", "kawung", 1, teks);

describe("warna menurut makna", () => {
  /** "text:type+modifiers" of every token. */
  const warna = (teks: string): string => {
    // Token positions are a line index and a column, so the text is cut out of the source again; a
    // wrong column or length shows up as wrong text. In `tetap x = 1;` column 6 and length 1 give
    // back `x`.
    const baris = teks.split("\n");
    return hitungToken(teks)
      .map(({ baris: b, kolom, panjang, tipe, modifier }) =>
        [`${baris[b].slice(kolom, kolom + panjang)}:${tipe}`, ...modifier].join("+"),
      )
      .join(" ");
  };
  // The strings list every token, so anything absent must stay uncoloured, such as `=` and the
  // content of `klien` and `js_asli` blocks. Meaning wins over spelling: a declared `konsol` loses
  // its library colour, and `ambil` is a keyword before a getter but a method or function name
  // elsewhere. Incomplete code such as `a + + ;` still gets its colours.
  test.each([
    ["tetap x = 1;", "tetap:keyword x:variable+declaration+readonly 1:number"],
    [
      "asinkron fungsi f(a) { } f();",
      "asinkron:keyword fungsi:keyword f:function+declaration+async a:parameter+declaration f:function",
    ],
    ["konsol.catat(x);", "konsol:namespace+defaultLibrary catat:method+defaultLibrary x:variable"],
    [
      "ubah konsol = 1; konsol.info(1);",
      "ubah:keyword konsol:variable+declaration 1:number konsol:variable info:method 1:number",
    ],
    [
      "a = [0x1F, 1_000.5e-3, .5, /b[/]/g];",
      "a:variable 0x1F:number 1_000.5e-3:number .5:number /b[/]/g:regexp",
    ],
    ['a = "b\\"c" + \'d\';', 'a:variable "b\\"c":string \'d\':string'],
    [
      'pakai Kartu dari "./kartu.kwg";\nKartu(judul: 1);',
      "pakai:keyword Kartu:class+declaration dari:keyword Kartu:class judul:parameter 1:number",
    ],
    [
      "kelas A turunan B { #p = 1; statis m() { ini.#p; } }",
      "kelas:keyword A:class+declaration turunan:keyword B:variable #p:property 1:number statis:keyword m:method+declaration ini:variable #p:property",
    ],
    [
      "ekspor kelas A { ambil b() { } ambil() { } }\no = { atur c(d) { } };\nambil(ekspor);",
      "ekspor:keyword kelas:keyword A:class+declaration ambil:keyword b:property+declaration ambil:method+declaration o:variable atur:keyword c:function d:parameter+declaration ambil:function ekspor:variable",
    ],
    [
      "jika (a dalam b) { hapus c.d; }",
      "jika:keyword a:variable dalam:operator b:variable hapus:keyword c:variable d:property",
    ],
    [
      "kelas A { #b; c = #b dalam d; }",
      "kelas:keyword A:class+declaration #b:property c:property+declaration #b:property dalam:operator d:variable",
    ],
    ["o = { kunci: nilai_ };", "o:variable kunci:property nilai_:variable"],
    [
      "setTimeout(lingkungan);",
      "setTimeout:function+defaultLibrary lingkungan:variable+defaultLibrary",
    ],
    ["klien {\n  x;\n}\njs_asli {\n  y;\n}", "klien:keyword js_asli:keyword"],
    [
      "tetap a = 1;\na + + ;\n",
      "tetap:keyword a:variable+declaration+readonly 1:number a:variable+readonly",
    ],
  ])("%s", (teks, hasil) => expect(warna(teks)).toBe(hasil));

  test("letak dikodekan terhadap token sebelumnya", () => {
    const entri = { panjang: 1, tipe: "variable", modifier: ["declaration", "readonly"] } as const;
    // Each token becomes five numbers: line distance, column distance, length, type and modifier
    // bits. The column is relative only on the same line: 2:4 to 2:10 gives 0, 6, while 3:1 on a
    // new line gives 1, 1. Type 6 is `variable` here, and 3 combines both modifiers.
    const data = kodekan([
      { baris: 2, kolom: 4, ...entri },
      { baris: 2, kolom: 10, ...entri },
      { baris: 3, kolom: 1, ...entri },
    ]);
    expect(data).toEqual([2, 4, 1, 6, 3, 0, 6, 1, 6, 3, 1, 1, 1, 6, 3]);
  });
});

describe("kerangka", () => {
  const tampil = ({ name, detail, kind, children }: SimbolDokumen): string =>
    `${name}/${kind}/${detail}${children.length > 0 ? ` [${children.map(tampil).join(", ")}]` : ""}`;
  const kerangka = (teks: string) => simbolDokumen(dokumen(teks)).map(tampil);
  // Functions nested in a function or members of a class become children, while `x` inside the
  // `jika` block and the static block get no entry. A computed name is shown as `[…]`, and a
  // declaration without its value stays listed as `belum utuh`.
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

  // Every source breaks off in its first statement and goes on with a declaration of `b`, so one
  // pattern can check them all.
  test.each([
    "kons\ntetap b = 2;",
    "tetap a =\ntetap b = 2;",
    "konsol.catat(1)\nfungsi b() { }",
    "tetap a =\nasinkron fungsi b() { }",
    "konsol.\ntetap b = 2;",
    "tetap\nkelas b { }",
    "tetap a =\nekspor tetap b = 2;",
  ])("%j: yang belum selesai tidak menelan pernyataan berikutnya", (teks) => {
    expect(kerangka(teks).at(-1)).toMatch(/^b\//);
  });

  test("rentang sampai sesudah penutup, dan nama impor di tempat tertulisnya", () => {
    // Gives start and end of the whole symbol, then the start of its name, each as zero-based
    // line:character.
    const di = (teks: string) =>
      simbolDokumen(dokumen(teks)).map(({ range, selectionRange }) =>
        [range.start, range.end, selectionRange.start]
          .map((p) => `${p.line}:${p.character}`)
          .join(" "),
      );
    // The range of `f` stops right after its brace at 1:1, although `a` follows on that line.
    // Without a semicolon, `b` ends with its last character at 2:11.
    expect(di("fungsi f() {\n}  tetap a = 1;\ntetap b = 1")).toEqual([
      "0:0 1:1 0:7",
      "1:3 1:15 1:9",
      "2:0 2:11 2:6",
    ]);
    // The range covers the entire import over three lines, but the name points at `y` on the
    // middle one.
    expect(di(' pakai {\n  x sebagai y\n} dari "p.indo";')).toEqual(["0:1 2:16 1:12"]);
  });
});

describe("lipatan", () => {
  test.each<[string, string, string[]]>([
    ["badan tanpa baris penutupnya", "\n\nfungsi f() {\n1;\n2;\n3;\n}", ["2-5"]],
    ["penutup di baris yang sama atau berikutnya", "fungsi f() { }\nfungsi g() {\n}", []],
    ["blok tidak ditutup", "fungsi f() {\n\n\n", []],
    [
      "impor komponen berurutan",
      'pakai A dari "a.kwg";\npakai B dari "b.kwg";\n\npakai C dari "c.kwg";\n\npakai D dari "d.kwg";\npakai E dari "e.kwg";',
      ["0-1 imports", "5-6 imports"],
    ],
    ["blok mentah", "js_asli {\n  a;\n}\nklien {\n  b;\n}", ["0-1", "3-4"]],
    ["js_asli dengan kode di baris penutupnya", "js_asli {\n  a;\n  b; }", []],
    [
      "pilih, kelas, dan panah",
      "pilih (a) {\n  kasus 1:\n    b;\n}\nc = () => {\n  d;\n};",
      ["0-2", "4-5"],
    ],
  ])("%s", (_, teks, hasil) => {
    const lipatan = lipatanDari(dokumen(teks));
    // An undefined kind joins as an empty string, and trimming removes the space it leaves behind.
    expect(lipatan.map((l) => [`${l.startLine}-${l.endLine}`, l.kind].join(" ").trim())).toEqual(
      hasil,
    );
  });
});
