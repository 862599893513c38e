// @test stateless
import { expect, test } from "vitest";
import { aksiKode, terapkan } from "../../../src/engine/lsp/aksi.ts";
import { Dokumen } from "../../../src/engine/lsp/dokumen.ts";
import { URI } from "./kursor.ts";

const SELURUHNYA = { start: { line: 0, character: 0 }, end: { line: 99, character: 0 } };
const ABAIKAN = (kode: string) => `Abaikan "${kode}" untuk baris ini (// abaikan-analisis)`;

test.each<[teks: string, judul: string, hasil: string | null]>([
  [
    "tetap nama = 1;\nfetch(nam, nama, nam);",
    'Ganti dengan "nama"',
    "tetap nama = 1;\nfetch(nama, nama, nam);",
  ],
  ['fech("a");', 'Ganti dengan "fetch"', 'fetch("a");'],
  ['konsole.catat("a");', 'Ganti dengan "konsol"', 'konsol.catat("a");'],
  ['cetak("a");', 'Ganti dengan "konsol.catat"', 'konsol.catat("a");'],
  ["a.hurufBesar();", 'Ganti dengan "huruf_besar"', "a.huruf_besar();"],
  // Not while the line above is half-typed: the name may be right.
  ["konsol.\ntetap harga = 1;\nkonsol.catat(harga);", 'Ganti dengan "catat"', null],
  [
    "tetap x = 1;\nx = 2;",
    'Ubah deklarasi "x" menjadi "ubah" (agar dapat diisi ulang)',
    "ubah x = 1;\nx = 2;",
  ],
  ['fetch("a\\qb");', "Hapus backslash yang tidak perlu", 'fetch("aqb");'],
  [
    "  awakutu;",
    ABAIKAN("awakutu-tertinggal"),
    "  // abaikan-analisis: awakutu-tertinggal\n  awakutu;",
  ],
  [
    "// abaikan-analisis: kasus-tembus\r\nawakutu;\r\n",
    ABAIKAN("awakutu-tertinggal"),
    "// abaikan-analisis: kasus-tembus, awakutu-tertinggal\r\nawakutu;\r\n",
  ],
  // Left over from what the editor has closed, when its user types that end as well.
  ["klien {\n  a();\n}\nb(() => {\n});\n})\n}", "Hapus", "klien {\n  a();\n}\nb(() => {\n});\n"],
  ["fungsi f() {\n  a(() => {\n  });\n})\n}", "Hapus", "fungsi f() {\n  a(() => {\n  });\n}"],
  ['konsol.catat("a"));', "Hapus )", 'konsol.catat("a");'],
  ["  konsol.catat(“a”);", 'Tulis konsol.catat("a");', '  konsol.catat("a");'],
  // Pasted from a chat: what stands in comments, sound texts and pages may be meant.
  [
    'tetap a = “Jum’at”;\n// “b” – c\nkonsol.catat(‘d’, "e – “f”", 3 – 2);\nkembalikan html { “g” };',
    "Ganti dengan tanda biasa",
    'tetap a = "Jum’at";\n// “b” – c\nkonsol.catat(\'d\', "e – “f”", 3 - 2);\nkembalikan html { “g” };',
  ],
  ["a(“b = ‘c’”, ‘Jum’at’);", "Tulis a(\"b = 'c'\", 'Jum’at');", "a(\"b = 'c'\", 'Jum’at');"],
  [
    "jika (a) {\n\u00a0\u00a0b();\n\u00a0\u00a0c();\n}",
    "Ganti dengan spasi biasa",
    "jika (a) {\n  b();\n  c();\n}",
  ],
  ['tetap a = [\n  "x"\n  "y"\n  "z"\n];', "Tambahkan ,", 'tetap a = [\n  "x",\n  "y",\n  "z"\n];'],
  [
    'klien {\n  dengarkan(pilih("body"), "klik", () => {});\n}',
    'Ganti dengan "click"',
    'klien {\n  dengarkan(pilih("body"), "click", () => {});\n}',
  ],
  [
    "kembalikan html {\n  <ul>{{ [1].petakan(b => <li>{{ b }}</li>) }}</ul>\n};",
    "Ganti dengan html { <li>{{ b }}</li> }",
    "kembalikan html {\n  <ul>{{ [1].petakan(b => html { <li>{{ b }}</li> }) }}</ul>\n};",
  ],
  [
    "kembalikan html {\n  {{ [1].petakan(b => (\n    <li>{{ b }}</li>\n  )) }}\n};",
    "Ganti dengan html { <li>{{ b }}</li> }",
    "kembalikan html {\n  {{ [1].petakan(b => (\n    html { <li>{{ b }}</li> }\n  )) }}\n};",
  ],
  // Behind an attribute without its quote a browser takes the rest of the page for something else.
  [
    'kembalikan html {\n  <a href="/menu>{{ a }}</a>\n  <a href="{{ b }}">b</a>\n};',
    'Tambahkan "',
    'kembalikan html {\n  <a href="/menu">{{ a }}</a>\n  <a href="{{ b }}">b</a>\n};',
  ],
  [
    'kembalikan html {\n  <input name="nama”>\n  <b>a</b>\n};',
    'Ganti ” dengan "',
    'kembalikan html {\n  <input name="nama">\n  <b>a</b>\n};',
  ],
  [
    'kembalikan html { <form method="post action="/a"></form> };',
    'Tambahkan "',
    'kembalikan html { <form method="post" action="/a"></form> };',
  ],
  [
    'kembalikan html { <meta content="width=a, scale=1"><p title="b > c"></p><img src=foto.jpg"> };',
    'Tambahkan "',
    'kembalikan html { <meta content="width=a, scale=1"><p title="b > c"></p><img src="foto.jpg"> };',
  ],
  [
    'kembalikan html { <a href=""/a" rel=""></a> };',
    'Hapus "',
    'kembalikan html { <a href="/a" rel=""></a> };',
  ],
  ...[
    ["kembalikan html {\n  <b>{{ a }</b>\n};", "Tambahkan }"],
    ["kembalikan html {\n  <b>{{ a </b>\n};", "Tambahkan }}"],
    ["kembalikan html {\n  <b>{{{ a }}</b>\n};", "Hapus {"],
    ["kembalikan html {\n  <b>{{ a }}</b>\n);", "Ganti ) dengan }"],
    ["kembalikan html {\n  <b>{{ a }}</b>\n;", "Tambahkan }"],
  ].map(([teks, judul]): [string, string, string] => [
    teks,
    judul,
    "kembalikan html {\n  <b>{{ a }}</b>\n};",
  ]),
  [
    "tetap b = a.petakan(x => html {\n  <b>{{ x }}</b>\n);\nkembalikan html { {{ b }} };",
    "Tambahkan }",
    "tetap b = a.petakan(x => html {\n  <b>{{ x }}</b>\n});\nkembalikan html { {{ b }} };",
  ],
  // Each line of a client block shows its own mistake.
  [
    "klien {\n  dengarkan(a, b, () => {\n    c()\n  })\n}",
    "Tambahkan ;",
    "klien {\n  dengarkan(a, b, () => {\n    c();\n  })\n}",
  ],
  // What is wrong below could not be seen before.
  ['a("b);\na("c);', 'Tambahkan "', 'a("b");\na("c);'],
  ['a("b);\nc()\nd();', 'Tambahkan "', 'a("b");\nc()\nd();'],
  ["jika (a > 3 {\n  b(1;\n}", "Tambahkan )", "jika (a > 3) {\n  b(1;\n}"],
  ["jika (a > 3 { b(); }\nc()", "Tambahkan )", "jika (a > 3) { b(); }\nc()"],
  [
    "if (a) {\n  b();\n} melainkan {\n  c()\n}",
    'Ganti dengan "jika"',
    "jika (a) {\n  b();\n} melainkan {\n  c()\n}",
  ],
  [
    "fungsi. a(b) {\n  c(b)\n  if (b) { c(; }\n}",
    "Hapus .",
    "fungsi a(b) {\n  c(b)\n  if (b) { c(; }\n}",
  ],
  ["pilih (a {\n  kasus 1:\n    b()\n}", "Tambahkan )", "pilih (a) {\n  kasus 1:\n    b()\n}"],
  [
    "fungsi a( {\n  tetap b = 1\n  c(b);\n}",
    "Tambahkan )",
    "fungsi a() {\n  tetap b = 1\n  c(b);\n}",
  ],
  [
    "kelas A {\n  b(c)) { d(c); }\n  e() {\n    d(1 2)\n  }\n}",
    "Hapus )",
    "kelas A {\n  b(c) { d(c); }\n  e() {\n    d(1 2)\n  }\n}",
  ],
  [
    'pakai { rupiah } dari "bawaan:angka"\na()\nb(rupiah(1));',
    'Ganti dengan pakai { rupiah } dari "bawaan:angka";',
    'pakai { rupiah } dari "bawaan:angka";\na()\nb(rupiah(1));',
  ],
  ["a()\nkonsol.cetak(1);", "Tambahkan ;", "a();\nkonsol.cetak(1);"],
  ["konsol.cetak(1);\na()", "Tambahkan ;", "konsol.cetak(1);\na();"],
  ["a = b == 1 || c;", 'Ganti dengan "atau"', "a = b == 1 atau c;"],
  [
    'pakai A dari "a.kwg"\nkembalikan A();',
    'Ganti dengan pakai A dari "a.kwg";',
    'pakai A dari "a.kwg";\nkembalikan A();',
  ],
  ["a(tetap);", ABAIKAN("KesalahanParser"), null],
  [
    'pakai A dari "a.kwg";\njika (!permintaan.sesi) { A(); }\nkembalikan "a";',
    "Tambahkan kembalikan",
    'pakai A dari "a.kwg";\njika (!permintaan.sesi) { kembalikan A(); }\nkembalikan "a";',
  ],
  ["untuk (tetap x dari [1]) { html { <b>{{ x }}</b> }; }", "Tambahkan kembalikan", null],
  // No tap opens a page to everybody.
  ['kembalikan "Halo " + permintaan.query.nama;', ABAIKAN("teks-jadi-html"), null],
  [
    'baru Function("a");',
    ABAIKAN("kode-dinamis"),
    '// abaikan-analisis: kode-dinamis\nbaru Function("a");',
  ],
])("%j: %s", (teks, judul, hasil) => {
  const dokumen = new Dokumen(URI, "kawung", 1, teks);
  const aksi = aksiKode(dokumen, SELURUHNYA, {}).find(({ title }) => title === judul);
  expect(aksi ? terapkan(dokumen, aksi.edit.changes[URI]) : null).toBe(hasil);
});

