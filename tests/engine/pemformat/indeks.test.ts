// @test stateless
/** The canonical layout: what a source looks like after formatting, and what is refused. */
import { describe, expect, test } from "vitest";
import { formatTeks, KesalahanPemformat } from "../../../src/engine/pemformat/indeks.ts";
import { harapkanLinear } from "../../bantuan/pertumbuhan.ts";

const format = (teks: string) => formatTeks(teks).teks;

/** What a source without indentation becomes; the expected text is the formatted one. */
function dariRata(rapi: string): string {
  return format(rapi.replace(/^[ \t]+/gm, ""));
}

test.each([
  ["operator", "x=a+b*c;", "x = a + b * c;"],
  ["tanda unari", "x = - a+ -b- - c*! ! d;", "x = -a + -b - -c * !!d;"],
  ["pengurangan yang bukan", "selama (--n>0) { x = - --n; }", "selama (--n > 0) { x = - --n; }"],
  ["unari di belakang unari", "kembalikan_ = - -a;", "kembalikan_ = - -a;"],
  ["pemanggilan dan indeks", "f ( a , b ) [ 0 ] ( ) ;", "f(a, b)[0]();"],
  ["kata kunci di depan kurung", "jika(a){ x = fungsi(b){}; }", "jika (a) { x = fungsi (b) {}; }"],
  ["nama anggota seperti kata kunci", "a . tangkap (b).baru-1;", "a.tangkap(b).baru - 1;"],
  ["rantai opsional", "a ?. b ?. [ 0 ] ?. ( ) ;", "a?.b?.[0]?.();"],
  ["objek dan kondisional", "x = a?{b:1,c}:{ };", "x = a ? { b: 1, c } : {};"],
  ["penugasan logis tetap rapat", "a  atau=  b;", "a atau= b;"],
  [
    "angka di depan titik",
    "x = 1 .toString ( ) + 1.5 . toString();",
    "x = 1 .toString() + 1.5.toString();",
  ],
  ["regex", "x = a/ /b/g . uji ( c );", "x = a / /b/g.uji(c);"],
  ["sebar dan langkah", "f ( ... a ) ; a ++ ;", "f(...a); a++;"],
  ["kepala perulangan", "untuk(ubah i=0;i<3;i ++){}", "untuk (ubah i = 0; i < 3; i++) {}"],
  [
    "dari dan dalam",
    "untuk(tetap [a] dari[1]){ b = a dalam(c); }",
    "untuk (tetap [a] dari [1]) { b = a dalam (c); }",
  ],
  [
    "dalam sesudah anggota",
    "a.baru dalam(b); kelas A{ #a; b = #a dalam[c]; dalam (){} }",
    "a.baru dalam (b); kelas A { #a; b = #a dalam [c]; dalam() {} }",
  ],
  ["label", "luar :selama(a){ berhenti luar; }", "luar: selama (a) { berhenti luar; }"],
  [
    "anggota kelas",
    'kelas A{ lanjut (){} "b c" (){} statis[d](){} ambil [e] (){} #f=1; }',
    'kelas A { lanjut() {} "b c"() {} statis [d]() {} ambil [e]() {} #f = 1; }',
  ],
  ["spasi di sisi komentar tetap", "f(  /* a */  b   );   //  c  ", "f(  /* a */  b);   //  c"],
])("jarak: %s", (_nama, teks, rapi) => {
  expect(format(teks)).toBe(`${rapi}\n`);
});

test.each([
  [
    "blok, lanjutan dan larik",
    "fungsi f(a) {\n  // satu\n  tetap b = a\n    + 1\n    + g([\n      1,\n    ]);\n  kembalikan {\n    b,\n  };\n  // akhir\n}\n",
  ],
  ["badan panah tanpa kurawal", "tetap a = b =>\n  (b + 1);\n"],
  [
    "rantai di baris sendiri",
    "tetap a = b\n  .saring(c => {\n    kembalikan c;\n  })\n  .panjang;\n",
  ],
  [
    "pilih",
    "pilih (a) {\n  // satu\n  kasus 1:\n  kasus b ? 1 : 2:\n    f();\n    pilih (c) {\n      bawaan:\n        g();\n    }\n  bawaan:\n    h();\n}\n",
  ],
  ["kurawal di baris sendiri", "jika (a)\n{\n  b();\n}\nmelainkan\n{\n  c();\n}\n"],
  ["komentar di atas penutup", "f({\n  a: 1,\n  // b: 2,\n});\n"],
  ["komentar dokumentasi", "fungsi f() {\n  /**\n   * satu\n   */\n  kembalikan 1;\n}\n"],
  ["label di baris sendiri", "luar:\nselama (a) {\n  b();\n}\n"],
])("indentasi: %s", (_nama, rapi) => {
  expect(dariRata(rapi)).toBe(rapi);
});

