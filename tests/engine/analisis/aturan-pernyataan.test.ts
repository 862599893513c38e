// @test stateless
import { describe, expect, test } from "vitest";
import { periksa, ringkas } from "./periksa.ts";

// Every row lists the findings of all rules, so that a rule that speaks up where it should not fails.
test.each([
  [
    "lempar literal",
    'fungsi f(x) {\n jika (x) { lempar "a"; }\n jika (x) { lempar 1; }\n jika (x) { lempar benar; }\n jika (x) { lempar kosong; }\n jika (x) { lempar `a`; }\n lempar baru Galat("a");\n}',
    [
      "lempar-literal teks 2:13",
      "lempar-literal angka 3:13",
      "lempar-literal benar/salah 4:13",
      "lempar-literal kosong/tak_terdefinisi 5:13",
    ],
  ],
  [
    "dua minus yang menempel",
    "ubah x = 1;\nx = --x;\nx = - -x;\nx = -(-x);\nx = ---x;",
    ["dekremen-awalan -- 2:5", "dekremen-awalan -- 5:5", "dekremen-awalan -- 5:6"],
  ],
  ["awakutu", "awakutu;", ["awakutu-tertinggal awakutu 1:1"]],
  [
    "tanggal tanpa kutip, dan pembagian yang bukan tanggal",
    "konsol.catat(17/08/2024);\nkonsol.catat(60/12/1000, 90/60/1000);",
    ["angka-bertitik 17/08/2024 1:14"],
  ],
  [
    "metode tanpa kurung di tempat hasilnya, dan sifat milik sendiri",
    'tetap t = "a";\ntetap o = { balik: 1 };\nkonsol.catat(t.huruf_besar, t.panjang, o.balik);\nkonsol.catat("b" + t.ganti);\n[t].petakan(t.localeCompare);\n[t].petakan(b => html { {{ b.tanggal }} });',
    ["belum-dipanggil t.huruf_besar 3:16", "belum-dipanggil t.ganti 4:22"],
  ],
  [
    "teks disambung dengan dan, dan teks yang dipilih dengan dan",
    'tetap a = benar;\nkonsol.catat("Halo " dan a);\nkonsol.catat(a dan " kelas " dan a);\nkonsol.catat(a dan "Buka");\nkonsol.catat("x" dan a sama_dengan "x");',
    ["teks-dan dan 2:22", "teks-dan dan 3:16"],
  ],
  [
    "escape yang tidak mengubah apa pun",
    'tetap a = "x\\q\\d\\n";\ntetap b = `\\w${a}`;',
    ["escape-tak-perlu \\q 1:13", "escape-tak-perlu \\d 1:15", "escape-tak-perlu \\w 2:12"],
  ],
  [
    "kasus ganda",
    'fungsi f(x) {\n pilih (x) {\n kasus 1.0:\n kasus "1":\n kasus 1:\n kasus 1n:\n kasus 1:\n kasus -1:\n kasus -1: kembalikan x;\n }\n pilih (x) { kasus 1: kembalikan x; }\n}',
    ["kasus-ganda kasus 5:2", "kasus-ganda kasus 7:2"],
  ],
  [
    "kasus tembus",
    "fungsi f(x) {\n pilih (x) {\n kasus 1: f(1);\n kasus 2: jika (x) { berhenti; } melainkan { lempar x; }\n kasus 3:\n kasus 4: jika (x) { berhenti; }\n bawaan: f(2);\n }\n}",
    ["kasus-tembus kasus 4:2", "kasus-tembus bawaan 7:2"],
  ],
  [
    "label",
    "a: selama (benar) { berhenti; }\nb: selama (benar) { selama (benar) { lanjut b; } }\nc: selama (benar) {\n d: selama (benar) { berhenti c; }\n}",
    ["label-tak-terpakai a 1:1", "label-tak-terpakai d 4:2"],
  ],
  [
    "tangkap kosong",
    'coba { json.dari_teks("{"); } tangkap (g) { }\ncoba { } tangkap { // diam\n }\ncoba { } akhirnya { }',
    ["tangkap-kosong tangkap 1:31", "tangkap-kosong tangkap 2:10"],
  ],
  [
    "negasi di kiri instans_dari",
    "tetap x = baru Tanggal();\njika (!x instans_dari Tanggal) { konsol.catat(1); }\njika (!(x instans_dari Tanggal)) { konsol.catat(1); }",
    ["negasi-instans instans_dari 2:7"],
  ],
  [
    "melepas fungsi yang ditulis di tempat",
    'fungsi f(e, p, a) {\n e.removeEventListener("x", p);\n e.removeEventListener("x", () => p);\n e.removeEventListener(...a, () => p);\n}',
    ["lepas-fungsi-anonim removeEventListener 3:29"],
  ],
  [
    "untuk dalam pada larik dan teks",
    "tetap a = [5, 6];\nuntuk (tetap i dalam a) { konsol.catat(i); }\nubah b = [5];\nuntuk (tetap i dalam b) { konsol.catat(i); }\nuntuk (tetap i dalam `ab`) { konsol.catat(i); }\nuntuk (tetap i dalam { a }) { konsol.catat(i); }\nuntuk (tetap i dari a) { konsol.catat(i); }",
    ["untuk-dalam-larik larik 2:16", "untuk-dalam-larik teks 5:16"],
  ],
  [
    "untuk dalam yang memakai nomornya sebagai angka",
    'tetap a = [5, 6]; ubah n = 0;\nuntuk (tetap i dalam a) { konsol.catat("Nomor " + i, a[i]); }\nuntuk (tetap i dalam a) { konsol.catat(i + 1, a[i]); }\nuntuk (tetap i dalam a) { n += i; konsol.catat(a[i]); }\nuntuk (tetap i dalam a) { jika (i sama_dengan a.panjang - 1) { konsol.catat(a[i]); } }',
    [
      "untuk-dalam-larik larik 3:16",
      "untuk-dalam-larik larik 4:16",
      "untuk-dalam-larik larik 5:16",
    ],
  ],
])("%s", (_, sumber, temuan) => {
  expect(ringkas(sumber)).toEqual(temuan);
});

