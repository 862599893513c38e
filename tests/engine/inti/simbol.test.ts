// @test stateless
import { expect, test } from "vitest";
import { parse } from "../../../src/engine/inti/parser.ts";
import { bangunTabelSimbol, KesalahanSimbol } from "../../../src/engine/inti/simbol.ts";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";
import { programAcak } from "../../bantuan/program-acak.ts";

const tabel = (sumber: string) => bangunTabelSimbol(parse(tokenisasi(sumber)));

/** What the references to `nama` mean, in walk order: "user:tetap", "bawaan", "ini" … */
function arti(sumber: string, nama: string): string[] {
  return [...tabel(sumber).resolusi]
    .filter(([node]) => node.nama === nama)
    .map(([, r]) => (r.asal === "user" ? `user:${r.info.jenis}` : r.asal));
}

/** The names whose first reference has a lower order number than the declaration in its scope. */
function terlaluDini(sumber: string): string[] {
  const dini = [...tabel(sumber).resolusi].filter(([{ nama }, { urutan, scopeReferensi }]) => {
    const deklarasi = scopeReferensi.cari(nama)?.info;
    return deklarasi?.urutan !== undefined && urutan < deklarasi.urutan;
  });
  return dini.map(([{ nama }]) => nama);
}

test.each([
  ["tetap x = 1;\nx = 2;", 2, 1, '"x" dideklarasikan dengan "tetap" (dideklarasikan di baris 1)'],
  ["tetap a = 1; [a] = [2];", 1, 15, '"a" dideklarasikan dengan "tetap"'],
  ["fungsi f() { }\nf += 1;", 2, 1, '"f" adalah nama fungsi (dideklarasikan di baris 1)'],
  ["tetap n = 0;\nuntuk (ubah i = 0; i < 3; n++) { }", 2, 27, '"n" dideklarasikan dengan "tetap"'],
  ["kelas K {\n  m() { K = 1; } }", 2, 9, '"K" adalah nama kelas (dideklarasikan di baris 1)'],
  ["tetap K = kelas T { statis { [T] = [1]; } };", 1, 31, '"T" adalah nama kelas'],
  ["fungsi f() { ini = 1; }", 1, 14, '"ini" tidak dapat diberi nilai'],
  ["ubah a = 1;\n ubah a = 2;", 2, 2, "scope yang sama (pertama kali di baris 1)"],
  ["fungsi f(a) { ubah a = 1; }", 1, 15, '"a" sudah dideklarasikan sebelumnya'],
  ["coba { } tangkap (e) { ubah e = 1; }", 1, 24, '"e" sudah dideklarasikan sebelumnya'],
  ["pilih (1) { kasus 1: ubah a = 1; bawaan: ubah a = 2; }", 1, 42, '"a" sudah dideklarasikan'],
  ["tetap __kwg = 1;", 1, 1, '"__kwg" diawali "__kwg": awalan itu dicadangkan untuk runtime'],
  ["f(__kwg_t);", 1, 3, '"__kwg_t" diawali "__kwg_"'],
  ["berhenti;", 1, 1, '"berhenti" hanya boleh dipakai di dalam loop'],
  ["pilih (1) { kasus 1: lanjut; }", 1, 22, '"lanjut" hanya boleh dipakai di dalam loop'],
  ["selama (1) { f(() => { berhenti; }); }", 1, 24, '"berhenti" hanya boleh dipakai'],
])("refused: %j", (sumber, baris, kolom, pesan) => {
  const galat = (() => {
    try {
      return tabel(sumber);
    } catch (g) {
      return g;
    }
  })();
  expect(galat).toBeInstanceOf(KesalahanSimbol);
  expect(galat).toMatchObject({ baris, kolom, message: expect.stringContaining(pesan) });
});

test.each([
  "ubah a = 1; jika (a) { ubah a = 2; a = 3; }",
  "untuk (tetap i = 0; i < 3; i += 1) { ubah i = 5; lanjut; }",
  "selama (1) { pilih (1) { kasus 1: lanjut; } }",
  "pilih (1) { kasus 1: berhenti; }",
  "kelas K { } K = 1;",
  "f(__kwgK);",
])("accepted: %s", (sumber) => {
  expect(() => tabel(sumber)).not.toThrow();
});

