// @test stateless
import { expect, test } from "vitest";
import { parseToleran } from "../../../src/engine/inti/parser.ts";
import type { Simpul } from "../../../src/engine/inti/simpul.ts";
import { argumenKe, telusuri } from "../../../src/engine/inti/telusur.ts";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";
import { bangun } from "../analisis/periksa.ts";

/** Every kind of node, in a source with two broken places. */
const SEMUA_JENIS = `
ekspor tetap { a, b: [c = 1, , ...d], [a]: e, ...f } = { a: 1, ["x"]: 2n, ...a, g() { }, "t": tak_terdefinisi };
[a, b.c] = [1, ...d]; ({ a, [b]: c = 2 } = a);
asinkron fungsi h(x = 1, { y } = { }, ...z) { tunggu x; untuk tunggu (tetap i dari x) { lanjut; } }
pembangkit fungsi p() { hasilkan 1; hasilkan_dari p(); hasilkan; }
kelas K turunan L.M {
  #p = 1; statis s; [a]() { } statis { a = 2; } ambil q() { kembalikan #p dalam ini; }
  konstruktor(x) { induk(...x); induk.y(); }
  rusak rusak;
}
luar: untuk (ubah i = 0; i < 3; i++) { berhenti luar; }
untuk (tetap [i, j] dalam a) { a[i]++; a += j; }
selama (benar) { awakutu; } lakukan { a?.b(k: 1)?.[2]; } selama (salah);
jika (a) { lempar a; } atau_jika (b) { } melainkan { baru K(1); }
coba { } tangkap ({ pesan }) { pesan; } akhirnya { a(); }
pilih (a) { kasus (/x/g): b(); bawaan: tetap kk = kelas { }; }
tetap t = \`a\${b}c\` + html { <b>{{ a }}</b> };
tetap u = a ? (x) => -x : fungsi () { };
tetap [r, s] = ;
`;

test("jalur cepat mengunjungi simpul yang sama dengan penelusuran semua medan", () => {
  const { program } = parseToleran(tokenisasi(SEMUA_JENIS));
  const dikunjungi: Simpul[] = [];
  telusuri(program, (simpul) => dikunjungi.push(simpul));
  expect(dikunjungi).toEqual(semuaSimpul(program));
  expect(dikunjungi[0]).toBe(program);

  const kedua: Simpul[] = [];
  telusuri(program.badan, (simpul) => kedua.push(simpul));
  expect(kedua).toEqual(dikunjungi.slice(1));
  expect(new Set(dikunjungi.map((simpul) => simpul.tipe)).size).toBe(59);
});

test("argumen sesudah sebaran tidak diketahui tempatnya", () => {
  const [pernyataan] = bangun("f(x, ...a, y);").ast.badan;
  if (pernyataan?.tipe !== "EkspresiStatement" || pernyataan.ekspresi.tipe !== "Panggilan") {
    throw new Error("bukan panggilan");
  }
  const panggilan = pernyataan.ekspresi;
  expect([-1, 0, 1, 2, 3].map((i) => argumenKe(panggilan, i)?.tipe)).toEqual([
    undefined,
    "Identifier",
    undefined,
    undefined,
    undefined,
  ]);
});

function semuaSimpul(nilai: unknown): unknown[] {
  if (typeof nilai !== "object" || nilai === null) return [];
  const didalam = Object.values(nilai).flatMap(semuaSimpul);
  return "tipe" in nilai ? [nilai, ...didalam] : didalam;
}
