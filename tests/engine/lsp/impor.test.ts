// @test stateless
// What scripts use of other files: components and libraries.

import { afterAll, expect, test } from "vitest";
import { lengkapi } from "../../../src/engine/lsp/completion.ts";
import { diagnostikDokumen } from "../../../src/engine/lsp/diagnostik.ts";
import * as komponen from "../../../src/engine/lsp/komponen/navigasi.ts";
import { definisi, hover } from "../../../src/engine/lsp/navigasi.ts";
import { ProyekUji } from "./proyek-uji.ts";

const proyek = new ProyekUji({
  "komponen/kartu.kwg": "\nkomponen Kartu(judul, isi):\n<b>{{ judul }}</b>{{ isi }}<slot />",
  "pustaka/harga.indo":
    'ekspor asinkron fungsi total(a, b) { }\nekspor tetap { pajak, lain: [bea] } = f();\nekspor { kapital sebagai besar } dari "bawaan:teks";',
  "pustaka/rusak.indo": "ekspor tetap a = ;",
});
// The tests in this file share the one project, so it may go only after the last of them has run.
afterAll(() => proyek.hapus());

const PAKAI = 'pakai Kartu dari "komponen/kartu.kwg";\n';

// An empty list means the check must stay silent: an extra argument is tolerated, and names hidden
// behind a single value, a spread or a computed key cannot be known. Two plain strings, however,
// supply neither named parameter. A component path is reported from its first character inside the
// quotes (0:14), a missing library from the opening quote (0:17), and a missing export at the name
// between the braces (2:2).
test.each<[teks: string, temuan: string[]]>([
  [`${PAKAI}Kartu(judul: 1, isi: 2, asing: 3);`, []],
  [`${PAKAI}Kartu(data); Kartu(...data); Kartu({ ...data }); Kartu({ [judul]: 1 });`, []],
  [`${PAKAI}Kartu({ judul, "isi": 1 });`, []],
  [
    `${PAKAI}Kartu({ judul: 1 });`,
    [
      '1:0 Gagal merender komponen "Kartu": Komponen "Kartu" butuh argumen "isi" yang tidak diberikan',
    ],
  ],
  [
    `${PAKAI}Kartu("a", "b");`,
    [
      '1:0 Gagal merender komponen "Kartu": Komponen "Kartu" butuh argumen "judul" yang tidak diberikan (argumen lain yang kurang: isi)',
    ],
  ],
  [
    `${PAKAI}Kartu();`,
    [
      '1:0 Gagal merender komponen "Kartu": Komponen "Kartu" butuh argumen "judul" yang tidak diberikan (argumen lain yang kurang: isi)',
    ],
  ],
  [
    'pakai A dari "komponen/a.kwg";\nA();',
    [
      '0:14 Komponen "A" tidak ditemukan: berkas "komponen/a.kwg" tidak ada. Periksa path pada baris "pakai" dan ejaan nama berkasnya.',
    ],
  ],
  [
    'pakai A dari "a.kwg";',
    [
      '0:14 Komponen "A" tidak ditemukan: berkas "a.kwg" tidak ada. Periksa path pada baris "pakai" dan ejaan nama berkasnya. (belum dipanggil di dokumen ini, jadi belum menggagalkan halaman)',
    ],
  ],
  ['pakai A dari "../a.kwg";', ['0:14 Path komponen "A" "../a.kwg" keluar dari root proyek']],
  [
    'pakai A dari "a.indo";',
    ['0:14 Nama dari pustaka diapit kurung kurawal: tulis pakai { A } dari "a.indo";'],
  ],
  ['pakai { total, pajak, bea, besar } dari "./pustaka/harga.indo";', []],
  [
    'pakai {\n  total,\n  kurang\n} dari "pustaka/harga.indo";',
    [
      '2:2 Pustaka "pustaka/harga.indo" tidak mengekspor "kurang" (ekspor yang tersedia: total, pajak, bea, besar)',
    ],
  ],
  ['pakai { b } dari "pustaka/rusak.indo";', []],
  ['pakai { b } dari "b.indo";', ['0:17 Pustaka "b.indo" tidak ditemukan di akar proyek']],
  [
    'pakai { b } dari "bawaan:b";',
    [
      '0:17 Pustaka bawaan "bawaan:b" tidak ada (tersedia: bawaan:angka, bawaan:larik, bawaan:tanggal, bawaan:teks)',
    ],
  ],
])("temuan %j", (teks, temuan) => {
  // The cursor mark is put at the very end because the position is not used here, and there it
  // leaves the line and column of the sample text alone.
  const { dokumen } = proyek.buka("halaman/a.indo", `${teks}¦`);
  // Other findings on the sample are dropped, so an empty row claims no more than that neither of
  // these two codes was reported.
  const daftar = diagnostikDokumen(dokumen, proyek.opsi())
    .filter(({ code }) => code === "KesalahanPustaka" || code === "KesalahanPemanggilKomponen")
    .map(({ range: { start }, message }) => `${start.line}:${start.character} ${message}`);
  expect(daftar).toEqual(temuan);
});

