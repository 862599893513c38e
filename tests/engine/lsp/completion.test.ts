// @test stateless
import { expect, test } from "vitest";
import { lengkapi } from "../../../src/engine/lsp/completion.ts";
import { harapkanLinear } from "../../bantuan/pertumbuhan.ts";
import { denganKursor } from "./kursor.ts";

function label(teks: string): string[] {
  const { dokumen, posisi } = denganKursor(teks);
  return lengkapi(dokumen, posisi, { snippet: true }).items.map((item) => item.label);
}

/** Names that must and must not be offered; "-" alone: nothing at all. */
type Baris = [teks: string, ada: string, tidak?: string];

const HTML = "fungsi kartu(judul) {\n  tetap isi = 1;\n  kembalikan html {\n    <b>";

const TEMPAT: Baris[] = [
  // Statements and expressions
  ["¦", "jika tetap konsol permintaan baru kosong", "tunggu dan dokumen __kwg console"],
  ["tetap harga = 1;\nha¦", "harga jika"],
  ["tetap harga = 1;\n¦\ntetap diskon = 2;", "harga jika", "diskon"],
  ["konsol\n¦", "dan jika", "kasus"],
  ["tetap a = 1;\ntetap b = ¦", "a konsol fungsi baru", "b jika tetap dan"],
  ["tetap a = 1;\ntetap b = a ¦", "dan atau sama_dengan", "a konsol jika"],
  ["tetap a = 1;\ntetap b = a dan ¦", "a konsol", "dan jika"],
  ["tetap a = 1;\ntetap b = a bila_kosong ¦", "a konsol", "dan"],
  ["tetap a = 1;\njika (¦", "a benar", "jika"],
  ["tetap a = [1];\nuntuk (tetap x dari ¦", "a", "dan"],
  ["tetap a = [1];\nuntuk (tetap { x } dari ¦", "a", "dan"],
  ["kelas Hewan { }\nkelas Anjing turunan ¦", "Hewan", "dan"],
  ["asinkron fungsi f() {\n  ¦\n}", "tunggu f jika"],
  ["fungsi f(a) {\n  tetap b = 1;\n  jika (a) {\n    ¦", "a b f"],
  ["fungsi f(a) {\n  tetap b = 1;\n  konsol.catat(a, ¦", "a b f", "jika"],
  ["fungsi f(a) {\n  tetap b = a.;\n  tetap c = ¦;\n}", "a b f"],
  ["fungsi f(a) { kembalikan a; }\n¦", "f", "a"],
  ["pilih (1) {\n  ¦\n}", "kasus bawaan"],
  ["pilih (1) {\n  kasus 1: ¦\n}", "konsol jika"],
  ["pilih (1) {\n  kasus ¦\n}", "konsol", "dan"],
  ["pilih (1) {\n  kasus f({ a: 1 }):\n    be¦\n}", "berhenti jika"],
  ["pilih (f(1)) {\n  kasus 1:\n    f();\n  ka¦\n}", "kasus bawaan jika"],
  ["pilih (1) {\n  kasus 1:\n    x = a ? b :\n      ¦\n}", "konsol", "kasus jika"],
  ["ekspor ¦", "fungsi tetap kelas", "dan"],
  // Names of the statement that is being typed
  ["f([1].petakan((a, { b: c, ...d }) => ¦));", "a c d", "b"],
  ["f((a) => {\n  tetap e = 1;\n  ¦", "a e jika"],
  ["f((a) => a, ¦", "konsol", "a"],
  ["f(fungsi (a) {\n  untuk (tetap x dari a) {\n    y(¦", "a x"],
  ["f(a => { });\ng(;\n¦", "jika", "a"],
  ["f({ m(a, { b }) {\n  x(¦", "a b konsol", "m"],
  ["f(() => {\n  tetap g = a => a;\n  ¦", "g", "a"],
  ["f(asinkron (e) => {\n  jika (e) {\n    tu¦\n  }\n})", "tunggu e jika"],
  ["f({ asinkron m(a) {\n  g(() => 1, ¦", "tunggu a"],
  ["asinkron fungsi f() {\n  g(() => ¦", "f", "tunggu"],
  ["pilih (1) {\n  kasus 1:\n    tetap { a: b, ...c } = f();\n    tetap [d] = ¦", "b c", "a d"],
  ["untuk (ubah i = 0; i < ¦)", "i"],
  ["kembalikan html { <p>{{ f((b) => ¦) }}</p> };", "b", "jika"],
  ["html { {{ f((b) => html { <li>{{ ¦ }}</li> }) }} };\nfungsi f() { }", "b f", "jika"],
  // Literals and comments of several lines
  ["tetap a = 1;\ntetap b = `x\ny ${ ¦ } z\n`;", "a konsol", "b jika"],
  ["tetap a = 1;\ntetap b = `x\ny ${ [`\n`, 'it', // it's\n  ¦] }`;", "a konsol", "jika"],
  ["tetap a = `x\ny ${ konsol.¦ } z`;", "catat"],
  ["tetap a = `x\ny ${ a } ¦ z`;", "-"],
  ["tetap a = `x\n`; ¦", "a jika"],
  ["f(html {\n  <p></p>\n}, ¦", "konsol", "jika"],
  ["/* a\n*/ ¦", "konsol jika"],
  // New names
  ["tetap ¦", "-"],
  ["asinkron fungsi ha¦", "-"],
  ["kelas ¦", "-"],
  ["ekspor fungsi f(a, { b, ¦", "-"],
  ["f(fungsi (¦))", "-"],
  ["fungsi f(a = ¦", "konsol"],
  // Members
  ["konsol.¦", "catat galat", "panjang jika"],
  ["konsol.¦\ntetap a = 1;", "catat"],
  ["konsol.ca¦", "catat galat"],
  ["matematika?.¦", "pi"],
  ["tetap konsol = { milik: 1 };\nkonsol.¦", "milik", "catat"],
  ['tetap o = { satu: 1, dua() { }, "t-g": 3, "em": 4 };\no.¦', "satu dua em", "t-g panjang"],
  ["tetap data1 = [];\ndata1.¦", "panjang", "jika"],
  ["tetap a = { konsol: 1 };\na.konsol.¦", "panjang", "catat"],
  ["f(x)\n  .¦", "panjang", "jika"],
  ["f(...¦", "konsol", "panjang"],
  ["tetap a = 3.¦", "konsol", "panjang"],
  ["permintaan.¦", "params json", "panjang"],
  ["respons.¦", "alihkan", "panjang"],
  ["fungsi f(permintaan) { permintaan.¦ }", "panjang", "params"],
  // Classes
  ["kelas A {\n  ¦\n}", "konstruktor statis ambil metode", "jika konsol"],
  ["kelas A {\n  konstruktor() { }\n  ¦\n}", "statis", "konstruktor jika"],
  ["kelas A {\n  x = ¦\n}", "konsol", "statis"],
  ["kelas A {\n  statis ¦\n}", "-"],
  ["kelas A {\n  m() {\n    ¦\n  }\n}", "jika konsol", "statis"],
  ["kelas A { x = 1; m() { ini.¦ } }", "x m", "panjang"],
  ["kelas B turunan A { m() { induk.¦ } }\nkelas A { x = 1; statis y() { } }", "x y", "m"],
  ["kelas GalatKu turunan Galat { }\ntetap g = baru GalatKu();\ng.¦", "pesan panjang", "jika"],
  ["kelas A { #x = 1; y = 2; m() { ini.#¦ } }", "x", "y m"],
  ["kelas A { #x = 1; #ya() { } m() { ini.#x¦ } }", "x ya"],
  ["ini.#¦", "-"],
  ["kelas A { #¦ }", "-"],
  // Text, comments and html
  ['tetap a = "ko¦', "-"],
  ["tetap a = `ko¦`", "-"],
  ["tetap b = 1;\ntetap a = `${¦", "b", "jika"],
  ["// ko¦", "-"],
  ["/* ko¦", "-"],
  ["/*\n ko¦\n*/", "-"],
  ["tetap r = /ko¦", "-"],
  [`${HTML}¦\n  };\n}`, "-"],
  [`${HTML}ko¦`, "-"],
  ["tetap a = html { <b>ko¦</b> };", "-"],
  ["tetap a = html { <b></b> };\nko¦", "konsol jika"],
  ["f(html { <b>it's</b> }, ¦)", "konsol", "jika"],
  ["kembalikan html { {{ f(html { <b>ko¦", "-"],
  [`${HTML}{{ ¦`, "judul isi konsol", "jika"],
  [`${HTML}{{ ¦ }}</b>\n  };\n}`, "judul isi konsol", "jika"],
  [`${HTML}{{ judul.¦ }}</b>\n  };\n}`, "panjang", "judul"],
  [`${HTML}{{ judul }}¦</b>\n  };\n}`, "-"],
  [`${HTML}{{ ju¦</b>\n  };\n}`, "judul isi", "jika"],
  [`${HTML}{{ isi.petakan((x) => Kartu(\n  a: ¦\n)) }}</b>\n  };\n}`, "judul x", "jika"],
  [`${HTML}{{ isi.petakan((x) => html {\n  <i>¦</i>\n}) }}</b>\n  };\n}`, "-"],
  ["tetap f = (a) => html {\n  {{ g((b) => html { <i>{{ ¦", "a b", "jika"],
  ["html { {{ g((b) => html {\n  <i¦", "-"],
  ['f("{{", ¦', "konsol", "jika"],
  [`${HTML}{{ f("}") + ju¦`, "judul isi", "jika"],
  ['html { <a href="{{ f("x", ko¦) }}"></a> }', "konsol", "jika"],
  ['tetap a = html { <a href="{{ x }}">t</a> }; f("b"); ¦', "a jika"],
  ['tetap a = html { <a href="/a/{{ f("x") }}/b">t</a> }; f("b"); ¦', "a jika"],
  ['// tulis html {\ntetap a = "\ntetap b = ko¦', "konsol", "jika"],
  [`${HTML}{{ f({\n  a: {} }) }}</b>\n  ¦\n  };\n}`, "-"],
  // Raw JavaScript and client blocks
  ["js_asli {\n  ko¦\n}", "-"],
  ["tetap a = 1;\nklien {\n  tetap b = 2;\n  ¦\n}", "b dokumen jendela", "a permintaan segera"],
  ["klien {\n  tetap b = 2;\n  b.¦", "panjang"],
  ["klien {\n  permintaan.¦\n}", "-"],
  // Imports
  ["pakai ¦", "-"],
  ['pakai { a } dari "¦', "bawaan:teks bawaan:larik", "bawaan:tidak"],
  ["pakai { ¦ }", "-"],
  ['pakai { ¦ } dari "bawaan:teks";', "kapital", "konsol"],
  ['pakai {\n  kapital, // ya,\n  ¦\n} dari "bawaan:teks";', "slug", "kapital"],
  ['pakai { kapital¦ } dari "bawaan:teks";', "kapital"],
  ['pakai { kapital sebagai ¦ } dari "bawaan:teks";', "-"],
  ['ekspor { kapital } dari "bawaan:teks";\n¦', "jika", "__ek_kapital"],
];

