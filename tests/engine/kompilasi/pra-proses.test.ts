// @test stateless
import { describe, expect, test } from "vitest";
import { kompilasiTeks } from "../../../src/engine/kompilasi/kompilator.ts";
import { prosesJsAsli } from "../../../src/engine/komponen/js-asli.ts";
import { prosesKlien } from "../../../src/engine/komponen/klien.ts";
import { prosesPakai } from "../../../src/engine/komponen/pemanggil.ts";
import { prosesPakaiPustaka } from "../../../src/engine/komponen/pustaka.ts";
import { cariZonaMentah } from "../../../src/engine/komponen/zona-mentah.ts";
import { harapkanLinear } from "../../bantuan/pertumbuhan.ts";

const baris = (...isi: string[]) => isi.join("\n");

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
