// @test stateless
import { describe, expect, test } from "vitest";
import { Dokumen } from "../../../src/engine/lsp/dokumen.ts";
import { lipatanDari } from "../../../src/engine/lsp/lipatan.ts";

const dokumen = (teks: string) => new Dokumen("file:///a.indo", "kawung", 1, teks);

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
    // A fold without a kind joins to a text with a trailing space, which trim removes.
    expect(lipatan.map((l) => [`${l.startLine}-${l.endLine}`, l.kind].join(" ").trim())).toEqual(
      hasil,
    );
  });
});
