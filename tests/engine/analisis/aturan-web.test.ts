// @test stateless
import { describe, expect, test } from "vitest";
import { periksa, ringkas } from "./periksa.ts";

// Every row lists the findings of all rules, so that a rule that speaks up where it should not fails.
const klien = (sumber: string) => ringkas(sumber, { profil: "klien" });

test("jawaban yang tidak dikembalikan", () => {
  const sumber =
    'jika (!permintaan.sesi) { respons.teks("a", 403); }\npermintaan.sesi atau respons.alihkan("/masuk");\nrespons.wajibCsrf();\nrespons.kuki("a", 1);\nfungsi f(respons) { respons.teks("a"); }\ntetap g = () => respons.json(1);\njika (!permintaan.sesi) { html { <p>Masuk</p> }; }\nkembalikan respons.teks("b");';
  const temuan = periksa(sumber);
  expect(temuan.map(({ nama, baris, kolom }) => `${nama} ${baris}:${kolom}`)).toEqual([
    "respons.teks(…) 1:27",
    "respons.alihkan(…) 2:22",
    "respons.wajibCsrf(…) 3:1",
    "html { … } 7:27",
  ]);
  expect(
    temuan.every(({ jenis, menolakBuild }) => jenis === "pernyataan-percuma" && menolakBuild),
  ).toBe(true);
  // The second and third can't simply be returned where they stand.
  expect(temuan.map(({ perbaikan }) => perbaikan?.length)).toEqual([1, undefined, undefined, 1]);
});

/** To return one piece would lose the others. */
test.each([
  ["untuk (tetap m dari menu) { jika (m.ada) { html { <li>a</li> }; } }", "petakan"],
  ["selama (menu.panjang) { html { <li>a</li> }; }", "petakan"],
  ["menu.untuk_setiap((m) => { html { <li>{{ m }}</li> }; });", "petakan"],
  ["html { <h1>a</h1> };\nkembalikan html { <p>b</p> };", "satu html { … }"],
  ["jika (menu) { html { <h1>a</h1> }; }\nkembalikan html { <p>b</p> };", "{{ a ? b : c }}"],
])("potongan halaman yang tidak sampai: %s", (sumber, cara) => {
  const [temuan] = periksa(`tetap menu = [{ ada: benar }];\n${sumber}`);
  expect(temuan?.pesan).toContain(cara);
  expect(temuan?.perbaikan).toBeUndefined();
  expect(temuan?.menolakBuild).toBeUndefined();
});

test("konstanta yang menyebut dirinya sendiri, atau yang lain berkali-kali, tidak menahan pemeriksaan", () => {
  const ganda = Array.from({ length: 40 }, (_, i) => `tetap n${i + 1} = n${i} + n${i};`).join("\n");
  const awal = "tetap n0 = permintaan.query.n;";
  expect(ringkas(`${awal}\n${ganda}\nkembalikan "<b>" + n40;`)).toEqual([
    "teks-jadi-html n40 42:12",
  ]);
  expect(ringkas(`${awal}\ntetap n = n.pangkas();\nkembalikan "Halo " + n;`)).toEqual([
    "akses-sebelum-deklarasi n 2:11",
  ]);
});

