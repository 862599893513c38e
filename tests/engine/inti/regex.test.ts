// @test stateless
import { describe, expect, it } from "vitest";
import { bolehRegexSetelahTeks } from "../../../src/engine/inti/garis-miring.ts";
import { pindaiRegex, validasiRegex } from "../../../src/engine/inti/regex.ts";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";

describe("pindaiRegex", () => {
  it.each([
    ["/a/gi;", { akhir: 5, badan: "a", bendera: "gi" }],
    ["/[/\\]]/ x", { akhir: 7, badan: "[/\\]]", bendera: "" }],
    ["/\\//é2$.", { akhir: 7, badan: "\\/", bendera: "é2$" }],
    ["/a", { galat: 'Literal regex tidak ditutup dengan "/" (sampai akhir masukan)' }],
    ["/a\n/", { galat: 'Literal regex tidak ditutup dengan "/" sebelum akhir baris' }],
    ["/a\\\n/", { galat: 'Literal regex tidak ditutup dengan "/" sebelum akhir baris' }],
    ["/a\\", { galat: 'Literal regex tidak ditutup dengan "/" sebelum akhir baris' }],
  ])("%j", (teks, hasil) => {
    expect(pindaiRegex(teks, 0)).toEqual(hasil);
  });

  it("takes a body of 10000 characters and not one more", () => {
    expect(pindaiRegex(`/${"a".repeat(10000)}/`, 0)).toHaveProperty("badan");
    expect(pindaiRegex(`/${"a".repeat(10001)}/`, 0)).toEqual({
      galat: "Literal regex terlalu panjang (maksimum 10000 karakter)",
    });
  });

  it("finds the same literals with the trace of earlier failures as without", () => {
    // Every text of up to seven of these characters, scanned at each of its slashes.
    const huruf = ["/", "[", "]", "a"];
    for (let n = 0; n < huruf.length ** 7; n++) {
      const teks = Array.from({ length: 7 }, (_, i) => huruf[(n >> (2 * i)) & 3]).join("");
      const jejak = { mulai: -1, sampai: -1, bertutup: false, galat: "" };
      for (let i = teks.indexOf("/"); i >= 0; i = teks.indexOf("/", i + 1)) {
        const denganJejak = JSON.stringify(pindaiRegex(teks, i, jejak));
        if (denganJejak !== JSON.stringify(pindaiRegex(teks, i))) expect.fail(`${teks} di ${i}`);
      }
    }
  });
});

describe("validasiRegex", () => {
  it.each([
    ["a", "dgimsuy", null],
    ["a", "x", 'Bendera regex "x" tidak dikenal (bendera sah: d g i m s u v y)'],
    ["a", "gg", 'Bendera regex "g" ditulis lebih dari sekali'],
    ["a", "uv", 'Bendera regex "u" dan "v" tidak boleh dipakai bersamaan'],
    ["(a", "g", 'Regex tidak valid: kurung "(" tidak ditutup (/(a/g)'],
    ["a)", "", 'Regex tidak valid: kurung ")" tanpa pasangan "(" (/a)/)'],
    ["a: (?<n>.)(?<n>.)", "", "nama grup tangkapan (?<nama>) ganda"],
    ["[b-a]", "", "rentang kelas karakter terbalik (mis. [b-a])"],
    ["\\p{X}", "u", "nama properti \\p{...} tidak dikenal"],
    [`*${"a".repeat(40)}`, "", `(/*${"a".repeat(38)}…/)`],
  ])("/%s/%s → %s", (pola, bendera, pesan) => {
    if (pesan === null) expect(validasiRegex(pola, bendera)).toBeNull();
    else expect(validasiRegex(pola, bendera)).toContain(pesan);
  });
});

// A slash opens a regular expression or divides: for a reader of tokens and for one of plain text.
describe("the slash", () => {
  it.each([
    ["/a/", true],
    ["kembalikan /a/", true],
    ["x sama_dengan /a/", true],
    ["x beda_dengan /a/", true],
    ["f(/a/", true],
    ["x => /a/", true],
    ["a /a/", false],
    ["o.kembalikan /a/", false],
    ["o.baru /a/", false],
    ["o?.dan /a/", false],
    ["o.hasilkan /a/", false],
    ["f(x) /a/", false],
    ["a[0] /a/", false],
    ["hasilkan /a/", true],
    ["pilih (x) { kasus /a/", true],
    ["x = { a: kasus /a/", false],
    ["kasus /a/", false],
  ])("after %s a regular expression: %s", (teks, regex) => {
    expect(tokenisasi(`${teks} 1`).some((token) => token.tipe === "REGEX")).toBe(regex);
    expect(bolehRegexSetelahTeks(teks, teks.indexOf("/")) !== "tidak").toBe(regex);
  });

  it.each([
    ["jika (x) /a/", true],
    ["untuk tunggu (x) /a/", true],
    ["o.jika(x) /a/", false],
    ["fungsi f() {} /a/", true],
    ["x = {} /a/", false],
    ["a?.[{} /a/", false],
    ["kelas A turunan o.baru {} /a/", true],
    ["hasilkan / a/", false],
    ["hasilkan /a/b2", false],
    ["hasilkan /)/", false],
  ])("after the tokens of %s: %s", (teks, regex) => {
    expect(tokenisasi(`${teks} 1`).some((token) => token.tipe === "REGEX")).toBe(regex);
  });
});