test.each(TEMPAT)("%j", (teks, ada, tidak = "") => {
  const ditawarkan = label(teks);
  if (ada === "-") {
    expect(ditawarkan).toEqual([]);
    return;
  }
  expect(ada.split(" ").filter((nama) => !ditawarkan.includes(nama))).toEqual([]);
  expect(tidak.split(" ").filter((nama) => ditawarkan.includes(nama))).toEqual([]);
});

/** What is inserted, and with which key the list is sorted. */
test.each([
  ["fungsi hitung() { }\n¦", true, "hitung", "hitung($0)", "0000hitung"],
  ["fungsi hitung() { }\n¦", false, "hitung", "hitung", "0000hitung"],
  ["fungsi hitung() { }\nhit¦(1);", true, "hitung", "hitung", "0000hitung"],
  ["¦", true, "jika", "jika (${1:kondisi}) {\n\t$0\n}", "0903jika"],
  ["ji¦", false, "jika", "jika (kondisi) {\n\t\n}", "0903jika"],
  ["tetap a = 1;\nfungsi f(b) {\n¦", true, "a", "a", "0001a"],
  ["tetap a = 1;\nfungsi f(b) {\n¦", true, "b", "b", "0000b"],
  ["x.¦", true, "panjang", "panjang", "0000panjang"],
  ["x.¦", true, "pesan", "pesan", "2000pesan"],
  ["x.¦", true, "saring", "saring($0)", "0004saring"],
  ["permintaan.¦", true, "bita", "bita", "1015bita"],
])("%j dengan snippet %s: %s", (teks, snippet, nama, newText, sortText) => {
  const { dokumen, posisi } = denganKursor(teks);
  const { items } = lengkapi(dokumen, posisi, { snippet });
  const item = items.find(({ label }) => label === nama);
  expect(item).toMatchObject({ sortText, textEdit: { newText, range: { end: posisi } } });
});