/** Each row: the page, and where a visitor's text becomes HTML. */
test.each([
  ['kembalikan "Halo, " + permintaan.query.nama;', ["1:12"]],
  [
    "tetap n = permintaan.query.n bila_kosong 1;\nkembalikan `<p>${n.huruf_besar()}</p>`;",
    ["2:12"],
  ],
  ['tetap { nama } = permintaan.query;\nkembalikan respons.html("<p>" + nama);', ["2:25"]],
  [
    'asinkron fungsi f() {\n  tetap isian = tunggu permintaan.form();\n  kembalikan "Halo " + isian.nama;\n}\nkembalikan f();',
    ["3:14"],
  ],
  [
    'tetap n = permintaan.query.n;\njika (!n) { kembalikan "Isi"; }\nkembalikan "Halo " + n;',
    ["3:12"],
  ],
  [
    'ubah n = permintaan.query.n;\njika (!n) { n = "Tamu"; }\nn = n.pangkas();\nkembalikan "Halo " + n;',
    ["4:12"],
  ],
  [
    'ubah isi = "<h1>Halo</h1>";\nisi += "<p>" + permintaan.query.n;\nisi += kaki();\nkembalikan isi;\nfungsi kaki() { kembalikan "</p>"; }',
    ["2:8"],
  ],
  [
    'tetap kata = permintaan.query.kata;\ncatat(kata);\ntetap ada = ["Kopi"].saring((satu) => satu.termasuk(kata));\nkembalikan "Hasil " + kata + ": " + ada.panjang;\nfungsi catat(x) { konsol.catat(x); }',
    ["4:12"],
  ],
  [
    'tetap menu = { kopi: 5000 };\ntetap n = permintaan.query.n;\njika (!menu[n]) { kembalikan "Tidak ada " + n; }\nkembalikan n + ": " + menu[n];',
    ["3:30"],
  ],
  [
    'tetap menu = ["Kopi"];\ntetap n = permintaan.query.n;\njika (menu.termasuk(n)) { kembalikan "Ada " + n; }\nkembalikan "Tidak ada " + n;',
    ["4:12"],
  ],
  [
    'tetap n = permintaan.query.n;\ntetap ada = ["Kopi"].saring(m => m sama_dengan n);\njika (ada.panjang sama_dengan 0) { kembalikan "Tidak ada " + n; }\nkembalikan "Ada " + n;',
    ["3:47"],
  ],
  ['kembalikan ["<p>", permintaan.query.n.potong(0, 50), "</p>"].gabung("");', ["1:12"]],
  [
    'tetap menu = [{ nama: "Kopi" }];\ntetap n = permintaan.query.n;\ntetap ada = menu.temukan(m => m.nama sama_dengan n);\njika (ada) { kembalikan ada.nama; }\nkembalikan "Tidak ada " + n;',
    ["5:12"],
  ],
  [
    'tetap semua = permintaan.queryDaftar.n;\nfungsi judul(t) { kembalikan "<h1>" + t + "</h1>"; }\nkembalikan judul(permintaan.query.n) + semua.petakan(x => "<li>" + x).gabung("");',
    ["2:30", "3:59"],
  ],
  [
    'tetap n = permintaan.query.n;\npilih (n) { kasus "a": kembalikan "<b>" + n; bawaan: kembalikan "Tidak ada " + n; }',
    ["2:65"],
  ],
  [
    'tetap nilai = { ani: 80 };\ntetap n = permintaan.query.n;\nkembalikan n + ": " + nilai[n];',
    ["3:12"],
  ],
  [
    'tetap n = permintaan.query.n;\nkembalikan ["Kopi"].termasuk(n) ? "Ada " + n : "Tidak ada " + n;',
    ["2:48"],
  ],
  [
    'tetap { n, x } = permintaan.query;\njika (["Kopi"].termasuk(n) dan x > 0) { kembalikan "Ada " + n; }\nkembalikan "Tidak ada " + n;',
    ["3:12"],
  ],
  [
    'tetap n = permintaan.query.n;\nubah isi = "";\njika (n sama_dengan "Kopi") { isi = "Ada " + n; } melainkan { isi = "Tidak ada " + n; }\nkembalikan isi;',
    ["3:69"],
  ],
  [
    'fungsi daftar(d) { kembalikan "<li>" + d.nama + daftar(d.isi) + "</li>"; }\nkembalikan daftar({}) + permintaan.query.n;',
    ["2:12"],
  ],
  [
    'asinkron fungsi f() {\n  tetap isian = tunggu permintaan.form();\n  tunggu simpan(isian);\n  kembalikan "Terima kasih " + isian.nama;\n}\nkembalikan f();',
    ["4:14"],
  ],
  [
    'fungsi predikat(n) { jika (n > 85) { kembalikan "A"; } kembalikan "B"; }\ntetap n = permintaan.query.n;\ntetap p = predikat(n);\nkembalikan "Nilai " + n + p;',
    ["4:12"],
  ],
  [
    'tetap n = permintaan.query.n;\njika (n < 1 atau n > 10) { kembalikan "Tidak"; }\nkembalikan "<p>" + n;',
    ["3:12"],
  ],
  [
    'tetap n = permintaan.query.n;\njika (angka.urai_bulat(n) < 1) { kembalikan "Tidak"; }\nkembalikan "<p>" + n;',
    ["3:12"],
  ],
  [
    'tetap n = permintaan.query.n;\njika (!(n > 0)) { kembalikan "Tidak"; }\nkembalikan "<p>" + n;',
    [],
  ],
  [
    'tetap menu = ["Kopi"];\ntetap n = permintaan.query.n;\njika (menu.cari_indeks(n) < 0) { kembalikan "Tidak ada"; }\nkembalikan "<p>" + n;',
    [],
  ],
  [
    'tetap n = permintaan.query.n;\ntetap suara = {};\nsuara[n] = 1;\nkembalikan "<p>" + n;',
    ["4:12"],
  ],
  ['tetap n = permintaan.query.n;\nwajib_ada(n);\nkembalikan "Halo " + n;', []],
  [
    'tetap n = permintaan.query.n;\nfungsi sah(t) {\n  untuk (tetap h dari t) { jika (!"0123456789".termasuk(h)) { kembalikan salah; } }\n  kembalikan benar;\n}\nkembalikan sah(n) ? "Nomor " + n : "Salah";',
    [],
  ],
  [
    'ubah s = permintaan.query.n;\njika (s) { s = "Masuk"; } melainkan { s = "Keluar"; }\nkembalikan "<p>" + s;',
    [],
  ],
  ["tetap n = permintaan.query.n;\nkembalikan [n, 5000];", []],
  ["kembalikan respons.teks(permintaan.query.n);", []],
  ["kembalikan html { {{ permintaan.query.n }} };", []],
])("teks pengunjung sebagai HTML: %s", (sumber, letak) => {
  const temuan = periksa(sumber, { globalTambahan: ["simpan", "wajib_ada"] });
  expect(temuan.map(({ baris, kolom }) => `${baris}:${kolom}`)).toEqual(letak);
  expect(temuan.every((t) => t.jenis === "teks-jadi-html" && t.menolakBuild)).toBe(true);
});

