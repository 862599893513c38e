// @test stateless
import { expect, test } from "vitest";
import { periksaSumber, periksaSumberToleran } from "../../../src/engine/kompilasi/periksa.ts";
import { parseKomponen } from "../../../src/engine/komponen/parser.ts";
import { parseRuteDariSource } from "../../../src/engine/rute/parser.ts";

// The text behind a fault of the tokenizer is not read, and that it is missing is no fault of the user's.
test.each([
  'kelas A {\n  a() { ini.#b; }\n  c = "',
  'coba {\n  a();\n} tangkap {\n  "',
  "coba {\n  a();\n}\n@",
  "tetap a =\n  @ + 1;",
  "lempar @;",
])("reports only the fault itself: %j", (teks) => {
  const { galat } = periksaSumberToleran(teks);
  expect(galat.map((satu) => satu.baris)).toEqual([teks.split("\n").length]);
});

test("knows the names that are declared in the text that was not read", () => {
  const teks = 'f(a, b);\ntetap c = "\nfungsi f() { }\ntetap a = 1;';
  expect(periksaSumberToleran(teks).peringatan.map((satu) => satu.nama)).toEqual(["b"]);
});

// Where the script engine words the fault, only the block that it blames counts.
test.each([
  ["js_asli {\n  a();\n}\njs_asli {\n  b(;\n}\njs_asli {\n  c();\n}", 4],
  ["tetap a = 1;\njs_asli {\n  b();\n}\njs_asli {\n  const a = 2;\n}", 5],
  ["fungsi f() {\n  js_asli {\n    return await g();\n  }\n}", 2],
])("names the native block that is no JavaScript: %j", (teks, baris) => {
  const galat = new RegExp(`^Isi blok js_asli bukan JavaScript yang sah: .+ \\(baris ${baris}\\)$`);
  expect(periksaSumberToleran(teks).galat.map((satu) => satu.message)).toEqual([
    expect.stringMatching(galat),
  ]);
  expect(periksaSumber(teks).galat?.message).toMatch(galat);
});

test("says of a misshapen import what a run says, and goes on behind it", () => {
  const teks = 'pakai A dari "a.kwg"\ntetap b = 1;\ntetap c = ;\n';
  const galat = periksaSumberToleran(teks).galat.map((satu) => satu.message);
  expect(galat).toEqual([periksaSumber(teks).galat?.message, expect.stringContaining("baris 3")]);
});

test("explains a mistake in a client block as a run does", () => {
  const teks = "klien {\n  tetap setengah = 7 // 2;\n}\n";
  const galat = periksaSumberToleran(teks).galat.map((satu) => satu.message);
  expect(galat).toEqual([periksaSumber(teks).galat?.message]);
  expect(galat[0]).toContain('pembagian harus ditulis dengan satu "/"');
});

test("tells a client block that a name belongs to the server code", () => {
  const teks =
    'pakai A dari "a.kwg";\ntetap menu = [];\nklien {\n  menu.panjang;\n  A();\n  menuu();\n}\n';
  const pesan = /^"(?:menu|A)" dideklarasikan di kode server/;
  for (const { peringatan } of [periksaSumber(teks), periksaSumberToleran(teks)]) {
    expect(peringatan.map((p) => [p.baris, pesan.test(p.pesan)])).toEqual([
      [4, true],
      [5, true],
      [6, false],
    ]);
  }
});

test("tells a client block that a name is the browser's, where the page has one too", () => {
  const teks =
    'tetap status = "baru";\nklien {\n  konsol.catat(status, name);\n}\nklien {\n  tetap status = 1;\n  konsol.catat(status);\n}\n';
  expect(periksaSumber(teks).peringatan.map((p) => [p.baris, p.pesan])).toEqual([
    [3, expect.stringMatching(/^"status" di blok klien adalah milik browser/)],
  ]);
});

// The later stages walk the tree by recursion, and every browser has another stack.
test("explains a chain that is too long as a run does, and nothing else", () => {
  const teks = `tetap a = ${"1 + ".repeat(3000)}1;\ntetap b = takAda;`;
  expect(periksaSumberToleran(teks)).toEqual({
    galat: [periksaSumber(teks).galat],
    peringatan: [],
  });
});

test("lists findings however many there are", () => {
  const teks = `f("${"\\a".repeat(150_000)}");`;
  expect(periksaSumberToleran(teks).peringatan).toHaveLength(150_001);
});

test("refuses a text with the marks of a conflict, wherever they stand", () => {
  const teks = "kembalikan html {\n<<<<<<< HEAD\n<p>a</p>\n=======\n<p>b</p>\n>>>>>>> lain\n};";
  const { galat } = periksaSumber(teks);
  expect(galat?.message).toBe("Tanda konflik Git: pilih satu versi, hapus tandanya (baris 2)");
  expect(periksaSumberToleran(teks)).toEqual({ galat: [galat], peringatan: [] });
  for (const baca of [parseKomponen, parseRuteDariSource]) {
    expect(() => baca(`\n${teks}`)).toThrow("Tanda konflik Git: pilih satu versi");
  }
});
