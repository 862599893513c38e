// @test stateless
import { describe, expect, test } from "vitest";
import { prosesJsAsli, sisipUlangJsAsli } from "../../../src/engine/komponen/js-asli.ts";
import { cariZonaMentah } from "../../../src/engine/komponen/zona-mentah.ts";

const baris = (...isi: string[]) => isi.join("\n");

describe("js_asli", () => {
  const teks = baris("a;", "  js_asli { ", "  x = `}`;", "  // }", "y() }", "b;");
  const { sourceBersih, daftarBlokJs } = prosesJsAsli(teks, cariZonaMentah(teks));

  test("menjadi satu pernyataan tanpa menggeser baris", () => {
    expect(sourceBersih).toBe(baris("a;", "__js_asli_0__;", "", "", "", "b;"));
    expect(daftarBlokJs).toEqual([
      { placeholder: "__js_asli_0__", badan: "  x = `}`;\n  // }\ny() ", baris: 2, akhir: 4 },
    ]);
  });

  test("kembali ke kode hasil dengan penanda barisnya", () => {
    const js = baris("/*@kwg-baris:1*/a;", "/*@kwg-baris:2*/  __js_asli_0__;", "b;");
    expect(sisipUlangJsAsli(js, daftarBlokJs, { penandaBaris: true })).toBe(
      baris(
        "/*@kwg-baris:1*/a;",
        "/*@kwg-baris:3*/  x = `}`;",
        "/*@kwg-baris:4*/  // }",
        "/*@kwg-baris:5*/y() ",
        "b;",
      ),
    );
  });
});
