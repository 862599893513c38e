// @test stateless
import { expect, test } from "vitest";
import { parse, parseToleran, rentangBlok } from "../../../src/engine/inti/parser.ts";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";
import { programAcak } from "../../bantuan/program-acak.ts";

const baca = (sumber: string) => parseToleran(tokenisasi(sumber));

test.each<[string, object]>([
  ["tetap x = ;", { deklarasi: { nama: "x", jenis: "tetap", baris: 1, kolom: 7 } }],
  [
    "ubah [a, b] = ;",
    { deklarasiPola: { kind: "ubah", pola: { elemen: [{ target: { nama: "a" } }, {}] } } },
  ],
  ["asinkron fungsi f( {", { deklarasi: { nama: "f", jenis: "fungsi" }, akhirBaris: null }],
  ["pembangkit fungsi g( {", { deklarasi: { nama: "g" } }],
  ["asinkron pembangkit fungsi h( {", { deklarasi: { nama: "h" } }],
  ["x = 1", { barisAwal: 1, kolomAwal: 1, akhirBaris: null, akhirKolom: null }],
  ["x = ; ", { akhirBaris: 1, akhirKolom: 6 }],
  ["x = ;\n  y();", { akhirBaris: 2, akhirKolom: 3 }],
])("what a failed statement leaves behind: %s", (sumber, simpul) => {
  expect(baca(sumber).program.badan[0]).toMatchObject({ tipe: "Galat", ...simpul });
});

test.each<[string, string[]]>([
  ["x = 1\njika (a) { b(); }\ntetap z = 2;", ["Galat", "Jika", "Deklarasi"]],
  ["konsol.\ntetap z = 2;", ["Galat", "Deklarasi"]],
  ["selama (i <\n  x();\n  y();\n}\nz();", ["Galat", "EkspresiStatement"]],
  ["jika a {\nb();\n}\nc();", ["Galat", "EkspresiStatement"]],
  [") ) x();", ["Galat"]],
  ["tetap { a\nx();\ntetap y = 1;", ["Galat", "EkspresiStatement", "Deklarasi"]],
  ["f(fungsi () { a b });\nx();", ["EkspresiStatement", "EkspresiStatement"]],
])("goes on at the next statement: %s", (sumber, tipe) => {
  expect(baca(sumber).program.badan.map((simpul) => simpul.tipe)).toEqual(tipe);
});

test("an error inside a body stays inside it, and an open body keeps its statements", () => {
  const { program, galat } = baca("fungsi f() { x = ; y(); }\nfungsi g() { z();");
  const [f, g] = program.badan;
  if (f.tipe !== "DeklarasiFungsi" || g.tipe !== "DeklarasiFungsi") throw new Error(f.tipe);
  expect(f.badan.map((simpul) => simpul.tipe)).toEqual(["Galat", "EkspresiStatement"]);
  expect(g.badan).toHaveLength(1);
  expect(rentangBlok(g.badan)).toEqual({ awal: { baris: 2, kolom: 12 }, akhir: null });
  expect(galat.at(-1)?.message).toBe(
    "Diharapkan '}' untuk menutup blok, ditemukan akhir file (baris 2, kolom 18)",
  );
});

test("a half-typed `coba` keeps what stands in it", () => {
  const { program, galat } = baca("coba { x(); tetap y = 1;");
  expect(program.badan).toMatchObject([{ tipe: "Coba", badan: [{}, { nama: "y" }] }]);
  expect(galat).toHaveLength(1);
  expect(baca("coba { x(); }").program.badan).toMatchObject([{ tipe: "Galat" }]);
});

test("a broken member leaves the rest of its class", () => {
  const { program, galat } = baca(
    "kelas A {\n  a() { }\n  statis rusak(\n  b = ini.#x;\n  c() { }\n}\nkelas B {\n  d() { }",
  );
  const [a, b] = program.badan;
  if (a.tipe !== "DeklarasiKelas" || b.tipe !== "DeklarasiKelas") throw new Error(a.tipe);
  expect(a.anggota).toMatchObject([
    { jenis: "metode" },
    { jenis: "galat", kunci: "rusak", jenisKunci: "nama", kunciKolom: 10, mungkinMetode: true },
    { jenis: "field" },
    { jenis: "metode" },
  ]);
  expect(b.anggota).toHaveLength(1);
  expect(galat.map((satu) => satu.baris)).toEqual([3, 4, 8]);
});

test.each([
  "kelas A {\n  a( {\n    b();\n  }\n  c() { }\n}\nd();",
  "kelas A {\n  a({ b c }) {\n    b();\n  }\n  c() { }\n}\nd();",
  "fungsi a() {\n  tetap { b c } = x;\n  c();\n}\nd();",
])("a broken pattern ends nothing of what stands around it: %s", (teks) => {
  const { program, galat } = baca(teks);
  expect(galat).toHaveLength(1);
  expect(program.badan).toMatchObject([{}, { tipe: "EkspresiStatement" }]);
});

test("a declaration below a full stop is known, though the line above has taken its first word", () => {
  const { program, galat } = baca("ubah a = 5.\nubah b = 2;\nc(b);");
  expect(galat).toHaveLength(1);
  expect(program.badan).toMatchObject([{ tipe: "Galat" }, { nama: "b" }, {}]);
});

test("every failure has a node, but only a hundred errors are kept", () => {
  const { program, galat } = baca("x = ;\n".repeat(150));
  expect(program.badan).toHaveLength(150);
  expect(galat).toHaveLength(100);
});

test("a failure leaves no context behind", () => {
  const { program, galat } = baca(
    "asinkron pembangkit fungsi f() { a: selama (b) { } a: selama (c) { x = ( } }\nberhenti a;\nhasilkan;\ntunggu x;",
  );
  expect(program.badan.map((simpul) => simpul.tipe)).toEqual([
    "DeklarasiFungsi",
    "Galat",
    "EkspresiStatement",
    "Galat",
  ]);
  expect(galat).toHaveLength(3);
});

test("a sound program gives the same tree as the strict parse", () => {
  for (let benih = 1; benih <= 30; benih++) {
    const tokens = tokenisasi(programAcak(benih, { berantakan: true }));
    expect(baca(programAcak(benih, { berantakan: true }))).toEqual({
      program: parse(tokens),
      galat: [],
      terlaluDalam: false,
    });
  }
});
