// @test stateless
import { describe, expect, test } from "vitest";
import { hitungToken, kodekan } from "../../../src/engine/lsp/token-semantik.ts";

// Checks semantic colouring in two steps that can fail separately: hitungToken finds tokens with
// absolute positions and meaning, and kodekan packs such tokens into the flat number list that LSP
// clients receive. The first step is compared as readable text, the second with hand-made tokens
// that need no source at all.
describe("warna menurut makna", () => {
  /** "text:type+modifiers" of every token. */
  const warna = (teks: string): string => {
    const baris = teks.split("\n");
    // The token text is sliced from its own line, so the strings check positions along with types.
    // Modifiers follow in the order in which hitungToken lists them.
    return hitungToken(teks)
      .map(({ baris: b, kolom, panjang, tipe, modifier }) =>
        [`${baris[b].slice(kolom, kolom + panjang)}:${tipe}`, ...modifier].join("+"),
      )
      .join(" ");
  };
  // A name is judged by its use: `catat` is a library method on the built-in `konsol`, but `info`
  // on a redeclared `konsol` is a plain method.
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
    // Same type and modifiers for all three tokens, so only the position numbers differ between
    // the groups of five.
    const entri = { panjang: 1, tipe: "variable", modifier: ["declaration", "readonly"] } as const;
    const data = kodekan([
      { baris: 2, kolom: 4, ...entri },
      { baris: 2, kolom: 10, ...entri },
      { baris: 3, kolom: 1, ...entri },
    ]);
    expect(data).toEqual([2, 4, 1, 6, 3, 0, 6, 1, 6, 3, 1, 1, 1, 6, 3]);
  });
});
