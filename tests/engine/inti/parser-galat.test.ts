// @test stateless
import { describe, expect, test } from "vitest";
import { KesalahanParser, parse } from "../../../src/engine/inti/parser.ts";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";

/** One line of source, the message without its position, and the column that it names. */
type Baris = [sumber: string, pesan: string, kolom: number];

const PEMBARUAN_DI_EKSPRESI =
  "'++' hanya sah sebagai pernyataan yang diakhiri ';' (\"i++;\") atau langkah 'untuk'; di dalam ekspresi pakai pernyataan terpisah \"i += 1;\"";

const DEKLARASI: Baris[] = [
  [
    "ubah x;",
    "Diharapkan '=' setelah nama variabel, ditemukan tanda \";\". Beri nilai, mis. ubah x = 0;",
    7,
  ],
  ["ubah x += 1;", "Diharapkan '=' setelah nama variabel, ditemukan '+='", 8],
  [
    "tetap a = 1, b = 2;",
    "Diharapkan ';' setelah deklarasi, ditemukan tanda \",\". Setiap nama dideklarasikan sendiri: tetap b = …;",
    12,
  ],
  [
    "tetap [a, b];",
    "Diharapkan '=' dan nilai setelah pola (destrukturisasi wajib punya nilai), ditemukan tanda \";\"",
    13,
  ],
  ["tetap {a} += o;", "Diharapkan '=' setelah pola, ditemukan '+='", 11],
  [
    "tetap [a, ...b, c] = x;",
    'Elemen sisa "..." harus yang TERAKHIR dalam pola larik dan tidak boleh punya nilai awal',
    15,
  ],
  ["tetap {...{a}} = o;", 'Sisa objek "..." harus satu nama (bukan pola bersarang)', 11],
  [
    "tetap {...a, b} = o;",
    'Sisa objek "..." harus yang TERAKHIR dalam pola dan tidak boleh punya nilai awal',
    12,
  ],
  [
    "tetap {jika} = o;",
    "Diharapkan ':' dan target setelah kunci pola (atau tulis nama saja: { nama }), ditemukan tanda \"}\"",
    12,
  ],
  [
    "tetap {a: 1} = o;",
    "Diharapkan nama variabel atau pola ([...] / { ... }), ditemukan angka 1",
    11,
  ],
  [
    "fungsi f(a, ...r, b) { }",
    'Parameter sisa "..." harus parameter TERAKHIR dan tidak boleh punya nilai awal',
    17,
  ],
  ["fungsi f(a,) { }", 'Tanda "," ini berlebih: fungsi f(a)', 11],
  [
    "ubah new = 1;",
    '"new" adalah kata cadangan JavaScript dan tidak boleh dipakai sebagai nama (JS hasil kompilasi akan rusak). Gunakan "baru" untuk maksud yang sama.',
    6,
  ],
  [
    "ubah enum = 1;",
    '"enum" adalah kata cadangan JavaScript dan tidak boleh dipakai sebagai nama (JS hasil kompilasi akan rusak). Pilih nama lain.',
    6,
  ],
  [
    "ubah eval = 1;",
    '"eval" tidak boleh dipakai sebagai nama variabel, parameter, fungsi, atau kelas (program berjalan di mode ketat JavaScript). Pilih nama lain.',
    6,
  ],
];

const FUNGSI: Baris[] = [
  [
    "tetap f = fungsi nama() { };",
    'Ekspresi fungsi tidak boleh diberi nama ("nama"). Tulis "fungsi(...) { ... }" untuk fungsi anonim, atau deklarasikan "fungsi nama(...) { ... }" sebagai statement terpisah.',
    18,
  ],
  [
    "x => { }(1);",
    'Fungsi panah berbadan blok tidak dapat langsung diikuti tanda "(": kurungi fungsinya, mis. "(x => { ... })(...)"',
    9,
  ],
  ["fungsi f() {", "Diharapkan '}' untuk menutup blok, ditemukan akhir file", 13],
  [
    "asinkron fungsi f(a = tunggu 1) { }",
    "'tunggu' hanya boleh dipakai di dalam badan fungsi asinkron: tulis \"asinkron fungsi nama() { ... tunggu ... }\" (tingkat atas, fungsi biasa, dan nilai default parameter tidak mendukung tunggu)",
    23,
  ],
  [
    "fungsi f(a) { } fungsi g(f) { f(a: 1); }",
    'Fungsi "f" dideklarasikan dengan parameter posisional biasa ("fungsi f(...)"),  tidak bisa dipanggil dengan argumen bernama. Named argument hanya didukung untuk pemanggilan ke objek/API yang memang menerima satu object (mis. komponen), bukan fungsi biasa hasil "fungsi".',
    37,
  ],
];