/** The example stands for the text that is put together where the finding is. */
test.each([
  ['"Halo " + n + ", bayar " + (harga + 2000)', "html { Halo {{ n }}, bayar {{ harga + 2000 }} }"],
  ['kerangka("<h1>" + n + "</h1>")', "html { <h1>{{ n }}</h1> }"],
  ['isi + "<li>" + n + "</li>"', "isi + html { <li>{{ n }}</li> }"],
  ['m.nama + ": <br>" + n + " "', 'html { {{ m.nama }}: <br>{{ n }}{{ " " }} }'],
  ['`<body style="color: ${n}">a</body>`', "html { <p>{{ n }}</p> }"],
])("contoh yang aman: %s", (nilai, contoh) => {
  const [temuan] = periksa(
    `tetap n = permintaan.query.n; tetap harga = 5000; tetap isi = "<b>a</b>"; tetap m = { nama: "Kopi" };\nfungsi kerangka(isi) { kembalikan "<body>" + isi + "</body>"; }\nkembalikan ${nilai};`,
  );
  expect(temuan?.pesan.split(/ Tulis: |, mis\. /)[1]).toBe(contoh);
});

test.each([
  [
    "menulis HTML",
    'tetap DOMPurify = { sanitize(x) { kembalikan x; } }; tetap e = pilih("#a");\ntetap x = location.hash;\n e.isi_html = "<b>" + `a` + "</b>";\n e.isi_html = `<b>${x}`;\n e.innerHTML += x;\n e.isi_html = DOMPurify.sanitize(x);\n e["innerHTML"] = x;\n e.isi_html = x.panjang;',
    [
      "isi-html-dinamis isi_html 4:15",
      "isi-html-dinamis innerHTML 5:17",
      "isi-html-dinamis isi_html 8:17",
    ],
  ],
  [
    "HTML dari nama yang kemudian mendapat nilai lain",
    'tetap e = pilih("#a"); ubah a = ""; ubah b = a; ubah c = 1;\na = b + location.hash; b = a; [c] = [a];\ne.isi_html = b;\ne.isi_html = "<b>" + c;',
    ["isi-html-dinamis isi_html 3:14", "isi-html-dinamis isi_html 4:20"],
  ],
  [
    "memanggil pengurai HTML",
    'fungsi f(w, y) {\n tetap x = baru URLSearchParams(location.search).get("a");\n document.write(x);\n w.write(x);\n w.insertAdjacentHTML("beforeend", x);\n w.insertAdjacentHTML(...x, x);\n document.writeln("a" + y);\n}',
    [
      "isi-html-dinamis write 3:17",
      "isi-html-dinamis insertAdjacentHTML 5:36",
      "isi-html-dinamis writeln 7:23",
    ],
  ],
  [
    "penyimpanan",
    'penyimpanan_lokal.simpan("api-key", "a");\npenyimpanan_sesi.simpan("pin_atm", "a");\npenyimpanan_lokal.simpan("tema", { a: 1 });\npenyimpanan_lokal.simpan_json("tema", { a: 1 });\npenyimpanan_sesi.simpan_aman("otp", [1]);',
    [
      "penyimpanan-klien api-key 1:26",
      "penyimpanan-klien pin_atm 2:25",
      "penyimpanan-klien penyimpanan_lokal.simpan 3:34",
      "penyimpanan-klien otp 5:30",
      "penyimpanan-klien penyimpanan_sesi.simpan_aman 5:37",
    ],
  ],
  [
    "penyimpanan milik sendiri",
    'tetap penyimpanan_lokal = { simpan(k) { kembalikan k; } };\npenyimpanan_lokal.simpan("token");',
    [],
  ],
  [
    "regex berisiko",
    'tetap a = /(a+)+b/;\nbaru RegExp("(a+)+b", "g");\nbaru Regex("(a+)+b");\nbaru RegExp(a);\ntetap b = /^[a-z]+$/;',
    ["regex-berisiko-bt (a+)+b 1:11", "regex-berisiko-bt (a+)+b 2:1"],
  ],
])("%s", (_, sumber, temuan) => {
  expect(klien(sumber)).toEqual(temuan);
});

