// @test stateless
import { describe, expect, test } from "vitest";
import { Dokumen, hitungAwalBaris } from "../../../src/engine/lsp/dokumen.ts";
import type { RentangLsp } from "../../../src/engine/lsp/protokol.ts";
import { pengacak } from "../../bantuan/acak.ts";

const dokumen = (teks: string) => new Dokumen("file:///a.indo", "kawung", 1, teks);
const rentang = (a: number, b: number, c: number, d: number): RentangLsp => ({
  start: { line: a, character: b },
  end: { line: c, character: d },
});

describe("baris dan posisi", () => {
  test.each([
    ["", [0]],
    ["a\r\nb", [0, 3]],
    ["a\rb", [0, 2]],
    ["a\n\rb", [0, 2, 3]],
    ["a\r\r\nb", [0, 2, 4]],
    ["ab\n", [0, 3]],
    ["a\u2028b\f\n", [0, 5]],
  ])("%j", (teks, awal) => expect(hitungAwalBaris(teks)).toEqual(awal));

  test.each<[number, number, number]>([
    [0, 100, 2],
    [1, 100, 6],
    [5, 0, 6],
    [-1, 3, 0],
    [1.5, 0, 0],
    [1, -4, 4],
    [1, Number.NaN, 4],
  ])("baris %d karakter %d di offset %d", (baris, karakter, offset) => {
    expect(dokumen("ab\r\ncd").offsetDari(baris, karakter)).toBe(offset);
  });

  test("offset di luar teks atau di dalam pemisah baris", () => {
    const satu = dokumen("ab\r\ncd");
    expect([-3, 3, 4, 99].map((i) => satu.posisiDari(i))).toEqual([
      { line: 0, character: 0 },
      { line: 0, character: 3 },
      { line: 1, character: 0 },
      { line: 1, character: 2 },
    ]);
    expect([0, 1, 2, -1].map((i) => satu.teksBaris(i))).toEqual(["ab", "cd", "", ""]);
  });
});

describe("suntingan", () => {
  test("karakter dihitung dalam satuan UTF-16", () => {
    const satu = dokumen("x = '😀ñ';");
    satu.terapkan({ text: "o", range: rentang(0, 7, 0, 8) }, 2);
    expect([satu.teks, satu.versi]).toEqual(["x = '😀o';", 2]);
  });

  test("rentang terbalik, tanpa rentang, tanpa versi", () => {
    const satu = dokumen("satu\ndua\n");
    satu.terapkan({ text: "D", range: rentang(1, 1, 1, 0) });
    expect([satu.teks, satu.versi]).toEqual(["satu\nDua\n", 1]);
    satu.terapkan({ text: "baru" });
    expect(satu.teks).toBe("baru");
  });

  test("banyak suntingan acak memberi teks yang sama seperti pada daftar karakter", () => {
    const acak = pengacak(7);
    const satu = dokumen("a\r\nb\rc\n\n");
    for (let i = 0; i < 2000; i++) {
      const { teks } = satu;
      const [a, b] = [acak(), acak()]
        .map((x) => Math.floor(x * (teks.length + 1)))
        .sort((x, y) => x - y);
      const batas = (i: number) => i > 0 && teks[i - 1] === "\r" && teks[i] === "\n";
      if (batas(a) || batas(b)) continue;
      const text = ["x", "\r\n", "\n", "\r", "", "yz\n"][Math.floor(acak() * 6)];
      const range = { start: satu.posisiDari(a), end: satu.posisiDari(b) };
      satu.terapkan({ text, range });
      expect(satu.teks).toBe(teks.slice(0, a) + text + teks.slice(b));
      expect(satu.awalBaris).toEqual(hitungAwalBaris(satu.teks));
    }
  });
});