test.each<[keterangan: string, range: unknown, context: unknown, jumlah: number]>([
  ["jenis perbaikan yang lebih khusus", SELURUHNYA, { only: ["quickfix.saran"] }, 1],
  ["jenis lain", SELURUHNYA, { only: ["refactor"] }, 0],
  ["baris lain", { start: { line: 0, character: 0 }, end: { line: 0, character: 9 } }, {}, 0],
  ["tepat di ujung", { start: { line: 1, character: 7 }, end: { line: 1, character: 7 } }, {}, 1],
  ["rentang rusak", { start: { line: -1, character: 0 }, end: null }, {}, 0],
])("%s", (_keterangan, range, context, jumlah) => {
  const dokumen = new Dokumen(URI, "kawung", 1, "tetap x = 1;\nawakutu;");
  expect(aksiKode(dokumen, range, context)).toHaveLength(jumlah);
});

test("a cure is offered also in a text with more errors than are told", () => {
  const baris = Array.from({ length: 150 }, (_, i) => `ubah n${i} = ${i}`);
  const dokumen = new Dokumen(URI, "kawung", 1, baris.join("\n"));
  const range = { start: { line: 7, character: 0 }, end: { line: 7, character: 20 } };
  const [aksi] = aksiKode(dokumen, range, {});
  expect(terapkan(dokumen, aksi.edit.changes[URI]).split("\n")[7]).toBe("ubah n7 = 7;");
});

test("slanted quotes are replaced from any line that has them, and hide no other mistake", () => {
  const dokumen = new Dokumen(URI, "kawung", 1, "a = 1\na(“b”);\na(“c”);\na(‘d’);");
  const hasil = [0, 2].map((line) => {
    const range = { start: { line, character: 0 }, end: { line, character: 9 } };
    return aksiKode(dokumen, range, {}).map(({ edit }) => terapkan(dokumen, edit.changes[URI]));
  });
  expect(hasil).toEqual([
    ["a = 1;\na(“b”);\na(“c”);\na(‘d’);"],
    [`a = 1\na(“b”);\na("c");\na('d');`],
  ]);
});