const PERNYATAAN: Baris[] = [
  [
    "lempar;",
    "'lempar' membutuhkan nilai yang dilempar (bentuknya: lempar baru Error(\"pesan\");)",
    1,
  ],
  [
    "coba { } akhirnya { } tangkap (e) { }",
    "'tangkap' harus berada sebelum 'akhirnya' dan hanya boleh satu per 'coba'",
    23,
  ],
  [
    "coba { }",
    "'coba' membutuhkan blok 'tangkap' atau 'akhirnya' sesudahnya (bentuknya: coba { ... } tangkap (galat) { ... } akhirnya { ... })",
    1,
  ],
  [
    "untuk (x dari daftar) { }",
    'Variabel iterasi harus dideklarasikan: tulis "untuk (tetap x dari ...)" atau "untuk (ubah x dari ...)"',
    8,
  ],
  [
    "untuk tunggu (tetap x dari s) { }",
    "'untuk tunggu' hanya boleh dipakai di dalam badan fungsi asinkron: tulis \"asinkron fungsi nama() { untuk tunggu (tetap x dari aliran) { ... } }\" (tingkat atas, fungsi biasa, dan nilai default parameter tidak mendukungnya)",
    7,
  ],
  [
    "asinkron fungsi f() { untuk tunggu (tetap x dalam s) { } }",
    "'untuk tunggu' hanya mendukung bentuk 'dari': untuk tunggu (tetap x dari aliran)",
    37,
  ],
  [
    "untuk (ubah i = 0; i < 3; i atau= 1) { }",
    "Diharapkan '=' atau operator gabungan (+= -= *= /= %= **=) pada langkah untuk, ditemukan operator \"atau\"",
    29,
  ],
  [
    "untuk (ubah i = 0; i < 3; o.i += 1) { }",
    "Diharapkan '=' atau operator gabungan (+= -= *= /= %= **=) pada langkah untuk, ditemukan tanda \".\"",
    28,
  ],
  [
    "untuk (;;) { }",
    "Inisialisasi 'untuk' harus berupa deklarasi, mis. 'untuk (ubah i = 0; i < 10; i += 1)' (atau dengan 'tetap'), ditemukan tanda \";\"",
    8,
  ],
  [
    "pilih (x) { tetap a = 1; }",
    "Di dalam 'pilih' diharapkan 'kasus nilai:' atau 'bawaan:', ditemukan kata kunci \"tetap\"",
    13,
  ],
  ["pilih (x) { bawaan: bawaan: }", "'bawaan' hanya boleh satu kali di dalam 'pilih'", 21],
  [
    "a: b: selama (c) { }",
    "Label \"a\" hanya boleh di depan loop ('untuk', 'selama', 'lakukan') atau 'pilih', ditemukan nama \"b\"",
    1,
  ],
  [
    "a: selama (b) { a: selama (c) { } }",
    'Label "a" sudah dipakai oleh pernyataan yang membungkus ini',
    17,
  ],
  [
    "berhenti x;",
    'Label "x" tidak dikenal di sini (tidak ada label yang membungkus pernyataan ini; label tak menembus batas fungsi)',
    10,
  ],
  [
    "a: selama (x) { b: selama (y) { lanjut c; } }",
    'Label "c" tidak dikenal di sini (label yang berlaku: a, b)',
    40,
  ],
  [
    "a: selama (x) { (() => { berhenti a; })(); }",
    'Label "a" tidak dikenal di sini (tidak ada label yang membungkus pernyataan ini; label tak menembus batas fungsi)',
    35,
  ],
  [
    "k: pilih (x) { bawaan: lanjut k; }",
    "\"lanjut k\": label \"k\" milik 'pilih', bukan loop (gunakan 'berhenti' atau beri label pada loop)",
    31,
  ],
  [
    "lakukan { } selama (a)",
    "Diharapkan ';' setelah 'lakukan { ... } selama (...)', ditemukan akhir file: tambahkan di akhir baris ini",
    23,
  ],
  [
    "fungsi f() { ekspor tetap a = 1; }",
    "'ekspor' hanya boleh di tingkat atas berkas pustaka (bukan di dalam blok atau fungsi)",
    14,
  ],
  [
    "ekspor ubah x = 1;",
    "'ekspor' tidak mendukung 'ubah': nilai yang dapat berubah tidak dapat dibagikan (tidak ada ikatan hidup). Ekspor 'tetap', 'fungsi', atau 'kelas'",
    1,
  ],
  [
    "ekspor x;",
    "Setelah 'ekspor' harus ada 'tetap', 'fungsi', atau 'kelas', ditemukan nama \"x\"",
    8,
  ],
];

