// @test stateless
import { expect, test } from "vitest";
import {
  kemungkinanStringStatis,
  nilaiStringStatis,
} from "../../../../src/engine/analisis/util/nilai-statis.ts";
import type { Ekspresi } from "../../../../src/engine/inti/simpul.ts";
import { bangun } from "../periksa.ts";

/** Folds the value of the last declaration. */
function lipat(sumber: string): string[] | null {
  const tabel = bangun(sumber);
  return kemungkinanStringStatis(nilaiTerakhir(tabel.ast.badan), tabel);
}

function nilaiTerakhir(badan: readonly unknown[]): Ekspresi {
  return (badan.at(-1) as { nilai: Ekspresi }).nilai;
}

const berlipat = (jumlah: number) =>
  `tetap c = f();\nfungsi f() { kembalikan 1; }\ntetap v = ${Array.from({ length: jumlah }, (_, i) => `c ? "${i}" : `).join("")}c;`;

test.each([
  ["teks dan konstanta", 'tetap a = "x";\ntetap v = a + "y" + 1;', ["xy1"]],
  ["konstanta dari konstanta", 'tetap a = "x";\ntetap b = a;\ntetap v = `${b}-${b}`;', ["x-x"]],
  ["jumlah angka", "tetap v = 1 + 2;", null],
  ["variabel yang dapat berubah", 'ubah a = "x";\ntetap v = a;', null],
  ["cabang yang tidak dikenal", 'fungsi f() { }\ntetap v = f() ? f() : "b";', ["b"]],
  ["kemungkinan yang sama dihitung sekali", 'tetap v = 1 ? "a" : 2 ? "b" : "a";', ["a", "b"]],
])("%s", (_, sumber, hasil) => {
  expect(lipat(sumber)).toEqual(hasil);
});

test("paling banyak 64 kemungkinan, 4096 unit, 200 tingkat", () => {
  expect(lipat(berlipat(64))).toHaveLength(64);
  expect(lipat(berlipat(65))).toBeNull();
  const panjang = "a".repeat(4095);
  expect(lipat(`tetap v = "${panjang}" + "b";`)).toEqual([`${panjang}b`]);
  expect(lipat(`tetap v = "${panjang}" + "bc";`)).toBeNull();
  expect(lipat(`tetap v = "a"${' + ""'.repeat(200)};`)).toEqual(["a"]);
  expect(lipat(`tetap v = "a"${' + ""'.repeat(201)};`)).toBeNull();
});

test("rantai konstanta yang masing-masing memakai pendahulunya dua kali dibaca sekali", () => {
  const rantai = Array.from({ length: 90 }, (_, i) => `tetap k${i + 1} = k${i} + k${i};`);
  const tabel = bangun(['tetap k0 = "";', ...rantai].join("\n"));
  // Read twice each time, this would not end.
  expect(nilaiStringStatis(nilaiTerakhir(tabel.ast.badan), tabel)).toBe("");
});
