// @test stateless
import { expect, test } from "vitest";
import {
  definisi,
  highlight,
  hover,
  rujukan,
  siapkanRename,
  ubahNama,
} from "../../../src/engine/lsp/navigasi.ts";
import type { RentangLsp } from "../../../src/engine/lsp/protokol.ts";
import { terapkan } from "../../../src/engine/lsp/rename/bukti.ts";
import { denganKursor, URI } from "./kursor.ts";

/**
 * Rows put the cursor in with replace, which changes the first match only; the longer patterns
 * choose the intended occurrence. The second class inherits "nama", so that both "ini" and "induk"
 * have to lead to the first class.
 */
const KELAS = `kelas Hewan {
  #umur = 1;
  statis jenis = 2;
  nama() { kembalikan \`\${ini.#umur}\`; }
}
kelas Anjing turunan Hewan {
  suara() { kembalikan ini.nama() + induk.nama(); }
}`;

/** "line:character-character", both from 0. */
function letak({ start, end }: RentangLsp): string {
  // The end line is left out, as the ranges tested here are names on a single line.
  return `${start.line}:${start.character}-${end.character}`;
}

/** Code line and explanation of a hover. */
function uraian(teks: string): [string, string] | null {
  const { dokumen, posisi } = denganKursor(teks);
  const isi = hover(dokumen, posisi)?.contents.value;
  // Splits the hover into the one code line of its fenced block and the text after a blank line,
  // which may be absent and then becomes an empty string. The code group cannot cross a newline,
  // so a hover of another shape gives null like a missing one.
  const bagian = isi && /^```kawung\n(.*)\n```(?:\n\n([\s\S]*))?$/.exec(isi);
  return bagian ? [bagian[1], bagian[2] ?? ""] : null;
}

test.each<[teks: string, kode: string | null, keterangan?: string]>([
  ["selama¦ (benar) { }", "selama", "Kata kunci Kawung (padanan JavaScript: `while`)."],
  ["a(¦tak_terdefinisi);", "tak_terdefinisi", "Nilai bawaan (padanan JavaScript: `void 0`)."],
  ["a(1 d¦an 2);", "dan", "Operator kata (padanan JavaScript: `&&`)."],
  ["a( ¦ );", null],
  ['a("se¦lama");', null],
  ["// se¦lama", null],
  ["matematika.p¦i;", "matematika.pi", "Anggota objek bawaan (padanan JavaScript: `Math.PI`)."],
  ["tetap matematika = 1;\nmatematika.p¦i;", null],
  [
    "x.panj¦ang;",
    ".panjang",
    "Nama Indonesia untuk `length`. Bila objeknya punya anggota bernama sama, anggota itu yang dipakai.",
  ],
  ["baru P¦eta();", "Peta", "Objek bawaan Kawung. Anggota: ."],
  ["fetch¦();", "fetch", "Fungsi global dari host (server/dev server)."],
  ["permintaan¦;", "permintaan", "Variabel global dari host (server/dev server)."],
  [
    "\n\ntetap batas = 10;\na(ba¦tas);",
    "tetap batas",
    "konstanta (tidak dapat diubah) · diisi angka\n\nDideklarasikan di baris 3.",
  ],
  [
    "asinkron fungsi f(a, { b }) { }\nf¦();",
    "asinkron fungsi f(a, {...})",
    "fungsi\n\nDideklarasikan di baris 1.",
  ],
  ["luar¦: selama (benar) { berhenti luar; }", "luar", "Dideklarasikan di baris 1."],
  [
    "tetap a = 1;\ntetap b = a¦ +;",
    "tetap a",
    "konstanta (tidak dapat diubah) · diisi angka\n\nDideklarasikan di baris 1.",
  ],
  ["tetap a = 1;\ntetap b = { a¦: + };", null],
  ["html { <p>{{ fet¦ch() }}</p> };", "fetch", "Fungsi global dari host (server/dev server)."],
  [
    "x(`${konsol.cat¦at}`);",
    "konsol.catat",
    "Anggota objek bawaan (padanan JavaScript: `console.log`).",
  ],
  [KELAS.replace("ini.nama", "ini.¦nama"), "nama", "Anggota metode dari kelas `Hewan`."],
  [
    KELAS.replace("statis jenis", "statis je¦nis"),
    "jenis",
    "Anggota statis field dari kelas `Hewan`.",
  ],
  [
    KELAS.replace("ini.#umur", "ini.#um¦ur"),
    "#umur",
    "Anggota privat: field dari kelas `Hewan`. Hanya dapat diakses dari dalam badan kelas.",
  ],
  [
    KELAS.replace("induk.nama", "in¦duk.nama"),
    "induk",
    "Kelas induk: `Hewan`. `induk(...)` memanggil konstruktornya; `induk.nama` mengakses anggotanya (nama JS apa adanya).",
  ],
])("hover %j", (teks, kode, keterangan) => {
  // Null rows cover places with nothing to explain: spaces, strings, comments, an object key, and
  // a member of "matematika" once the document declares that name itself.
  expect(uraian(teks)).toEqual(kode === null ? null : [kode, keterangan]);
});