const PENUGASAN: Baris[] = [
  [
    "{ a } = o;",
    "'{' di awal pernyataan tidak dikenal: Kawung tidak punya blok mandiri. Bila maksudnya object literal, bungkus dengan kurung: ({ ... }) atau simpan dulu ke variabel (tetap o = { ... };)",
    1,
  ],
  ["x = y = 1;", "Diharapkan ';' setelah assignment, ditemukan operator \"=\"", 7],
  ["x atau = 5;", 'Ekspresi tidak valid, ditemukan operator "="', 8],
  [
    "a?.b dan= 1;",
    "Rantai opsional (\"?.\") tidak boleh menjadi sisi kiri 'dan=': JavaScript juga menolaknya. Periksa dulu nilainya, mis. jika (a) { a.b dan= 1; }",
    4,
  ],
  [
    "a?.b++;",
    "Rantai opsional (\"?.\") tidak boleh menjadi sisi kiri '++': JavaScript juga menolaknya. Periksa dulu nilainya, mis. jika (a) { a.b = 1; }",
    4,
  ],
  [
    "f() = 1;",
    'Sisi kiri assignment harus berupa variabel, akses anggota, atau akses indeks (mis. "x", "x.y", atau "x[0]"), ditemukan "Panggilan"',
    3,
  ],
  [
    "1++;",
    'Sisi kiri \'++\' harus berupa variabel, akses anggota, atau akses indeks (mis. "x++", "x.y++", "x[0]++"), ditemukan "Angka"',
    1,
  ],
  [
    "arguments = 1;",
    '"arguments" tidak boleh menjadi target penugasan (program berjalan di mode ketat JavaScript). Pakai variabel lain.',
    1,
  ],
  [
    "[a()] = x;",
    'Target pola harus berupa variabel, akses anggota, akses indeks, atau pola bersarang, ditemukan "Panggilan"',
    2,
  ],
  [";", 'Ekspresi tidak valid, ditemukan tanda ";"', 1],
];

