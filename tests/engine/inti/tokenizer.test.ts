// @test stateless
import { describe, expect, it } from "vitest";
import type { Token } from "../../../src/engine/inti/token.ts";
import { KesalahanTokenizer, tokenisasi } from "../../../src/engine/inti/tokenizer.ts";
import { harapkanLinear } from "../../bantuan/pertumbuhan.ts";

/** A token list as text, without its end: kind and value of each token. */
function ringkas(tokens: readonly Token[]): string {
  return tokens
    .slice(0, -1)
    .map(({ tipe, nilai }) => {
      if (!Array.isArray(nilai)) return `${tipe}:${nilai}`;
      const bagian = nilai.map((satu) =>
        satu.tipe === "teks" ? JSON.stringify(satu.nilai) : `<${ringkas(satu.tokens)}>`,
      );
      return `${tipe}:${bagian.join(" ")}`;
    })
    .join(" ");
}

function galat(source: string): KesalahanTokenizer {
  try {
    tokenisasi(source);
  } catch (kesalahan) {
    if (kesalahan instanceof KesalahanTokenizer) return kesalahan;
    throw kesalahan;
  }
  return expect.fail(`${JSON.stringify(source.slice(0, 80))} is accepted`);
}

describe("tokens", () => {
  it.each([
    ["", ""],
    ["tetap a1_ = benar;", "KATA_KUNCI:tetap IDENTIFIER:a1_ OPERATOR:= BOOLEAN:benar TITIK_KOMA:;"],
    ["i++;", "IDENTIFIER:i OPERATOR:++ TITIK_KOMA:;"],
    ["i++ // x\n}", "IDENTIFIER:i OPERATOR:++ RBRACE:}"],
    ["x = ++i", "IDENTIFIER:x OPERATOR:= OPERATOR:+ OPERATOR:+ IDENTIFIER:i"],
    ["a == b", "IDENTIFIER:a OPERATOR:= OPERATOR:= IDENTIFIER:b"],
    ["a **= b >= !c", "IDENTIFIER:a OPERATOR:**= IDENTIFIER:b OPERATOR:>= OPERATOR:! IDENTIFIER:c"],
    ["a?.b", "IDENTIFIER:a TANYA_TITIK:?. IDENTIFIER:b"],
    ["a?.5:1", "IDENTIFIER:a TANYA:? ANGKA:.5 TITIK_DUA:: ANGKA:1"],
    ["a.5", "IDENTIFIER:a TITIK:. ANGKA:5"],
    ["kasus .5:", "IDENTIFIER:kasus ANGKA:.5 TITIK_DUA::"],
    ["[...a.#b]", "LBRACKET:[ SPREAD:... IDENTIFIER:a TITIK:. PRIVAT:#b RBRACKET:]"],
    ["a / b / c", "IDENTIFIER:a OPERATOR:/ IDENTIFIER:b OPERATOR:/ IDENTIFIER:c"],
    ["o.html { }", "IDENTIFIER:o TITIK:. IDENTIFIER:html LBRACE:{ RBRACE:}"],
    ["html\n{ }", "IDENTIFIER:html LBRACE:{ RBRACE:}"],
    ["'a\\\n\\x41\u2028'", "STRING:aA\u2028"],
    // Numbers
    ["1_000.5e3", "ANGKA:1000.5e3"],
    ["0x1F 0B11 0o17 0xFFn 0n", "ANGKA:31 ANGKA:3 ANGKA:15 ANGKA:255n ANGKA:0n"],
    ["0xFFFFFFFFFFFFFFFFFFFF", "ANGKA:1.2089258196146292e+24"],
    ["08 007 0", "ANGKA:8 ANGKA:7 ANGKA:0"],
    ["1.a 2nama 3e", "ANGKA:1 TITIK:. IDENTIFIER:a ANGKA:2 IDENTIFIER:nama ANGKA:3 IDENTIFIER:e"],
    // Templates and html blocks
    ["``", 'TEMPLATE:""'],
    ["`a\\n\r\n$${b}${`c`}`", 'TEMPLATE:"a\\n\\n$" <IDENTIFIER:b> "" <TEMPLATE:"c"> ""'],
    ["`${{ a: '}' }}`", 'TEMPLATE:"" <LBRACE:{ IDENTIFIER:a TITIK_DUA:: STRING:} RBRACE:}> ""'],
    ["`${/* } */ 1 + /}/}`", 'TEMPLATE:"" <ANGKA:1 OPERATOR:+ REGEX:/}/> ""'],
    ["html { <b>{{ x }}</b> }", 'HTML_BLOK:"<b>" <IDENTIFIER:x> "</b>"'],
    ["html {\n    a\n      {{ x }}\n    b{c}\n}", 'HTML_BLOK:"a\\n  " <IDENTIFIER:x> "\\nb{c}"'],
    ["html {{{ a }}{{ html { b } }}}", 'HTML_BLOK:<IDENTIFIER:a> <HTML_BLOK:"b">'],
    ["html { {{ /* '} */ b /* */ / c }} }", "HTML_BLOK:<IDENTIFIER:b OPERATOR:/ IDENTIFIER:c>"],
    ["html { {{ b // '}\n}}{{ c // ' }} }", "HTML_BLOK:<IDENTIFIER:b> <IDENTIFIER:c>"],
    ["`${ b atau /* } */ /'}/ }`", 'TEMPLATE:"" <IDENTIFIER:b OPERATOR_KATA:atau REGEX:/\'}/> ""'],
    ["html { {{ `${ html { } }` }} }", 'HTML_BLOK:<TEMPLATE:"" <HTML_BLOK:> "">'],
  ])("%j", (source, tokens) => {
    expect(ringkas(tokenisasi(source))).toBe(tokens);
  });

  it("keeps the parts of a regular expression", () => {
    expect(tokenisasi("/[/]/gi")[0]).toMatchObject({
      nilai: "/[/]/gi",
      badan: "[/]",
      bendera: "gi",
    });
  });
});