/** Where the definition is, then the references and their kinds: "t" writes, "b" reads. */
test.each<[teks: string, definisi: string | null, rujukan: string]>([
  ["tetap a = 1;\nf¦(a);\nfungsi f(a) { a; }", "2:7-8", "b1:0-1 t2:7-8"],
  ["tetap a = 1;\nf(¦a);\nfungsi f(a) { a; }", "0:6-7", "t0:6-7 b1:2-3"],
  ["ubah a = 1;\na¦ = 2;\na++;", "0:5-6", "t0:5-6 t1:0-1 t2:0-1"],
  ["tetap a = 1;\nx(a¦ +);", "0:6-7", "t0:6-7 b1:2-3"],
  ["tetap a = 1;\nx(`${a¦}` +);", "0:6-7", "t0:6-7 b1:5-6"],
  ["tetap a¦ = 1;\nx(`${a}` +);", "0:6-7", "t0:6-7 b1:5-6"],
  ["x¦(1);\nx(2);", null, "b0:0-1 b1:0-1"],
  ["a(1¦2);", null, ""],
  [KELAS.replace("ini.nama", "ini.¦nama"), "3:2-6", "t3:2-6 b6:27-31 b6:42-46"],
  [KELAS.replace("#umur = 1", "#um¦ur = 1"), "1:2-7", "t1:2-7 b3:29-34"],
])("definisi dan rujukan %j", (teks, seharusnya, daftar) => {
  const { dokumen, posisi } = denganKursor(teks);
  const tujuan = definisi(dokumen, posisi);
  // A missing definition passes through as null, the value those rows expect.
  expect(tujuan && letak(tujuan.range)).toBe(seharusnya);
  const sorotan = highlight(dokumen, posisi);
  expect(sorotan.map(({ range, kind }) => (kind === 3 ? "t" : "b") + letak(range)).join(" ")).toBe(
    daftar,
  );
  // An undeclared name still has highlights, but there is no declaration to include or leave out,
  // so the remaining checks do not apply.
  if (!seharusnya) return;
  const tanpaDeklarasi = rujukan(dokumen, posisi, { termasukDeklarasi: false });
  // By default the references include the declaration and must agree with the highlights in place
  // and order.
  expect(rujukan(dokumen, posisi).map(({ range }) => letak(range))).toEqual(
    sorotan.map(({ range }) => letak(range)),
  );
  // Leaving out the declaration must remove precisely the range that the definition pointed to.
  expect(tanpaDeklarasi.map(({ range }) => letak(range))).not.toContain(seharusnya);
});

/** The renamed text, or why there is none. */
function gantiNama(teks: string, baru: unknown): string {
  const { dokumen, posisi } = denganKursor(teks);
  try {
    // Applies the edits for the one document, so the rows can state whole texts instead of edit
    // lists. No entry for it means no edits.
    return terapkan(dokumen.teks, ubahNama(dokumen, posisi, baru).changes[URI] ?? []) ?? "";
  } catch (galat) {
    // A refusal comes back as text, which lets one table hold both successful renames and the
    // reasons for failed ones.
    return String(galat);
  }
}

/**
 * Shared by the rows with keywords, a leading digit, a space or a dollar sign in the new name.
 */
const TAK_SAH =
  'bukan nama yang sah: pakai huruf Latin, angka, "_" atau "$", tidak diawali angka, dan bukan kata kunci Kawung.';

