// @test stateless
import { spawnSync } from "node:child_process";
import { appendFileSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { describe, expect, test } from "vitest";
import { buatGrammar, buatKonfigurasiBahasa, serial } from "../../../src/engine/lsp/grammar.ts";
import { bangunLeksikon, LEKSIKON } from "../../../src/engine/lsp/leksikon.ts";

type Aturan = {
  name?: string;
  include?: string;
  match?: string;
  begin?: string;
  end?: string;
  patterns?: Aturan[];
};
const { repository, ...grammar } = buatGrammar();
const aturan = (nama: string): Aturan => repository[nama] as Aturan;
const pola = (aturan: Aturan) => new RegExp(aturan.match ?? aturan.begin ?? "(?!)", "u");

test("leksikon mengurutkan yang panjang dahulu, lalu menurut kode, dan memuat semua kata kunci", () => {
  expect(LEKSIKON.kontrol.join(" ")).toBe(
    "kembalikan atau_jika melainkan akhirnya berhenti awakutu tangkap lanjut lempar selama untuk coba jika",
  );
  expect(LEKSIKON.globalHost.join(" ")).toBe(
    "clearImmediate queueMicrotask clearInterval clearTimeout setImmediate setInterval lingkungan permintaan setTimeout basisData respons fetch",
  );
  expect(LEKSIKON.objekBawaan.indexOf("Larik")).toBeLessThan(LEKSIKON.objekBawaan.indexOf("angka"));
  expect([LEKSIKON.objekBawaan.length, LEKSIKON.aliasAnggota.length]).toEqual([33, 110]);
  expect(LEKSIKON.takTergolong).toEqual([]);
  expect(bangunLeksikon()).toEqual(LEKSIKON);
});

test("semua rujukan antaraturan ada, dan semua pola sah", () => {
  const sertakan = new Set<string>();
  const periksa = (nilai: unknown): void => {
    if (typeof nilai !== "object" || nilai === null) return;
    for (const [kunci, isi] of Object.entries(nilai)) {
      if (kunci === "include" && typeof isi === "string" && isi.startsWith("#")) {
        sertakan.add(isi.slice(1));
      } else if (
        (kunci === "match" || kunci === "begin" || kunci === "end") &&
        typeof isi === "string"
      ) {
        expect(() => new RegExp(isi, "u"), isi).not.toThrow();
      } else periksa(isi);
    }
  };
  periksa({ grammar, repository });
  expect([...sertakan].filter((nama) => !(nama in repository))).toEqual([]);
});

describe("kata diwarnai oleh aturan pertama yang cocok", () => {
  const daftar = aturan("ekspresi").patterns ?? [];
  /** The scope of a "«word»" in its line. */
  const warna = (bertanda: string): string | undefined => {
    const i = bertanda.indexOf("«");
    const teks = bertanda.replace(/[«»]/g, "");
    return daftar.find((satu) => {
      if (satu.match === undefined) return false;
      const cari = new RegExp(satu.match, "uy");
      cari.lastIndex = i;
      return cari.test(teks);
    })?.name;
  };
  /** Reads a text as code editors do, and tells the blocks and insertions around a "«word»". */
  const sekitar = (bertanda: string): string => {
    const sasaran = bertanda.indexOf("«");
    const teks = bertanda.replace(/[«»]/g, "");
    const tumpukan: Aturan[] = [{ patterns: grammar.patterns as Aturan[] }];
    for (let i = 0; ; ) {
      const kini = tumpukan[tumpukan.length - 1];
      const calon = [{ end: kini.end }, ...ratakan(kini.patterns ?? [])].flatMap((satu) => {
        const sumber = satu.match ?? satu.begin ?? satu.end;
        if (sumber === undefined) return [];
        const cari = new RegExp(sumber, "gmu");
        cari.lastIndex = i;
        const hasil = cari.exec(teks);
        return hasil ? [{ satu, awal: hasil.index, akhir: cari.lastIndex }] : [];
      });
      // Of those that match first, the first one wins.
      const [berikut] = calon.sort((a, b) => a.awal - b.awal);
      if (!berikut || berikut.awal >= sasaran) break;
      if (berikut.satu.begin) tumpukan.push(berikut.satu);
      else if (!berikut.satu.match) tumpukan.pop();
      i = Math.max(berikut.akhir, i + 1);
    }
    return tumpukan.flatMap(({ name }) => name?.split(".").at(-2) ?? []).join(" ");
  };
  const ratakan = (patterns: readonly Aturan[]): Aturan[] =>
    patterns.flatMap((satu) => {
      if (satu.include) {
        return satu.include.startsWith("#") ? ratakan([aturan(satu.include.slice(1))]) : [];
      }
      return satu.begin || satu.match ? [satu] : ratakan(satu.patterns ?? []);
    });

  test.each([
    ["«atau_jika» (a)", "keyword.control.kawung"],
    ["«geser_kanan» 1", "keyword.operator.word.kawung"],
    ["konsol.«catat»(1)", "support.function.builtin.kawung"],
    ["x.«panjang»", "support.variable.property.builtin.kawung"],
    ["«setTimeout»(f)", "support.function.host.kawung"],
    ["«permintaan».x", "support.variable.host.kawung"],
    ["«kelas» A {", "storage.type.class.kawung"],
    ["tetap «kelas» = 1", undefined],
    ["a =«/b/g»;", "string.regexp.kawung"],
    ["a sama_dengan« /b/g»;", "string.regexp.kawung"],
    ["a «/» b / c", "keyword.operator.kawung"],
  ])("%s: %s", (teks, nama) => expect(warna(teks)).toBe(nama));

  test.each([
    ["kembalikan html { <p>{{ «x» }}</p> }", "html expression"],
    ["html { {{ a.petakan(b => html { <p>{{ «b» }}</p> }) }} }", "html expression html expression"],
    ["html { {{ a.petakan(b => html { <p>{{ b }}</p> }) }} «<p>» }", "html"],
    ["html { {{ f({ a: { b: 1 }}) «+» 1 }} }", "html expression"],
    ["tetap a = `${ { b: 1 }.b «+» 1 } c`;", "template expression"],
    ["tetap a = `${ { b: 1 }.b }`; «tetap» b = 1;", ""],
    ["klien {\n  f(() => { });\n  «tetap» b = 1;\n}", "klien"],
  ])("%s stands in: %s", (teks, harapan) => expect(sekitar(teks)).toBe(harapan));

  test("impor satu baris dan banyak baris dikenali oleh aturan masing-masing", () => {
    const cocok = (teks: string) =>
      ["pakai", "pakai-pustaka", "pakai-pustaka-banyak"].filter((n) => pola(aturan(n)).test(teks));
    expect(cocok('pakai Kartu dari "k.kwg"')).toEqual(["pakai"]);
    expect(cocok('ekspor { a } dari "p.indo"')).toEqual(["pakai-pustaka"]);
    expect(cocok("pakai { a,")).toEqual(["pakai-pustaka-banyak"]);
  });
});

test("berkasnya JSON yang berakhir dengan satu baris baru", () => {
  expect(serial({ a: [] })).toBe('{\n  "a": []\n}\n');
  expect(JSON.parse(serial(buatKonfigurasiBahasa()))).toEqual(buatKonfigurasiBahasa());
});

test("berkas untuk editor lain ditulis, dan yang usang ketahuan", () => {
  const cwd = mkdtempSync(join(tmpdir(), "kawung-grammar-"));
  const perintah = join(import.meta.dirname, "../../../dist/engine/bin/buat-grammar.js");
  const jalankan = (...opsi: string[]) =>
    spawnSync(process.execPath, [perintah, ...opsi], { cwd }).status;
  expect([jalankan("--periksa"), jalankan(), jalankan("--periksa")]).toEqual([1, 0, 0]);
  appendFileSync(join(cwd, "editor/language-configuration.json"), " ");
  expect(jalankan("--periksa")).toBe(1);
  rmSync(cwd, { recursive: true });
});