// On disk the component takes two parameters, and the call supplies both. The text handed to the
// options adds a third, "baru", so the complaint can only come from that text and not from the
// file.
test("komponen yang terbuka diperiksa sebagai ganti yang di disk", () => {
  const { dokumen } = proyek.buka("a.indo", `${PAKAI}kembalikan Kartu(judul: 1, isi: 2);¦`);
  const opsi = proyek.opsi({ "komponen/kartu.kwg": "komponen Kartu(judul, isi, baru):" });
  // The list is not filtered by code here, so the missing argument must be the sole finding of the
  // whole document.
  expect(diagnostikDokumen(dokumen, opsi).map(({ message }) => message)).toEqual([
    expect.stringContaining('butuh argumen "baru"'),
  ]);
});

/** "file line:character" of the definition, and the first lines of the hover. */
test.each<[teks: string, tujuan: string | null, kode: string, keterangan: string]>([
  [
    `${PAKAI}Kar¦tu(judul: 1);`,
    "komponen/kartu.kwg 1:9",
    'pakai Kartu dari "komponen/kartu.kwg"',
    "Deklarasi: `komponen Kartu(judul, isi)`.",
  ],
  [
    `${PAKAI}Kartu(is¦i: 1);`,
    "komponen/kartu.kwg 1:22",
    "(parameter) isi",
    "Parameter komponen `Kartu`: `komponen Kartu(judul, isi)`.",
  ],
  [
    `${PAKAI}kembalikan html { <p>{{ Kartu(is¦i: 1) }}</p> };`,
    "komponen/kartu.kwg 1:22",
    "(parameter) isi",
    "Parameter komponen `Kartu`",
  ],
  [
    PAKAI.replace("Kartu", "Kar¦tu"),
    "komponen/kartu.kwg 1:9",
    'pakai Kartu dari "komponen/kartu.kwg"',
    "Deklarasi: `komponen Kartu(judul, isi)`.",
  ],
  [`${PAKAI}Kartu(as¦ing: 1);`, null, "(argumen) asing", "argumen ini diabaikan saat render"],
  [`${PAKAI}Kartu(slo¦t: 1);`, null, "slot", "Argumen khusus: HTML"],
  [
    'pakai { total } dari "./pustaka/harga.indo";\nto¦tal();',
    "pustaka/harga.indo 0:23",
    "ekspor asinkron fungsi total(a, b) { }",
    "Diimpor dari pustaka `./pustaka/harga.indo`.",
  ],
  [
    'pakai { besar sebagai b¦ } dari "pustaka/harga.indo";',
    "pustaka/harga.indo 2:25",
    'ekspor { kapital sebagai besar } dari "bawaan:teks";',
    "Diimpor dari pustaka `pustaka/harga.indo` (diekspor sebagai `besar`).",
  ],
  [
    'pakai { hilang¦ } dari "pustaka/harga.indo";',
    "halaman.indo 0:8",
    "hilang",
    "Berkas pustaka atau ekspor ini tidak ditemukan.",
  ],
])("definisi dan hover %j", (teks, tujuan, kode, keterangan) => {
  const { dokumen, posisi } = proyek.buka("halaman.indo", teks);
  const lokasi = definisi(dokumen, posisi, proyek.opsi());
  // The empty object keeps the destructuring from failing when there is no definition; line and
  // character are then undefined and are not used by the next check.
  const { line, character } = lokasi?.range.start ?? {};
  // Without a definition the expression yields the falsy location itself, which has to be exactly
  // null to match the row.
  expect(lokasi && `${proyek.nama(lokasi.uri)} ${line}:${character}`).toBe(tujuan);
  const isi = hover(dokumen, posisi, proyek.opsi())?.contents.value;
  // The newlines on both sides tie the expected code to a whole line at the start of the fenced
  // block. Rows with a null target need a hover too, because an undefined text fails here.
  expect(isi).toContain(`\`\`\`kawung\n${kode}\n`);
  // Compared as a part, so a row may quote just the sentence that matters to it.
  expect(isi).toContain(keterangan);
});