test.each([
  ["f(); fungsi f() { }", "f", ["user:fungsi"]],
  ["ubah y = x; tetap x = 1; g(x);", "x", ["tidak-terdefinisi", "user:tetap"]],
  [
    "matematika.pi; fungsi f(matematika) { matematika.pi; }",
    "matematika",
    ["bawaan", "user:parameter"],
  ],
  [
    "tunda(f); fungsi f() { tunda; } fungsi g(tunda) { } tetap tunda = tunda;",
    "tunda",
    ["tidak-terdefinisi", "tidak-terdefinisi", "bawaan"],
  ],
  ["untuk (tetap [json] dari json.a) { json; }", "json", ["bawaan", "user:tetap"]],
  ["fungsi f(json = json.a, b = json) { }", "json", ["bawaan", "user:parameter"]],
  ["kelas Galat turunan Galat { a = Galat; }", "Galat", ["bawaan", "user:kelas"]],
  ["tetap json = () => json.a;", "json", ["tidak-terdefinisi"]],
  ["tetap json = a.petakan(x => json.ke_teks(x));", "json", ["bawaan"]],
  [
    "a.petakan(angka.urai_bulat); fungsi f() { angka.urai_bulat(a); angka[0]; } tetap angka = [1];",
    "angka",
    ["bawaan", "bawaan", "tidak-terdefinisi"],
  ],
  [
    "fungsi f() { objek.kunci(a); objek.nilai = 5; } ubah objek = { a: 1 };",
    "objek",
    ["bawaan", "tidak-terdefinisi"],
  ],
  [
    "matematika.pi; fungsi f() { matematika.min; } tetap matematika = nilai.matematika;",
    "matematika",
    ["bawaan", "tidak-terdefinisi"],
  ],
  [
    "fungsi f() { jendela.buka(); } tetap jendela = baru Jendela();",
    "jendela",
    ["tidak-terdefinisi"],
  ],
  ['fungsi f() { objek.gabung(", "); } tetap objek = ["a", "b"];', "objek", ["tidak-terdefinisi"]],
  [
    "fungsi f(json) { jika (json) { tetap json = json.a; } }",
    "json",
    ["user:parameter", "user:parameter"],
  ],
  ["fungsi g() { tetap tunda = 1; } tunda(f);", "tunda", ["bawaan"]],
  ["toString;", "toString", ["tidak-terdefinisi"]],
  ["ini; (() => ini);", "ini", ["tidak-terdefinisi", "tidak-terdefinisi"]],
  ["fungsi f() { ini; (() => ini); }", "ini", ["ini", "ini"]],
  [
    "kelas K { a = ini; statis { ini; } [ini]() { ini; } }",
    "ini",
    ["ini", "ini", "tidak-terdefinisi", "ini"],
  ],
  ["({ m() { induk.a; induk[0]; induk; } });", "induk", ["induk", "induk", "tidak-terdefinisi"]],
  [
    "({ m() { f(() => induk.a()); fungsi g() { induk.a; } } });",
    "induk",
    ["induk", "tidak-terdefinisi"],
  ],
  ["tetap K = kelas T { m() { T; } }; T;", "T", ["user:kelas", "tidak-terdefinisi"]],
  ["coba { } tangkap (e) { e; } tetap e = 1;", "e", ["user:parameter"]],
])("%s: %s means %j", (sumber, nama, hasil) => {
  expect(arti(sumber, nama)).toEqual(hasil);
});

test.each([
  ["tetap x = x;", "x"],
  ["fungsi f(a = b, b = 1) { }", "b"],
  ["fungsi f(a, b = a, {c = d, d}, e = c) { }", "d"],
  ["untuk (tetap x dari x) { x; }", "x"],
  ["untuk (tetap [x, y = x] dari f(y)) { x; y; }", "y"],
  ["tetap {a = b, b, [a]: c} = o;", "b"],
  ["kelas A turunan A { statis b = A; }", "A"],
  ["tetap K = kelas A turunan A { statis b = A; };", "A"],
])("%s reads %s before its declaration, and nothing else", (sumber, nama) => {
  expect(terlaluDini(sumber)).toEqual([nama]);
});

test("the operand of jenis_dari is marked", () => {
  const resolusi = [...tabel("jenis_dari x; jenis_dari x.y;").resolusi.values()];
  expect(resolusi.map((r) => r.operandJenisDari)).toEqual([true, undefined]);
});

test("the step of a counting loop points to the scope of its header", () => {
  const hasil = tabel("untuk (ubah i = 0; i < 3; i += 1) { }");
  const [loop] = hasil.ast.badan;
  if (loop.tipe !== "Untuk") throw new Error(loop.tipe);
  const langkah = hasil.rujukanLangkahUntuk.get(loop.langkah);
  expect(langkah).toMatchObject({ nama: "i", baris: 1, kolom: 27 });
  expect(langkah?.scopeReferensi.cari("i")?.info.jenis).toBe("penghitung-untuk");
});

test.each([
  ["tetap JSON = json.ke_teks(1);", "json", true],
  ["fungsi f() { kembalikan json.ke_teks(1); } ubah JSON = 1;", "json", true],
  ["fungsi f() { ubah JSON = 1; } json.ke_teks(1);", "json", false],
  ["fungsi f(a = json.ke_teks(1)) { tetap JSON = 1; }", "json", false],
  ["fungsi f(a = json.ke_teks(1), JSON) { }", "json", true],
  ["tetap K = kelas JSON turunan json.ke_teks { };", "json", true],
])("%s: the global JSON is hidden from %s: %s", (sumber, nama, tertutup) => {
  const hasil = tabel(sumber);
  const node = [...hasil.resolusi.keys()].find((n) => n.nama === nama);
  expect(node && hasil.penutupGlobal(node, "JSON") !== null).toBe(tertutup);
});

test("a reference means the nearest declaration that came before it", () => {
  for (let benih = 1; benih <= 60; benih++) {
    for (const [{ nama, baris }, resolusi] of tabel(programAcak(benih)).resolusi) {
      const { scopeReferensi, urutan } = resolusi;
      let scope = scopeReferensi;
      const sudahAda = () => {
        const info = scope.deklarasi.get(nama);
        return info && (info.urutan === undefined || info.urutan < urutan) ? info : undefined;
      };
      while (!sudahAda() && scope.induk) scope = scope.induk;
      const info = resolusi.asal === "user" ? resolusi.info : undefined;
      expect(info, `program ${benih}, ${nama} di baris ${baris}`).toBe(sudahAda());
    }
  }
});