test("larik dicari lewat paling banyak delapan konstanta", () => {
  const rantai = Array.from({ length: 9 }, (_, i) => `tetap k${i + 1} = ${i ? `k${i}` : "[1]"};`);
  const loop = (nama: string) => `untuk (tetap i dalam ${nama}) { konsol.catat(i); }`;
  expect(ringkas([...rantai, loop("k8")].join("\n"))).toEqual(["untuk-dalam-larik larik 10:16"]);
  expect(ringkas([...rantai, loop("k9")].join("\n"))).toEqual([]);
});

describe("akhirnya-tak-aman", () => {
  const sumber = (badan: string) =>
    `fungsi f(x) {\nselama (x) {\ncoba { f(1); } akhirnya {\n${badan}\n}\n}\n}`;

  test.each([
    ["kembalikan x;", ["kembalikan 4:1"]],
    ["berhenti;", ["berhenti 4:1"]],
    ["lanjut;", ["lanjut 4:1"]],
    ["pilih (x) { kasus 1: berhenti; }", []],
    ["pilih (x) { kasus 1: lanjut; }", ["lanjut 4:22"]],
    ["coba { lempar x; } tangkap (g) { f(g); }", []],
    ["selama (x) { berhenti; }", []],
    ["untuk (tetap y dari x) { lanjut; }", []],
    ["lakukan { berhenti; } selama (x);", []],
    ["selama (x) { lempar x; }", ["lempar 4:14"]],
    ["fungsi g() { kembalikan x; } g();", []],
    ["x(() => x);", []],
    ["coba { f(2); } akhirnya { kembalikan x; }", ["kembalikan 4:27"]],
    ["selama (x) { coba { f(2); } akhirnya { berhenti; } }", ["berhenti 4:40"]],
    ["fungsi g() { coba { f(2); } akhirnya { kembalikan x; } } g();", ["kembalikan 4:40"]],
  ])("%s", (badan, temuan) => {
    const hasil = periksa(sumber(badan));
    expect(hasil.map((t) => `${t.nama} ${t.baris}:${t.kolom}`)).toEqual(temuan);
    expect(hasil.every((t) => t.jenis === "akhirnya-tak-aman")).toBe(true);
  });
});
