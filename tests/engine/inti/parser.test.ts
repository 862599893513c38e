// @test stateless
import { describe, expect, test } from "vitest";
import { parse, rentangBlok } from "../../../src/engine/inti/parser.ts";
import type { Ekspresi, Pernyataan, Sebar } from "../../../src/engine/inti/simpul.ts";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";

const badan = (sumber: string): Pernyataan[] => parse(tokenisasi(sumber)).badan;
const pertama = (sumber: string): Pernyataan => badan(sumber)[0];

function ekspresi(sumber: string): Ekspresi {
  const pernyataan = pertama(`(${sumber});`);
  if (pernyataan.tipe !== "EkspresiStatement") throw new Error(pernyataan.tipe);
  return pernyataan.ekspresi;
}

/** Writes an expression with every grouping in the open. */
function kurung(simpul: Ekspresi | Sebar): string {
  switch (simpul.tipe) {
    case "Identifier":
    case "NamaPrivat":
      return simpul.nama;
    case "Angka":
      return simpul.nilai;
    case "Biner":
      return `(${kurung(simpul.kiri)} ${simpul.operator} ${kurung(simpul.kanan)})`;
    case "Unary":
      return `(${simpul.operator} ${kurung(simpul.operand)})`;
    case "Kondisional":
      return `(${kurung(simpul.kondisi)} ? ${kurung(simpul.jikaBenar)} : ${kurung(simpul.jikaSalah)})`;
    case "RantaiOpsional":
      return `<${kurung(simpul.ekspresi)}>`;
    case "AksesAnggota":
      return `${kurung(simpul.objek)}${simpul.opsional ? "?" : ""}.${simpul.properti}`;
    case "AksesIndeks":
      return `${kurung(simpul.objek)}${simpul.opsional ? "?" : ""}[${kurung(simpul.indeks)}]`;
    case "Panggilan":
      return `${kurung(simpul.pemanggil)}${simpul.opsional ? "?" : ""}(${simpul.argumen.map(kurung)})`;
    case "Baru":
      return `new ${kurung(simpul.pemanggil)}(${simpul.argumen.map(kurung)})`;
    case "Sebar":
      return `...${kurung(simpul.nilai)}`;
    default:
      return simpul.tipe;
  }
}

test.each([
  ["a - b - c", "((a - b) - c)"],
  ["a ** b ** c", "(a ** (b ** c))"],
  ["2 ** -1", "(2 ** (- 1))"],
  ["(-a) ** b", "((- a) ** b)"],
  ["a sama_dengan b dan c", "((a === b) && c)"],
  ["a bila_kosong b atau c", "(a ?? (b || c))"],
  ["a bit_atau b bit_xor c bit_dan d", "(a | (b ^ (c & d)))"],
  ["a geser_kiri b + c * d", "(a << (b + (c * d)))"],
  ["a dalam b instans_dari c", "((a in b) instanceof c)"],
  ["bit_bukan !a", "(~ (! a))"],
  ["--i", "(- (- i))"],
  ["a ? b : c ? d : e", "(a ? b : (c ? d : e))"],
  ["a?.b.c", "<a?.b.c>"],
  ["(a?.b).c", "<a?.b>.c"],
  ["a.b?.(1)?.[0]", "<a.b?(1)?[0]>"],
  ["f(...a)(2)", "f(...a)(2)"],
  ["baru a.B(1).c", "new a.B(1).c"],
  ["hapus o.a.b", "(delete o.a.b)"],
])("groups %s", (sumber, hasil) => {
  expect(kurung(ekspresi(sumber))).toBe(hasil);
});