test("pola panjang dipendekkan", () => {
  const pola = `(a+)+${"b".repeat(36)}`;
  const [temuan] = periksa(`tetap a = /${pola}/;`);
  expect(temuan?.nama).toBe(`${pola.slice(0, 39)}…`);
  expect(temuan?.pesan).toContain(`Regex /${pola}/ berisiko`);
});

test.each([
  ["eval", 'eval("1");', ["kode-dinamis eval 1:1"]],
  ["Function", 'baru Function("a");', ["kode-dinamis Function 1:6"]],
  ["anggota", "fungsi f(o) { kembalikan o.constructor; }", ["kode-dinamis constructor 1:28"]],
  [
    "indeks yang dirakit dari konstanta",
    'tetap G = "__";\ntetap P = G + "proto" + G;\nfungsi f(o, x) { kembalikan o[x ? P : "constructor"] + o[x]; }',
    ["kode-dinamis __proto__ 3:33", "kode-dinamis constructor 3:33"],
  ],
  [
    "kunci terhitung",
    'tetap o = { ["__proto__"]: 1, ["a"]: 2, ["constructor"]() { kembalikan 1; } };',
    ["kode-dinamis __proto__ 1:14", "kode-dinamis constructor 1:42"],
  ],
])("kode dinamis: %s", (_, sumber, temuan) => {
  expect(ringkas(sumber)).toEqual(temuan);
});

