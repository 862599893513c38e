import { describe, expect, test } from "vitest";
import { kompilasiTeks } from "../../../src/engine/kompilasi/kompilator.ts";
import { prosesJsAsli, sisipUlangJsAsli } from "../../../src/engine/komponen/js-asli.ts";
import { prosesKlien } from "../../../src/engine/komponen/klien.ts";
import { prosesPakai } from "../../../src/engine/komponen/pemanggil.ts";
import { petaNamaImpor, prosesPakaiPustaka } from "../../../src/engine/komponen/pustaka.ts";
import { cariZonaMentah } from "../../../src/engine/komponen/zona-mentah.ts";
import { harapkanLinear } from "../../bantuan/pertumbuhan.ts";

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

describe("impor komponen", () => {
  test("baris impor dikosongkan, yang di zona mentah tetap", () => {
    const teks = baris(
      'pakai Kartu dari "komponen/kartu.kwg"; // ini',
      "/*",
      "*/ pakai B dari 'b.kwg';",
      "tetap t = `",
      'pakai C dari "c.kwg";',
      "`;",
    );
    const { sourceBersih, daftarImport } = prosesPakai(teks, cariZonaMentah(teks));
    expect(daftarImport).toEqual([
      { nama: "Kartu", path: "komponen/kartu.kwg", baris: 1 },
      { nama: "B", path: "b.kwg", baris: 3 },
    ]);
    expect(sourceBersih).toBe(baris("", "/*", "*/", "tetap t = `", 'pakai C dari "c.kwg";', "`;"));
  });
});

describe("impor pustaka", () => {
  test("menjadi deklarasi di baris pertamanya", () => {
    const teks = baris(
      '  pakai { a, b sebagai c } dari "./u.indo";',
      "ekspor { // daftar",
      "  d,",
      "  e sebagai f,",
      '} dari "bawaan:teks";',
      "klien {",
      '  pakai { g } dari "k.indo";',
      "}",
    );
    const { sourceBersih, daftarPustaka } = prosesPakaiPustaka(teks, cariZonaMentah(teks));
    expect(sourceBersih.split("\n").slice(0, 5)).toEqual([
      '  tetap { a, b: c } = __kwg.pakai("u.indo");',
      'tetap { d: __ek_d, e: __ek_f } = __kwg.pakai("bawaan:teks");',
      "",
      "",
      "",
    ]);
    expect(daftarPustaka).toEqual([
      {
        path: "./u.indo",
        nama: [
          { ekspor: "a", lokal: "a" },
          { ekspor: "b", lokal: "c" },
        ],
        baris: 1,
        barisAkhir: 1,
      },
      {
        path: "bawaan:teks",
        nama: [
          { ekspor: "d", lokal: "d" },
          { ekspor: "e", lokal: "f" },
        ],
        baris: 2,
        barisAkhir: 5,
        reekspor: true,
      },
      { path: "k.indo", nama: [{ ekspor: "g", lokal: "g" }], baris: 7, barisAkhir: 7, klien: true },
    ]);
    expect(petaNamaImpor(teks.split("\n"), daftarPustaka[0])).toEqual([
      { baris: 1, ekspor: "a", kolomEkspor: 10, lokal: "a", kolomLokal: 10 },
      { baris: 1, ekspor: "b", kolomEkspor: 13, lokal: "c", kolomLokal: 23 },
    ]);
    expect(
      petaNamaImpor(teks.split("\n"), daftarPustaka[1]).map((n) => [n.baris, n.lokal]),
    ).toEqual([
      [3, "d"],
      [4, "f"],
    ]);
  });
});

test.each([
  ['pakai A dari "a.kwg"', /^Impor komponen ditulis sendirian/],
  ["komponen A(b):", /^Komponen ditulis di berkas \.kwg/],
  ["klien { a(); }", /^Blok klien dibuka oleh baris/],
  ['klien {\n  pakai A dari "a.kwg";\n}', /^Komponen hanya ada di kode server.*\(baris 3\)$/],
  ["klien {\n  js_asli {\n  }\n}", /^Blok js_asli hanya ada di kode server.*\(baris 3\)$/],
])("%j tidak dibaca sebagai pernyataan", (teks, pesan) => {
  expect(() => kompilasiTeks(`\n${teks}`)).toThrow(pesan);
  expect(() => kompilasiTeks(`tetap a = \`\n${teks}\`;`)).not.toThrow();
});