/** Values are read, and what is handed over is called later by somebody else. */
test.each([
  ["matematika.¦", "pi", "pi"],
  ["matematika.¦", "bulatkan", "bulatkan($0)"],
  ["klien {\n  dokumen.¦\n}", "judul", "judul"],
  ["klien {\n  jendela.¦\n}", "lebar", "lebar"],
  ["fungsi beli() { }\nbe¦", "beli", "beli($0)"],
  ["fungsi beli() { }\ntunda(be¦, 2000);", "beli", "beli"],
  ["fungsi beli() { }\n[1].petakan(¦);", "beli", "beli"],
  ["fungsi beli() { }\n[1].petakan(x => ¦);", "beli", "beli($0)"],
  ["fungsi beli() { }\nfungsi kurangi(a, b) { }\nkurangi(¦);", "beli", "beli($0)"],
  ["fungsi beli() { }\nkonsol.catat([1].saring(f), ¦);", "beli", "beli($0)"],
  ['klien {\n  fungsi beli() { }\n  dengarkan(pilih("#a"), "click", ¦);\n}', "beli", "beli"],
  ["klien {\n  fungsi beli() { }\n  dengarkan(¦);\n}", "beli", "beli($0)"],
  ["klien {\n  fungsi beli() { }\n  tombol.onclick = ¦\n}", "beli", "beli"],
  ["fungsi beli() { }\nubah hasil = ¦", "beli", "beli($0)"],
  ["[1].petakan(angka.¦);", "urai_bulat", "urai_bulat"],
  ["fungsi beli() { }\nbe¦li(5);", "beli", "beli"],
])("%j inserts %s as %s", (teks, nama, newText) => {
  const { dokumen, posisi } = denganKursor(teks);
  const { items } = lengkapi(dokumen, posisi, { snippet: true });
  expect(items.find(({ label }) => label === nama)?.textEdit.newText).toBe(newText);
});

test("reads the text before the cursor once, however many braces are open there", () => {
  harapkanLinear(1000, (n) => {
    const { dokumen, posisi } = denganKursor(`"x\n${`${" ".repeat(50)}{\n`.repeat(n)}a¦`);
    lengkapi(dokumen, posisi, {});
  });
});