const EKSPRESI: Baris[] = [
  [
    "x >>> 2;",
    'Operator ">>>" tidak dikenal: pergeseran bit ditulis dengan kata "geser_kanan_tanpa_tanda" (mis. a geser_kanan_tanpa_tanda 2)',
    3,
  ],
  ["x < < 2;", 'Ekspresi tidak valid, ditemukan operator "<"', 5],
  // Without its ";" the line would add up with the next one.
  ["a++\nf();", "Diharapkan ';' setelah '++': tambahkan di akhir baris ini", 4],
  ["a[0]++\nf();", "Diharapkan ';' setelah '++': tambahkan di akhir baris ini", 7],
  ["tetap a = i++ + 1;", PEMBARUAN_DI_EKSPRESI, 12],
  ["++i;", "'++' awalan (++i) tidak didukung: tulis 'i++;' sebagai pernyataan atau 'i += 1;'", 1],
  [
    "jenis_dari x ** 2;",
    'Operator unary sebelum \'**\' ambigu: beri kurung, mis. "(jenis_dari a) ** b" atau "jenis_dari (a ** b)"',
    14,
  ],
  [
    "hapus x;",
    '"hapus" hanya untuk anggota objek: hapus o.nama atau hapus o[kunci] (variabel tidak dapat dihapus)',
    7,
  ],
  [
    "hapus o?.a;",
    '"hapus" tidak mendukung rantai opsional ("?."): periksa dulu nilainya, mis. jika (o) { hapus o.nama; }',
    10,
  ],
  [
    "hasilkan 1;",
    "'hasilkan' hanya sah di dalam badan pembangkit (\"pembangkit fungsi nama() { ... }\"); fungsi biasa dan fungsi panah bukan pembangkit",
    1,
  ],
  [
    "pembangkit fungsi g() { hasilkan_dari; }",
    "'hasilkan_dari' butuh ekspresi yang dapat diiterasi: tulis \"hasilkan_dari daftar;\"",
    25,
  ],
  ["[1,, 2];", 'Ekspresi tidak valid, ditemukan tanda ","', 4],
  ["f(a,);", 'Tanda "," ini berlebih: f(a);', 4],
  [
    "g(a, b: 1);",
    "Tidak boleh mencampur argumen posisional dan argumen bernama dalam satu pemanggilan",
    1,
  ],
  [
    "baru Peta;",
    "Diharapkan '(' setelah nama konstruktor pada 'baru' (mis. \"baru Peta()\"), ditemukan tanda \";\"",
    10,
  ],
  [
    "baru Peta(ukuran: 2);",
    "Argumen bernama tidak didukung pada 'baru': konstruktor menerima argumen posisional",
    11,
  ],
  [
    "f`x`;",
    "Template literal bertag (mis. f`...`) tidak didukung. Panggil fungsinya biasa: f(`...`)",
    2,
  ],
  ["f?.`x`;", "Template literal bertag (mis. f?.`...`) tidak didukung", 4],
  ["x = `${/* kosong */}`;", 'Ekspresi kosong di dalam "${ }"', 8],
  ["x = `${a b}`;", 'Ekspresi di dalam "${ }" tidak valid, ada sisa nama "b"', 10],
  ["x = /a/gg;", 'Bendera regex "g" ditulis lebih dari sekali', 5],
  [
    "x = { jika };",
    'Diharapkan \':\' setelah kunci properti (properti singkat hanya untuk nama variabel; tulis "kunci: nilai"), ditemukan tanda "}"',
    12,
  ],
  ["x = { a b };", "Diharapkan ':' setelah kunci properti, ditemukan nama \"b\"", 9],
  [
    'x = { "__proto__": 1 };',
    '"__proto__" tidak boleh menjadi kunci object literal: di JavaScript bentuk itu mengubah prototype objek (celah prototype pollution), bukan membuat properti. Pakai nama lain, atau kunci terhitung ["__proto__"] bila memang butuh properti bernama itu.',
    7,
  ],
  [
    "x = { asinkron ambil y() { } };",
    'Getter/setter (ambil) tidak bisa digabung dengan \'asinkron\'; metode bernama "ambil" ditulis "ambil(...) { ... }"',
    16,
  ],
  ["x = { ambil y(a) { } };", "Getter (ambil) tidak boleh punya parameter", 13],
  [
    "x = { atur y(...a) { } };",
    "Setter (atur) harus punya tepat SATU parameter (bukan parameter sisa)",
    12,
  ],
];

const KELAS: Baris[] = [
  [
    "kelas { }",
    'Deklarasi kelas butuh nama: "kelas Nama { ... }". Kelas tanpa nama hanya sah sebagai ekspresi, mis. "tetap K = kelas { };"',
    1,
  ],
  [
    "kelas A { konstruktor() { } konstruktor() { } }",
    'Kelas hanya boleh punya satu "konstruktor"',
    29,
  ],
  ["kelas A { asinkron konstruktor() { } }", "Konstruktor tidak boleh berupa asinkron", 20],
  [
    "kelas A { x() { } x = 1; }",
    'Anggota "x" sudah dideklarasikan di kelas ini (baris 1). Satu nama hanya boleh sekali, kecuali pasangan ambil/atur',
    19,
  ],
  [
    "kelas A { #a; statis #a; }",
    'Anggota "#a" sudah dideklarasikan di kelas ini (baris 1). Satu nama hanya boleh sekali, kecuali pasangan ambil/atur',
    22,
  ],
  [
    'kelas A { "constructor"() { } }',
    'Nama "constructor" dicadangkan JavaScript untuk konstruktor kelas. Tulis "konstruktor(...) { ... }" untuk konstruktor, atau pakai nama lain',
    11,
  ],
  [
    "kelas A { m() { ini.#y = 1; } }",
    'Nama privat "#y" tidak dideklarasikan di kelas mana pun. Deklarasikan sebagai field atau metode di badan kelas (mis. "#y = nilai;")',
    21,
  ],
  ["o.#y;", 'Nama privat "#y" hanya boleh dipakai di dalam badan kelas yang mendeklarasikannya', 3],
  [
    "kelas A { #x; m() { !#x dalam ini; } }",
    'Nama privat "#x" hanya boleh menjadi operan KIRI \'dalam\' ("#x dalam objek"): JavaScript menolaknya sebagai operan operator lain atau nilai',
    22,
  ],
  [
    "kelas A { m() { induk(); } }",
    "'induk(...)' hanya sah di konstruktor kelas yang memakai 'turunan' (kelas ini tidak punya kelas induk)",
    17,
  ],
  [
    "kelas A turunan B { m() { induk(); } }",
    "'induk(...)' hanya boleh dipanggil langsung di dalam 'konstruktor' (atau fungsi panah di dalamnya). Untuk metode induk tulis \"induk.nama(...)\"",
    27,
  ],
  [
    "kelas A { statis { kembalikan; } }",
    "'kembalikan' tidak boleh dipakai langsung di dalam blok 'statis { }' (blok inisialisasi bukan fungsi)",
    20,
  ],
  ["kelas A { x = 1;", "Diharapkan '}' untuk menutup badan kelas, ditemukan akhir file", 17],
];