describe("declarations and patterns", () => {
  test("a declaration knows its keyword, name and end", () => {
    expect(pertama("ubah nama =\n  1;")).toEqual({
      tipe: "Deklarasi",
      kind: "let",
      nama: "nama",
      nilai: { tipe: "Angka", nilai: "1", baris: 2, kolom: 3 },
      baris: 1,
      kolom: 1,
      namaBaris: 1,
      namaKolom: 6,
      akhirBaris: 2,
      akhirKolom: 4,
    });
  });

  test("holes, defaults, rests and every kind of key", () => {
    const nama = (n: string) => ({ tipe: "PolaNama", nama: n });
    expect(pertama("tetap [a, , b = 1, ...[c]] = x;")).toMatchObject({
      pola: {
        elemen: [{ target: nama("a"), nilaiAwal: null }, null, { nilaiAwal: { nilai: "1" } }],
        sisa: { tipe: "PolaLarik", elemen: [{ target: nama("c") }] },
      },
    });
    expect(pertama("tetap [a,] = x;")).toMatchObject({ pola: { elemen: [{}], sisa: null } });
    const kunci = 'a = 1, jika: b, "t u": c, 1.50: d, 1e3: e, 0x10: f, 10n: g, [h]: i, ...j';
    const pola = pertama(`tetap { ${kunci} } = o;`);
    expect(pola).toMatchObject({
      pola: {
        properti: [
          { jenis: "singkat", kunci: "a", nilaiAwal: { nilai: "1" } },
          { jenis: "nama", kunci: "jika" },
          { jenis: "teks", kunci: "t u" },
          { jenis: "angka", kunci: "1.5" },
          { jenis: "angka", kunci: "1000" },
          { jenis: "angka", kunci: "16" },
          { jenis: "angka", kunci: "10" },
          { jenis: "terhitung", kunci: { tipe: "Identifier", nama: "h" } },
        ],
        sisa: nama("j"),
      },
    });
  });

  test("a pattern that is assigned to holds existing targets", () => {
    expect(pertama("({ a, b: o.c, ...d[0] } = x);")).toMatchObject({
      tipe: "AssignmentPola",
      pola: {
        penugasan: true,
        properti: [{ target: { tipe: "Identifier" } }, { target: { tipe: "AksesAnggota" } }],
        sisa: { tipe: "AksesIndeks" },
      },
    });
    expect(pertama("({ a }) => a;")).toMatchObject({ ekspresi: { tipe: "FungsiEkspresi" } });
  });
});

describe("functions", () => {
  test("parameter lists run side by side", () => {
    expect(pertama("fungsi f(a = 1, {b}, [c] = [], ...d) { }")).toMatchObject({
      parameter: ["a", "{...}", "[...]", "d"],
      nilaiAwal: [{ nilai: "1" }, null, { tipe: "Array" }, null],
      polaParameter: [null, { tipe: "PolaObjek" }, { tipe: "PolaLarik" }, null],
      sisaParameter: true,
      posisiParameter: [{ kolom: 10 }, { kolom: 17 }, { kolom: 22 }, { kolom: 35 }],
    });
    expect(Object.keys(pertama("fungsi f(a) { }"))).not.toContain("nilaiAwal");
  });

  test("default values and patterns stand before the body, as walks need them", () => {
    const urutan = Object.keys(pertama("fungsi f({ a } = b) { }"));
    expect(urutan.indexOf("nilaiAwal")).toBeLessThan(urutan.indexOf("polaParameter"));
    expect(urutan.indexOf("polaParameter")).toBeLessThan(urutan.indexOf("badan"));
  });

  test("hasilkan yields only directly inside a generator", () => {
    const [fungsi] = badan(
      "asinkron pembangkit fungsi g() { hasilkan; `${hasilkan}`; hasilkan_dari a + b; x => hasilkan; }",
    );
    expect(fungsi).toMatchObject({
      asinkron: true,
      pembangkit: true,
      pembangkitKolom: 10,
      kolom: 1,
      badan: [
        { ekspresi: { tipe: "Hasilkan", delegasi: false, nilai: null } },
        { ekspresi: { bagian: [{}, { ekspresi: { tipe: "Hasilkan", nilai: null } }, {}] } },
        { ekspresi: { tipe: "Hasilkan", delegasi: true, nilai: { tipe: "Biner" } } },
        { ekspresi: { badan: [{ nilai: { tipe: "Identifier" } }] } },
      ],
    });
  });

  test("the range of a block spans its braces, that of an arrow its expression", () => {
    const fungsi = pertama("fungsi f() {\n}");
    const panah = ekspresi("(a, b) => a + b");
    const pilih = pertama("pilih (x) { }");
    if (fungsi.tipe !== "DeklarasiFungsi" || pilih.tipe !== "Pilih") throw new Error(fungsi.tipe);
    if (panah.tipe !== "FungsiEkspresi") throw new Error(panah.tipe);
    expect(panah).toMatchObject({ panah: true, badanEkspresi: true, badan: [{ implisit: true }] });
    expect(rentangBlok(fungsi.badan)).toEqual({
      awal: { baris: 1, kolom: 12 },
      akhir: { baris: 2, kolom: 1 },
    });
    expect(rentangBlok(panah.badan)).toEqual({
      awal: { baris: 1, kolom: 12 },
      akhir: { baris: 1, kolom: 17 },
    });
    expect(rentangBlok(pilih.klausa)?.akhir).toEqual({ baris: 1, kolom: 13 });
    expect(rentangBlok([])).toBeUndefined();
    expect(fungsi.badan).toEqual([]);
  });
});