// A shorthand must be written out, or the property would change its name too: { x } becomes { x: y
// }, in literals and in patterns. Most refusals protect meaning. Calling a variable "Math" would
// capture what matematika.pi stands for, and calling a parameter "induk" would turn x.y() into a
// call on the parent class. Code in js_asli is not rewritten, so a name found there blocks the
// rename.
test.each<[teks: string, baru: string | null, hasil: string]>([
  ["tetap x¦ = 1;\ntetap o = { x };", "y", "tetap y = 1;\ntetap o = { x: y };"],
  ["tetap { x¦ } = o;\nf(x);", "y", "tetap { x: y } = o;\nf(y);"],
  ["tetap x¦ = 1;\nf(x +);", "y", "tetap y = 1;\nf(y +);"],
  [
    "a¦: selama (benar) { berhenti a; }\nb: selama (benar) { }",
    "b",
    "b: selama (benar) { berhenti b; }\nb: selama (benar) { }",
  ],
  [KELAS.replace("#umur = 1", "#um¦ur = 1"), "usia", KELAS.replaceAll("#umur", "#usia")],
  [
    'pakai Kartu dari "Kartu.kwg";\nKar¦tu(a: 1);',
    "Kotak",
    'pakai Kotak dari "Kartu.kwg";\nKotak(a: 1);',
  ],
  [
    'pakai { kapital sebagai b } dari "bawaan:teks";\nb¦("");',
    "besar",
    'pakai { kapital sebagai besar } dari "bawaan:teks";\nbesar("");',
  ],
  ["tetap x¦ = 1;", "x", "tetap x = 1;"],
  ["tetap x¦ = 1;", "", "Nama baru tidak boleh kosong."],
  ["tetap x¦ = 1;", "a".repeat(201), "Nama baru tidak boleh kosong."],
  ["tetap x¦ = 1;", null, "Nama baru tidak boleh kosong."],
  ...["jika", "dan", "kosong", "1a", "a b", "a$"].map((nama): [string, string, string] => [
    "tetap x¦ = 1;",
    nama,
    TAK_SAH,
  ]),
  ["tetap x¦ = 1;", "class", "kata cadangan JavaScript"],
  ["tetap x¦ = 1;", "__kwgA", 'Awalan "__kwg" dicadangkan'],
  ["matematika¦.pi;", "y", '"matematika" bukan deklarasi di berkas ini'],
  ["jika¦ (benar) { }", "y", "Tidak ada nama di posisi ini."],
  ['tetap x¦ = 1;\nf("a);', "y", "Dokumen memuat galat leksikal"],
  ["tetap x¦ = 1;\njs_asli {\n  f(x);\n}", "y", '"x" juga muncul di dalam blok js_asli'],
  ["tetap x¦ = 1;\njs_asli {\n  f(...x);\n}", "y", '"x" juga muncul di dalam blok js_asli'],
  ["tetap x¦ = 1;\njs_asli {\n  f(y);\n}", "y", '"y" sudah dipakai di dalam blok js_asli'],
  [
    "kelas A { #x¦ = 1; m() {\n  js_asli {\n    this.#x;\n  }\n} }",
    "y",
    '"#x" juga muncul di dalam blok js_asli',
  ],
  ["tetap x¦ = 1;\ntetap y = 2;", "y", '"y" sudah dideklarasikan di lingkup yang sama.'],
  ["tetap y = 1;\nfungsi f() {\n  tetap x¦ = 2;\n  y;\n}", "y", '"y" sudah dipakai di baris 4'],
  [
    "tetap x¦ = 1;\nfungsi f(y) {\n  x;\n}",
    "y",
    'Di baris 3, "y" sudah dideklarasikan di lingkup yang lebih dalam',
  ],
  ["a¦: selama (benar) { b: selama (benar) { } }", "b", 'Label "b" sudah dipakai'],
  ["tetap x¦ = 1;\nf(matematika.pi);", "Math", "Verifikasi gagal: halaman.indo"],
  ["kelas A { m(x¦) { x.y(); } }", "induk", "ada nama yang berubah artinya"],
  [
    KELAS.replace("ini.nama", "ini.¦nama"),
    "y",
    'Mengganti nama anggota publik "nama" tidak didukung',
  ],
  ["kelas A { #a¦ = 1; #b = 2; }", "b", '"#b" sudah dideklarasikan di kelas ini.'],
  ["kelas A { #a = 1; m() { js(); } }\nini.#a¦;", "b", 'Nama privat "#a" tidak dideklarasikan'],
  [
    "kelas A { #a¦ = 1;\nm() { kelas B { #b = 1; n(x) { x.#a; } } } }",
    "b",
    'Di baris 2, "#b" sudah dideklarasikan di kelas bersarang',
  ],
  [
    "kelas A { #b = 1; m() { kelas B { #a¦ = 1; n(x) { x.#b; } } } }",
    "b",
    '"#b" sudah dipakai di baris 1',
  ],
])("ganti nama di %j menjadi %j", (teks, baru, hasil) => {
  // Compared as a part, because refusals are quoted only by their telling phrase.
  expect(gantiNama(teks, baru)).toContain(hasil);
});

test("nama yang siap diganti", () => {
  const { dokumen, posisi } = denganKursor("tetap harga = 1;\nf(har¦ga);");
  const range = { start: { line: 1, character: 2 }, end: { line: 1, character: 7 } };
  expect(siapkanRename(dokumen, posisi)).toEqual({ range, placeholder: "harga" });
});