/** The tokens are sound Kawung, but JavaScript refuses what they would become. */
const DITOLAK_JAVASCRIPT: [sumber: string, kolom: number][] = [
  ["kelas A { #x; m() { hapus ini.#x; } }", 31],
  ["[eval] = x;", 2],
  ["({ a: arguments } = x);", 7],
  ["({ eval } = x);", 4],
  ["null = 1;", 1],
  ["this += 1;", 1],
  ["true++;", 1],
  ["[this] = x;", 2],
  ["({ null } = x);", 4],
  ["kelas A { p = arguments; }", 15],
  ["kelas A { p = () => [{ arguments }]; }", 24],
  ["kelas A { statis { arguments; } }", 20],
  ["kelas A { [induk.x] = 1; }", 12],
  ["kelas A { m() { induk.#x; } }", 23],
  ["kelas A { statis ambil #x() { } atur #x(v) { } }", 38],
  ['fungsi f(a = 1) { "use strict"; }', 19],
  ['(...a) => { "a"; "use strict"; };', 18],
  ["f(__proto__: 1);", 3],
];

function gagal(sumber: string): KesalahanParser {
  const tokens = tokenisasi(sumber);
  try {
    parse(tokens);
  } catch (galat) {
    if (galat instanceof KesalahanParser) return galat;
    throw galat;
  }
  throw new Error(`Diterima: ${sumber}`);
}

describe.each([
  ["declarations", DEKLARASI],
  ["functions", FUNGSI],
  ["statements", PERNYATAAN],
  ["assignments", PENUGASAN],
  ["expressions", EKSPRESI],
  ["classes", KELAS],
])("refused %s", (_, baris) => {
  test.each(baris)("%s", (sumber, pesan, kolom) => {
    expect(gagal(sumber)).toMatchObject({
      name: "KesalahanParser",
      message: `${pesan} (baris 1, kolom ${kolom})`,
      baris: 1,
      kolom,
    });
  });
});

test.each(DITOLAK_JAVASCRIPT)("refused because JavaScript would: %s", (sumber, kolom) => {
  expect(gagal(sumber)).toMatchObject({ baris: 1, kolom });
});

test.each([
  "kelas A { #x; statis m(o) { kembalikan !(#x dalam o); } }",
  "kelas A { p = fungsi () { kembalikan arguments; }; }",
  "kelas A { m() { kembalikan kelas { [induk.x] = 1; }; } }",
  "kelas A { statis ambil #x() { } statis atur #x(v) { } }",
  "kelas A { #x; m() { kembalikan kelas { n(o) { kembalikan o.#x; } }; } }",
  "kelas A turunan B { konstruktor() { (() => induk())(); } }",
  'fungsi f(a) { "use strict"; }',
  'tetap o = { ["__proto__"]: 1 };',
  "hapus(x);",
  "ekspor = 1;",
  "hasilkan dalam daftar;",
  "pilih(x);",
  "lakukan(1);",
  "a bila_kosong null;",
  "o.jika = o.benar + o.dan;",
])("accepted: %s", (sumber) => {
  expect(parse(tokenisasi(sumber)).badan.length).toBeGreaterThan(0);
});