test.each<[string, object]>([
  [
    "jika (a) { } atau_jika (b) { } melainkan { }",
    { cabangLain: { tipe: "Jika", kolom: 14, cabangLain: { tipe: "Blok", badan: [] } } },
  ],
  ["coba { } tangkap { }", { tangkap: { parameter: null }, akhirnya: null }],
  ["coba { } tangkap ({ a }) { }", { tangkap: { parameter: null, pola: { tipe: "PolaObjek" } } }],
  ["coba { } tangkap (e) { }", { tangkap: { parameter: { nama: "e", kolom: 19 } } }],
  [
    "untuk (ubah k dalam o) { }",
    { tipe: "UntukDalam", kind: "let", nama: "k", namaKolom: 13, kataKolom: 15 },
  ],
  ["untuk (tetap [k, v] dari p) { }", { tipe: "UntukDari", pola: { tipe: "PolaLarik" } }],
  [
    "untuk (ubah i = 0; i < 3; i++) { }",
    { langkah: { pembaruan: "++", nilai: { tipe: "Identifier" }, kolom: 28, namaKolom: 27 } },
  ],
  [
    "untuk (ubah i = 0; i < 3; i **= 2) { }",
    { langkah: { nama: "i", nilai: { tipe: "Biner", operator: "**", kanan: { nilai: "2" } } } },
  ],
  [
    "pilih (x) { kasus 1: a(); bawaan: kasus 2: }",
    {
      klausa: [
        { jenis: "kasus", nilai: { nilai: "1" }, badan: [{}], titikDuaKolom: 20 },
        { jenis: "bawaan", badan: [] },
        { jenis: "kasus", badan: [] },
      ],
    },
  ],
  [
    "a: selama (b) { berhenti a; }",
    { label: "a", pernyataan: { badan: [{ tipe: "Berhenti", label: "a", labelKolom: 26 }] } },
  ],
  ["lakukan { } selama (a);", { tipe: "LakukanSelama", akhirKolom: 23 }],
  ["x atau= 5;", { tipe: "AssignmentGabungan", operator: "||=", kolom: 3 }],
  ["(a.b) **= 2;", { tipe: "AssignmentGabungan", operator: "**=", target: { properti: "b" } }],
  ["x\n  .y++;", { tipe: "Pembaruan", operator: "++", barisAwal: 1, baris: 2 }],
  ["f(judul: 1);", { ekspresi: { argumen: [], argumenBernama: [{ nama: "judul", kolom: 3 }] } }],
  ["ekspor tetap { a } = o;", { ekspor: true, posisiEkspor: { baris: 1, kolom: 1 }, kolom: 8 }],
  ["ekspor pembangkit fungsi u() { }", { tipe: "DeklarasiFungsi", ekspor: true }],
  ["fungsi (a) { };", { tipe: "EkspresiStatement", ekspresi: { tipe: "FungsiEkspresi" } }],
])("reads %s", (sumber, simpul) => {
  expect(pertama(sumber)).toMatchObject(simpul);
});