describe("positions", () => {
  const letak = (source: string) =>
    tokenisasi(source).map((t) => `${t.baris}:${t.kolom}-${t.akhirBaris}:${t.akhirKolom}`);

  it.each([
    ["", ["1:1-1:1"]],
    ["tetap", ["1:1-1:6", "1:6-1:6"]],
    ["a\r\nb", ["1:1-1:2", "2:1-2:2", "2:2-2:2"]],
    ["a\rb\u2028c", ["1:1-1:2", "1:3-1:4", "1:5-1:6", "1:6-1:6"]],
    ["/*\n*/ '😀\\\n' b", ["2:4-3:2", "3:3-3:4", "3:4-3:4"]],
    ["`\n${a}\n` b", ["1:1-3:2", "3:3-3:4", "3:4-3:4"]],
    ["x html {\n {{ a }}\n} b", ["1:1-1:2", "1:3-3:2", "3:3-3:4", "3:4-3:4"]],
  ])("%j", (source, harapan) => {
    expect(letak(source)).toEqual(harapan);
  });

  it("are those of the whole text inside expression parts, nested ones too", () => {
    const [luar] = tokenisasi("html {\n <p>{{ f(`x\n${ b }`) }}</p> }");
    const ekspresi = luar.tipe === "HTML_BLOK" ? luar.nilai[1] : luar;
    expect(ekspresi).toMatchObject({ baris: 2, kolom: 7 });
    const dalam = "tokens" in ekspresi ? ekspresi.tokens : [];
    expect(dalam[2]).toMatchObject({
      baris: 2,
      kolom: 10,
      akhirBaris: 3,
      akhirKolom: 8,
      nilai: [{}, { baris: 3, kolom: 3, tokens: [{ baris: 3, kolom: 4 }, { kolom: 6 }] }, {}],
    });
    expect(dalam.at(-1)).toMatchObject({ tipe: "EOF", baris: 3, kolom: 10 });
  });

  it("mark every needless escape, and only those", () => {
    expect(tokenisasi(`"\\n\\"\\\n \\' \\a"`)[0]).toMatchObject({
      escapeSia: [
        { baris: 2, kolom: 2, karakter: "'" },
        { baris: 2, kolom: 5, karakter: "a" },
      ],
    });
    expect(tokenisasi(`'\\''`)[0]).not.toHaveProperty("escapeSia");
    expect(tokenisasi('`\\`\\${ $\\{ \n\\$ \\"`')[0]).toMatchObject({
      nilai: [
        {
          escapeSia: [
            { baris: 2, kolom: 1, karakter: "$" },
            { baris: 2, kolom: 4, karakter: '"' },
          ],
        },
      ],
    });
  });
});

