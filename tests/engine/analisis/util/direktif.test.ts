// @test stateless
import { expect, test } from "vitest";
import { bacaDirektif } from "../../../../src/engine/analisis/util/direktif.ts";
import { harapkanLinear } from "../../../bantuan/pertumbuhan.ts";

test.each([
  ["satu aturan", "// abaikan-analisis: kasus-tembus", ["kasus-tembus"]],
  ["koma dan spasi", "  // abaikan-analisis: a-b, c-d", ["a-b", "c-d"]],
  ["tanpa spasi", "//abaikan-analisis:a-b c-d", ["a-b", "c-d"]],
  ["akhir baris CRLF", "// abaikan-analisis: a-b\r", ["a-b"]],
  ["kode di depannya", "x = 1; // abaikan-analisis: a-b", undefined],
  ["tanda lain di dalam daftar", "// abaikan-analisis: a-b.", undefined],
  ["tanpa nama", "// abaikan-analisis:", undefined],
])("%s", (_, baris, nama) => {
  const diabaikan = bacaDirektif(`tetap a = 1;\n\n${baris}\ntetap b = 2;`);
  expect([...diabaikan]).toEqual(nama ? [[4, new Set(nama)]] : []);
});

test("baris mentah bukan direktif", () => {
  const teks = "// abaikan-analisis: a\n// abaikan-analisis: b\n";
  expect([...bacaDirektif(teks, new Set([0]))]).toEqual([[3, new Set(["b"])]]);
});

test("deretan spasi yang panjang dibaca sekali", () => {
  harapkanLinear(1500, (n) => {
    const spasi = " ".repeat(n);
    expect(bacaDirektif(`//${spasi}abaikan-analisis${spasi}:${spasi}a${spasi}.`).size).toBe(0);
  });
});