describe("yang ditolak menyebut barisnya", () => {
  const semua = (teks: string) => {
    const zona = cariZonaMentah(teks);
    const komponen = prosesPakai(teks, zona).sourceBersih;
    const pustaka = prosesPakaiPustaka(komponen, zona).sourceBersih;
    return prosesKlien(prosesJsAsli(pustaka, zona).sourceBersih, zona.blokKlien).sourceBersih;
  };
  test.each([
    [
      baris('pakai A dari "a.kwg";', 'pakai A dari "b.kwg";'),
      /^Komponen "A" sudah .* \(baris 2\)$/,
    ],
    ['pakai class dari "a.kwg";', /^Komponen tidak dapat bernama "class".* \(baris 1\)$/],
    [baris("", "js_asli {", "a"), /^Blok js_asli tidak ditutup.* di baris 2 \(baris 3\)$/],
    [
      baris("js_asli {", "} b"),
      /^Tidak boleh ada teks lain sesudah penutup "}" blok js_asli.*2\)$/,
    ],
    [baris("klien {", "a"), /^Blok klien tidak ditutup.* di baris 1 \(baris 2\)$/],
    [baris("klien {", "} b"), /blok klien pada baris yang sama.* \(baris 2\)$/],
    [baris("jika (a) {", "klien {", "}", "}"), /hanya boleh di tingkat atas.* \(baris 2\)$/],
    [baris("klien {", "klien {", "}", "}"), /hanya boleh di tingkat atas.* \(baris 2\)$/],
    [
      baris("tetap a = [", "{ b: 1", "];", "klien {", "}", "klien {", "}"),
      /untuk menutup object.* \(baris 2,/,
    ],
    [baris("fungsi f() {", "  a();", "", "klien {", "}"), /"\{" di baris 1 belum ditutup/],
    ['pakai { } dari "a.indo";', /daftar namanya kosong \(baris 1\)$/],
    ['pakai { a, a } dari "a.indo";', /nama "a" ditulis lebih dari sekali/],
    ['pakai { a } dari "a.indo"', /^Impor pustaka tidak valid: tulis/],
    [baris("pakai {", "a", "tetap b = {};"), /^Impor pustaka tidak valid: tulis.* \(baris 1\)$/],
    [baris("pakai {", "a", "} dr x;"), /^Impor pustaka tidak valid: tulis.* \(baris 3\)$/],
    ['pakai { a } dari "../a.indo";', /^Jalur pustaka "\.\.\/a\.indo" harus dihitung dari akar/],
    ['pakai { a } dari "a.js";', /harus berakhiran \.indo \(baris 1\)$/],
    [baris("", "klien {", 'pakai { a } dari "a.js";', "}"), /berakhiran \.indo \(baris 3\)$/],
    ['pakai { a } dari "bawaan:../x";', /^Nama pustaka bawaan tidak sah/],
    [baris('ekspor { a } dari "a.indo";', 'ekspor { a } dari "b.indo";'), /"a" diekspor lebih/],
  ])("%j", (teks, pesan) => {
    expect(() => semua(teks)).toThrow(pesan);
  });

  test.each<[string, (n: number) => string]>([
    ["satu baris panjang", (n) => 'html = "h" / h; /* x */ {a: `h`} /x/ '.repeat(n)],
    ["js_asli panjang", (n) => `js_asli {\n${"a();\n".repeat(n)}}\n`],
  ])("%s dibaca dalam waktu linear", (_nama, buat) => {
    harapkanLinear(1000, (n) => semua(buat(n)));
  });

  test.each<[string, (n: number) => string]>([
    ["js_asli", (n) => "js_asli {\n".repeat(n)],
    ["klien", (n) => `${"klien {\n".repeat(n)}pakai\n${"}\n".repeat(n)}`],
  ])("kepala %s yang bertumpuk ditolak dalam waktu linear", (_nama, buat) => {
    harapkanLinear(1000, (n) => expect(() => semua(buat(n))).toThrow(/\(baris \d+\)$/));
  });
});
