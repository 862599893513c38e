// @test stateless
import { describe, expect, test } from "vitest";
import { parse } from "../../../../src/engine/inti/parser.ts";
import { tokenisasi } from "../../../../src/engine/inti/tokenizer.ts";
import { KesalahanProgram } from "../../../../src/engine/kesalahan.ts";

/**
 * Returns the error instead of letting it pass, so that a test can look at both message and
 * position.
 */
function gagal(sumber: string): KesalahanProgram {
  try {
    parse(tokenisasi(sumber));
  } catch (galat) {
    // Any other error is a crash of the parser and not a refusal, so it goes on to the test
    // runner.
    if (galat instanceof KesalahanProgram) return galat;
    throw galat;
  }
  // Reached when the source is accepted, so that a missing refusal shows the source and not an
  // undefined result.
  throw new Error(`Diterima: ${sumber}`);
}

describe("a beginner's mistake is named, with what to write instead", () => {
  // The second entry is a pattern in which `|` separates alternatives. The third is the column of
  // the mistake: 12 for the operator in `jika (stok == 5)`, but 1 for a wrong first word.
  test.each<[string, string, number]>([
    ["jika (stok == 5) { }", 'tulis "sama_dengan"|kata "sama_dengan"', 12],
    ["jika (stok === 5) { }", 'kata "sama_dengan"', 12],
    ["jika (stok != 5) { }", 'kata "beda_dengan"', 12],
    ["jika (stok = 5) { }", '"=" memberi nilai dan tidak membandingkan: tulis "sama_dengan"', 12],
    ["selama ((a) = 5) { }", "tidak membandingkan", 13],
    ["a =< b;", 'ditulis "<="', 3],
    ["jika (a sama dengan b) { }", "satu kata: sama_dengan", 9],
    ["jika (a) { } atau jika (b) { }", "satu kata: atau_jika", 14],
    ['Tetap nama = "Sari";', "huruf kecil: tetap", 1],
    ["Jika (a) { }", "huruf kecil: jika", 1],
    ["jika (a) { } Melainkan { }", "huruf kecil: melainkan", 14],
    ["Kelas A { }", "huruf kecil: kelas", 1],
    ["jika (a) { } lainnya { }", 'tulis "melainkan"', 14],
    ["kalau (a) { }", 'tulis "jika"', 1],
    ["jika (bukan a) { }", 'tulis "!"', 7],
    ["tetap diskon = 2,5;", "dengan titik: 2.5", 16],
    ['konsol.catat("Total: " total);', '"Total: " + total', 24],
    ['Kartu(judul = "x", isi = 5);', 'judul: "x"', 13],
    ["f(a, b,);", "berlebih", 7],
    ["kembalikan <h1>Halo</h1>;", "di dalam blok html", 12],
    ["kembalikan <b>a</b> + <b>b</b>;", "di dalam blok html", 12],
  ])("%s", (sumber, pesan, kolom) => {
    const galat = gagal(sumber);
    // Escapes just `+` and `!`. A dot still matches any character and `|` still separates, so a
    // new message with brackets would need more escaping.
    expect(galat.message).toMatch(new RegExp(pesan.replace(/[+!]/g, "\\$&")));
    expect(galat).toMatchObject({ baris: 1, kolom });
  });

  test.each([
    ["tetap a = “x”;", 'ganti dengan "', 11],
    ["tetap a = ‘x’;", "ganti dengan '", 11],
    ["a – b;", "ganti dengan -", 3],
    ["tetap\u00a0a = 1;", "bukan spasi biasa", 6],
  ])("pasted from a chat: %s", (sumber, pesan, kolom) => {
    // This text is matched literally, without a pattern.
    expect(gagal(sumber)).toMatchObject({ kolom, message: expect.stringContaining(pesan) });
  });
});

describe("what is missing is reported where it belongs", () => {
  test.each<[string, string, number, number]>([
    ["a = 1\nb = 2;", "';' setelah assignment: tambahkan di akhir baris ini", 1, 6],
    ["tetap a = [\n  1,\n]\nb();", "tambahkan di akhir baris ini", 3, 2],
    ["f(a\ng();", "Diharapkan ')' setelah argumen, ditemukan akhir baris", 1, 4],
    ["konsol.\ntetap b = 2;", 'sesudah tanda "." masih harus ada lanjutannya', 1, 8],
    ["tetap a =\ntetap b = 2;", "masih harus ada lanjutannya", 1, 10],
    ["selama (a <\n  b();\n}", "masih harus ada lanjutannya|akhir baris", 1, 12],
    ["fungsi f() {\n  a();\n", 'Tanda "{" di baris 1 belum ditutup: tambahkan "}"', 3, 1],
    ["fungsi f() {\n  a();\nfungsi g() {\n}\n", 'Tanda "{" di baris 1 belum ditutup', 2, 7],
    ["fungsi f() {\n  jika (a) {\n    b();\n}\nc();\n", 'Tanda "{" di baris 2 belum', 3, 9],
    ["kelas A {\n  a() {\n  }\n", 'Tanda "{" di baris 1 belum ditutup', 4, 1],
    ["tetap a = [\n  1,\n", 'Tanda "[" di baris 1 belum ditutup', 3, 1],
    ["coba {\n  a();\n}\nb();", "'coba' membutuhkan blok 'tangkap'", 3, 1],
    ["kembalikan html {\n  <p>\n", "Blok html yang dibuka di baris 1 tidak ditutup", 3, 1],
    ["kembalikan html {\n  {{ a }\n}", 'Interpolasi "{{" tidak ditutup|tunggal', 2, 8],
    ["kembalikan html {\n  {{ a\n}", 'Interpolasi "{{" tidak ditutup', 2, 3],
    ["kembalikan\n  <h1>Halo</h1>\n  <p>a</p>;", "lanjutannya|di dalam blok html", 1, 11],
  ])("%j", (sumber, pesan, baris, kolom) => {
    const galat = gagal(sumber);
    // Brackets and dots are escaped here, but `|` keeps its meaning. The double braces match as
    // they stand, because they form no quantifier.
    expect(galat.message).toMatch(new RegExp(pesan.replace(/[[().]/g, "\\$&")));
    expect(galat).toMatchObject({ baris, kolom });
  });
});