describe("errors", () => {
  it.each([
    [
      "a\n && b",
      2,
      2,
      'Karakter "&&" tidak dikenal: operator logika "dan" ditulis dengan kata "dan"',
    ],
    ["a ^ b", 1, 3, 'operator bitwise XOR ditulis dengan kata "bit_xor"'],
    ["a ?? b", 1, 3, 'Operator "??" tidak dikenal: nullish ditulis dengan kata "bila_kosong"'],
    ["a$", 1, 2, 'Karakter tidak dikenal: "$"'],
    ["é", 1, 1, 'Karakter tidak dikenal: "é"'],
    ["#1", 1, 1, 'Karakter tidak dikenal: "#"'],
    ["\0", 1, 1, 'Karakter tidak dikenal: "\0"'],
    ["a \ud83d", 1, 3, 'Karakter tidak dikenal: "\\uD83D"'],
    ["a /* b", 1, 3, "Komentar blok tidak ditutup (butuh penutup */)"],
    ["'a\\\nb\nc'", 1, 1, "String tidak ditutup sebelum akhir baris"],
    ['"a\\', 1, 1, "String tidak ditutup"],
    ['"a\\\n\\u12"', 2, 1, 'Escape "\\u" harus diikuti tepat 4 digit heksadesimal atau {kode}'],
    ["= /a", 1, 3, 'Literal regex tidak ditutup dengan "/" (sampai akhir masukan)'],
    ["0b102", 1, 5, 'Karakter "2" tidak sah di dalam angka biner (0b)'],
    ["a 0x", 1, 3, "Angka heksadesimal (0x) butuh minimal satu digit sesudah awalan"],
    [`0x${"f".repeat(300)}`, 1, 1, "terlalu besar untuk tipe angka biasa; pakai BigInt"],
    ["010", 1, 1, "di JS lama berarti 8 (oktal), bukan 10. Tulis 10 (desimal) atau 0o10 (oktal)"],
    ["0_1", 1, 1, 'Angka "0_1" berawalan nol tidak sah.'],
    ["01n", 1, 1, "BigInt tidak boleh diawali angka 0"],
    ["1e5n", 1, 1, "BigInt (akhiran n) hanya untuk bilangan bulat"],
    ["1__0", 1, 2, 'Pemisah angka "_" hanya boleh di antara dua digit'],
    ["`a", 1, 1, "Template literal tidak ditutup (backtick penutup tidak ditemukan)"],
    ["`\n\\1`", 2, 1, 'Escape oktal/desimal "\\1" tidak diizinkan di template literal'],
    ["`${a", 1, 2, '"${" tidak ditutup dengan "}"'],
    ["`${'a\n'}`", 1, 4, 'String di dalam "${ }" tidak ditutup sebelum akhir baris'],
    ["`${ html { `", 1, 5, 'Blok html di dalam "${ }" tidak ditutup'],
    ["a\nhtml { { }", 2, 1, "Blok html tidak ditutup"],
    ["html {\n {{ }} }", 2, 2, 'Ekspresi kosong di dalam "{{ }}"'],
    ["html { {{ a } }", 1, 13, 'Interpolasi harus ditutup dengan "}}" (ditemukan "}" tunggal)'],
    ["html { {{ 'a }} }", 1, 8, 'Interpolasi "{{" tidak ditutup dengan "}}"'],
    ["html { {{ `a }} }", 1, 11, "Template literal tidak ditutup"],
    ["html { {{ \n $ }} }", 2, 2, 'Karakter tidak dikenal: "$"'],
  ])("%j", (source, baris, kolom, pesan) => {
    const kesalahan = galat(source);
    expect(kesalahan.message).toContain(pesan);
    expect(kesalahan.message).toMatch(new RegExp(` \\(baris ${baris}, kolom ${kolom}\\)$`));
    expect(kesalahan).toMatchObject({ name: "KesalahanTokenizer", baris, kolom });
  });

  it("stop at the 65th level of html blocks and templates", () => {
    const html = (n: number) => `${"html { {{ ".repeat(n)}a${" }} }".repeat(n)}`;
    const templat = (n: number) => `${"`${".repeat(n)}a${"}`".repeat(n)}`;
    expect(tokenisasi(html(64))).toHaveLength(2);
    expect(tokenisasi(templat(64))).toHaveLength(2);
    expect(galat(html(65))).toMatchObject({ kolom: 64 * 10 + 1 });
    expect(galat(html(1000)).message).toContain("bersarang terlalu dalam (batas 64 tingkat)");
    expect(galat(templat(65))).toMatchObject({ kolom: 64 * 3 + 1 });
  });
});

describe("reads one long line in linear time", () => {
  const html = (isi: string) => `${"html { {{ ".repeat(60)}${isi}${" }} }".repeat(60)}`;
  it.each<[string, (ulang: (teks: string) => string) => string]>([
    ["templates", (ulang) => ulang("`a${b}`;")],
    ["html blocks", (ulang) => ulang("html { <p>{{ a }}</p> };")],
    ["slashes that open nothing", (ulang) => ulang("hasilkan /[ ")],
    ["operators", (ulang) => ulang("a + ")],
    ["comments with slashes", (ulang) => `html { {{ ${ulang("/* =/[ */ ")} a }} }`],
    ["deep blocks", (ulang) => html(ulang("a, "))],
  ])("%s", (_, buat) => {
    harapkanLinear(2500, (panjang) => {
      const source = buat((teks) => teks.repeat(panjang / teks.length));
      expect(tokenisasi(source).at(-1)?.kolom).toBe(source.length + 1);
    });
  });

  it.each(["html { ", "`${", "=/[", '"\\'])("%j, never closed", (teks) => {
    harapkanLinear(2500, (panjang) => galat(teks.repeat(panjang / teks.length)));
  });
});