test.each([
  ["teks kosong", "", ""],
  ["hanya baris kosong", "\n  \n\t\n", ""],
  ["baris kosong di tepi dan berulang", "\n\na();\n \n\n\nb();\n\n", "a();\n\nb();\n"],
  ["CRLF paling banyak", "a();\r\nb();", "a();\r\nb();\r\n"],
  ["akhir baris seri", "a();\r\nb();\nc();", "a();\r\nb();\nc();\n"],
  ["komentar blok bebas", "a();\n/* b\n      c\n  * d */\n", "a();\n/* b\n      c\n  * d */\n"],
  ["tanda BOM di awal", "\uFEFFa( );", "\uFEFFa();\n"],
  ["tanda BOM di awal, sudah tertata", "\uFEFFa();\n", "\uFEFFa();\n"],
  ["komentar dengan spasi tak-putus", "  /* b\n\u00a0\u00a0* c */", "/* b\n * c */\n"],
])("baris: %s", (_nama, teks, rapi) => {
  expect(formatTeks(teks)).toEqual({ teks: rapi, berubah: teks !== rapi });
});

test("templat, html, impor, js_asli dan klien tetap utuh", () => {
  const sumber = [
    'pakai  Kartu   dari "komponen/kartu.kwg";  // kartu',
    "  pakai {",
    "      rupiah,",
    '  } dari "bawaan:angka";',
    "tetap a=`satu",
    "      ${  b+1  }`;",
    "fungsi f(){",
    "js_asli {",
    "      let   x=1;  ",
    "",
    "    }",
    "kembalikan html {",
    "        <p>{{  a+b  }}</p>",
    "  };",
    "}",
    "   klien {",
    "konsol.catat( 1 );",
    "  konsol.catat( 2 ); }",
    "",
  ];
  const rapi = [...sumber];
  rapi[1] = "pakai {";
  rapi[4] = "tetap a = `satu";
  rapi[6] = "fungsi f() {";
  rapi[7] = "  js_asli {";
  rapi[10] = "  }";
  rapi[11] = "  kembalikan html {";
  rapi[15] = "klien {";
  expect(format(sumber.join("\n"))).toBe(rapi.join("\n"));
  expect(format(sumber.join("\r\n"))).toBe(rapi.join("\r\n"));
});

describe("ditolak", () => {
  test.each([
    ["tetap = 1;", "TIDAK-VALID", /^Dokumen tidak valid, tidak diformat: .*\(baris 1, kolom 7\)$/],
    ["klien {\n", "TIDAK-VALID", /^Dokumen tidak valid, tidak diformat: Blok klien tidak ditutup/],
    ["(".repeat(100_000), "TIDAK-VALID", /^Dokumen tidak valid, tidak diformat: Bersarang/],
    ["a();\rb();", "V0", /^Karakter tak dikenali .*: CR tunggal \(offset 4\); dokumen tidak/],
    ["a();\u2028", "V0", /: pemisah baris U\+2028 \(offset 4\)/],
    [
      '/* a\n*/ pakai A dari "a.kwg";',
      "V0",
      /^Baris 2: "pakai" sesudah penutup komentar blok tidak didukung pemformat$/,
    ],
  ])("%j", (teks, kode, pesan) => {
    const galat = tangkap(() => formatTeks(teks));
    expect(galat).toMatchObject({ name: "KesalahanPemformat", kode });
    expect(galat.message).toMatch(pesan);
  });

  test("yang bukan teks", () => {
    const galat = tangkap(() => Reflect.apply(formatTeks, null, [null]));
    expect(galat).toMatchObject({ kode: "INTERNAL", message: "Sumber harus berupa teks" });
  });
});

test("waktunya sebanding dengan panjang teks, juga di baris yang sangat panjang", () => {
  harapkanLinear(500, (n) => {
    const spasi = " ".repeat(10 * n);
    format(`a(${spasi}/* b${spasi}c */); // d${spasi}e\nx = [${"{a:()=>{}},".repeat(n)}];`);
  });
});

function tangkap(kerja: () => unknown): KesalahanPemformat {
  try {
    kerja();
  } catch (galat) {
    if (galat instanceof KesalahanPemformat) return galat;
    throw galat;
  }
  throw new Error("tidak ada galat");
}