test("jalur dan ekspor yang ditawarkan", () => {
  // Labels are kept in the order in which the completion returns them, since two of the checks
  // below compare complete lists.
  const tawaran = (teks: string) => {
    const { dokumen, posisi } = proyek.buka("halaman.indo", teks);
    return lengkapi(dokumen, posisi, proyek.opsi()).items.map(({ label }) => label);
  };
  // Without braces the import is for a component, so neither .indo library may be offered.
  expect(tawaran('pakai Kartu dari "¦')).toEqual(["./komponen/kartu.kwg"]);
  expect(tawaran('pakai { a } dari "pus¦')).toContain("pustaka/harga.indo");
  // "total" already stands between the braces and is left out; the rest keep the order of the
  // export statements.
  expect(tawaran('pakai { total, ¦ } dari "pustaka/harga.indo";')).toEqual([
    "pajak",
    "bea",
    "besar",
  ]);
});

test("berkas komponen", () => {
  // The parameter is declared once and read twice, "lain" is not declared, and there are two
  // slots, so one text serves all the checks below. The cursor is in the second reading.
  const teks =
    "komponen Kartu(judul):\n<b>{{ judul }}</b> {{ lain }}\n<slot /> {{ ju¦dul }}<slot />";
  const { dokumen, posisi } = proyek.buka("k.kwg", teks);
  const di = (line: number, character: number) =>
    komponen.hover(dokumen, { line, character })?.contents.value;
  expect(di(1, 7)).toContain("Dipakai 2 kali di badan komponen ini.");
  expect(di(1, 24)).toContain('"lain" bukan parameter yang dideklarasikan');
  expect(di(2, 2)).toContain("Titik sisip untuk argumen bernama `slot`");
  expect(di(2, 23)).toContain("Slot kedua dan seterusnya");
  // The parentheses of the header open at column 14, so the parameter behind them starts at 15.
  expect(komponen.definisi(dokumen, posisi)?.range.start).toEqual({ line: 0, character: 15 });
  // In the protocol 3 marks a write and 2 a read: the declaration comes first, then the two uses.
  // Leaving out the declaration therefore gives the length 2 in the next check.
  expect(komponen.highlight(dokumen, posisi).map(({ kind }) => kind)).toEqual([3, 2, 2]);
  expect(komponen.rujukan(dokumen, posisi, { termasukDeklarasi: false })).toHaveLength(2);
  expect(komponen.simbolDokumen(dokumen)).toMatchObject([
    { name: "Kartu", detail: "komponen Kartu(judul)", children: [{ name: "judul" }] },
  ]);
  // Rows are line, column, length and type, with line and column counted from 0. The second slot,
  // whose name would be at 2:21, gets no token, and the undeclared "lain" is coloured as a
  // variable rather than a parameter.
  expect(
    komponen.token(dokumen).map(({ baris, kolom, panjang, tipe }) => [baris, kolom, panjang, tipe]),
  ).toEqual([
    [0, 0, 8, "keyword"],
    [0, 9, 5, "class"],
    [0, 15, 5, "parameter"],
    [1, 6, 5, "parameter"],
    [1, 22, 4, "variable"],
    [2, 1, 4, "keyword"],
    [2, 12, 5, "parameter"],
  ]);
  // The call is wrapped in a function so that the refusal is caught by the expectation instead of
  // ending the test.
  expect(() => komponen.siapkanRename(dokumen, posisi)).toThrow('parameter "judul"');
});