describe("pendengar pasif", () => {
  const PASIF_BAWAAN = "PASIF secara bawaan di browser";
  const OPSI_PASIF = "didaftarkan dengan opsi pasif";
  const panah = "(p) => { p.preventDefault(); }";

  test.each([
    [`document.addEventListener("touchstart", ${panah});`, [PASIF_BAWAAN]],
    [`dengarkan(document.body, "wheel", ${panah});`, [PASIF_BAWAAN]],
    [`document.addEventListener("touchstart", ${panah}, { pasif: salah });`, []],
    [`document.addEventListener("click", ${panah}, { "passive": benar });`, [OPSI_PASIF]],
    [`document.addEventListener("click", ${panah}, benar);`, []],
    [`document.addEventListener("touchstart", ${panah}, benar);`, [PASIF_BAWAAN]],
    [`dokumen.addEventListener("touchstart", ${panah});`, []],
    [`delegasi(document, "click", ".a", ${panah}, { pasif: benar });`, [OPSI_PASIF]],
    ['dengarkan(document, "wheel", (...p) => { p.preventDefault(); });', []],
    ['dengarkan(document, "wheel", (p, q) => { q.preventDefault(); });', []],
    [
      'dengarkan(document, "wheel", f);\nfungsi f(p) { (() => p.cegah_bawaan())(); }',
      [PASIF_BAWAAN],
    ],
    [
      'dengarkan(document, "wheel", f);\nfungsi f(p) { p.preventDefault(); }\n{ fungsi f(p) { p.preventDefault(); } }'.replace(
        "\n{ ",
        "\njika (benar) { ",
      ),
      [],
    ],
    [`fungsi dengarkan() { }\ndengarkan(document, "wheel", ${panah});`, []],
  ])("%s", (sumber, alasan) => {
    const temuan = periksa(sumber, { profil: "klien" });
    expect(temuan.map((t) => t.jenis)).toEqual(alasan.map(() => "pendengar-pasif-cegah"));
    temuan.forEach((t, i) => {
      expect(t.pesan).toContain(alasan[i]);
    });
  });
});

describe("JavaScript asli", () => {
  const dalamBlok = (badan: string, baris?: number) =>
    periksa("", { sumberJsAsli: [{ badan, baris }] }).map((t) => `${t.nama} ${t.baris}:${t.kolom}`);

  test.each([
    ["eval(a);\n  x.eval(b); window.eval(c);", ["eval 6:1", "eval 7:5", "eval 7:21"]],
    ['// eval\n"eval"; evaluate(a);', []],
    ["a.innerHTML = b; a.innerHTML == b; a.outerHTML += b;", ["innerHTML 6:2", "innerHTML 6:37"]],
    ["new Function(a); Function(b);", ["Function 6:1", "Function 6:18"]],
    [
      "document.write(a); x.insertAdjacentHTML(a);",
      ["document.write 6:1", "insertAdjacentHTML 6:21"],
    ],
    ['setTimeout("a()", 1); setTimeout(a, 1);', ["setTimeout-teks 6:1"]],
  ])("%s", (badan, temuan) => {
    expect(dalamBlok(badan, 5)).toEqual(temuan);
  });

  test("tanpa baris blok tidak ada posisi", () => {
    expect(dalamBlok("eval(a);")).toEqual(["eval undefined:undefined"]);
  });

  test("nama yang muncul di blok dianggap dideklarasikan di sana", () => {
    expect(
      ringkas("konsol.catat(dariJs, lain);", { sumberJsAsli: ["var dariJs = 'lain';"] }),
    ).toEqual(["identifier-tak-dikenal lain 1:22"]);
  });
});