test("an object literal with every kind of property", () => {
  const objek = ekspresi(
    '{ a, b: 1, [k]: 2, "s": 3, 0x10: 4, ...o, m() { }, ambil x() { }, atur x(v) { }, ambil: 5, asinkron pembangkit g() { } }',
  );
  if (objek.tipe !== "Objek") throw new Error(objek.tipe);
  expect(objek.properti.map((p) => p.jenis).join(" ")).toBe(
    "singkat nama terhitung teks angka sebar metode ambil atur nama metode",
  );
  expect(objek.properti.at(-1)).toMatchObject({
    jenisKunci: "nama",
    kunci: "g",
    pembangkitKolom: 102,
    nilai: { metode: true, metodeObjek: true, asinkron: true, pembangkit: true },
  });
});

test("a class with every kind of member", () => {
  const kelas = pertama(
    "kelas A turunan ns.B { #x = 1; y; statis z = 2; ; konstruktor() { induk(); } statis konstruktor() { } ambil p() { } atur p(v) { } statis { } m() { kembalikan #x dalam ini; } [k]() { } }",
  );
  if (kelas.tipe !== "DeklarasiKelas") throw new Error(kelas.tipe);
  expect(kelas).toMatchObject({ nama: "A", turunan: { properti: "B" }, turunanKolom: 9 });
  expect(kelas.anggota).toMatchObject([
    { jenis: "field", jenisKunci: "privat", kunci: "#x", statis: false, akhirKolom: 30 },
    { jenis: "field", nilai: null },
    { jenis: "field", statis: true, statisKolom: 35, kunciKolom: 42, kolom: 35 },
    { jenis: "konstruktor", nilai: { badan: [{ ekspresi: { tipe: "PanggilanInduk" } }] } },
    { jenis: "metode", kunci: "konstruktor", statis: true },
    { jenis: "ambil", kunci: "p" },
    { jenis: "atur", kunci: "p" },
    { jenis: "blokStatis", badan: [] },
    { jenis: "metode", nilai: { badan: [{ nilai: { kiri: { tipe: "NamaPrivat" } } }] } },
    { jenis: "metode", jenisKunci: "terhitung", kunci: { nama: "k" } },
  ]);
  expect(rentangBlok(kelas.anggota)?.awal).toEqual({ baris: 1, kolom: 22 });
});

test("interpolations are read in place, with their escaping context", () => {
  expect(ekspresi('html { <a href="{{ u }}">{{ `${b}` }}</a> }')).toMatchObject({
    tipe: "HtmlTemplate",
    bagian: [
      { tipe: "HtmlTeks" },
      { tipe: "HtmlEkspresi", konteks: "url", ekspresi: { nama: "u", baris: 1, kolom: 21 } },
      { tipe: "HtmlTeks" },
      { konteks: "teks", ekspresi: { bagian: [{}, { ekspresi: { kolom: 33 } }, {}] } },
      { tipe: "HtmlTeks" },
    ],
  });
  expect(() => ekspresi("html { <a href={{ u }}></a> }")).toThrow(/\(baris 1, kolom 19\)$/);
  expect(() => ekspresi("html { <a }")).toThrow(/\(baris 1, kolom 9\)$/);
  expect(() => ekspresi("html {\n    <b>\n      x</b> <i\n  }")).toThrow(/\(baris 3, kolom 13\)$/);
});
