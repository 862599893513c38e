// @test stateless
import { describe, expect, test } from "vitest";
import { cariZonaMentah } from "../../../src/engine/komponen/zona-mentah.ts";

const baris = (...isi: string[]) => isi.join("\n");

describe("zona mentah", () => {
  const KASUS: [string, string, number[]][] = [
    ["komentar blok", baris("a /* x", "y", "z */ b", "c"), [1, 2]],
    ["templat", baris("a = `x", "${ `}`", "} `;", "b"), [1, 2]],
    ["blok html", baris("x = html {", "  <p>{{ a }}</p>", "};", "b"), [1, 2]],
    ["string tidak bersambung", baris("a = '`/*';", 'b = "\\"{";', "c"), []],
    ["regex berisi tanda", baris("a = /`[/`]/;", "b = a / c; /* */", "c"), []],
    ["regex sesudah komentar", baris("a = /* x */ // y", " /[`]/;", "b = c /* */ / `", "`;"), [3]],
    ["komentar baris berisi backtick", baris("// `", "a"), []],
    ["isi js_asli dilewati", baris("js_asli {", "a = `", "`;", "}", "/*", "*/"), [5]],
    ["blok klien", baris("klien {", "a = `", "`;", "}", "b"), [1, 2, 3]],
    ["klien tidak ditutup", baris("klien {", "a", "b"), [1, 2]],
    ["templat tidak ditutup mengakhiri pencarian", baris("/*", "*/ a = `", "/*", "*/"), [1]],
  ];
  test.each(KASUS)("%s", (_nama, teks, harapan) => {
    expect([...cariZonaMentah(teks).barisMentah].sort()).toEqual(harapan);
  });

  test("blok klien dengan kedalaman, isi, dan sisa", () => {
    const teks = baris(
      "fungsi f() {",
      "klien {",
      "} x",
      "}",
      "  klien { \r",
      "  jika (a) { b(); } }",
    );
    expect(cariZonaMentah(teks).blokKlien).toEqual([
      { baris: 1, akhir: 2, kedalaman: 1, badan: "", sisa: " x" },
      { baris: 4, akhir: 5, kedalaman: 0, badan: "  jika (a) { b(); } ", sisa: "" },
    ]);
  });

  test("hanya komentar di awal baris yang membuka sisa barisnya", () => {
    const teks = baris("/* a", "*/ x", "y /* */ z", " /* */ /* */ w", "`", "` /* */ v");
    expect([...cariZonaMentah(teks).penutupKomentar]).toEqual([
      [1, 2],
      [3, 12],
    ]);
  });
});
