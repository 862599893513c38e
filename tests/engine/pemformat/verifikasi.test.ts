// @test stateless
/** The proof must see every change that is more than layout. */
import { expect, test } from "vitest";
import { pindai } from "../../../src/engine/pemformat/pemindai.ts";
import { verifikasi } from "../../../src/engine/pemformat/verifikasi.ts";
import { sekaligus } from "../../../src/engine/util/bertahap.ts";

const bandingkan = (lama: string, baru: string) =>
  sekaligus(verifikasi(sekaligus(pindai(lama)), sekaligus(pindai(baru))));

const JS_ASLI = "js_asli {\n  x();\n}\n";

test.each([
  ["a ( b ) ;", "\n\na(b); \n"],
  ["/* a\n* b\r\n\t* c */ // d  ", "/* a\n   * b\n * c */ // d"],
  ["! ! a;", "!!a;"],
  [JS_ASLI, `\n  ${JS_ASLI}`],
])("%j sama dengan %j", (lama, baru) => {
  expect(bandingkan(lama, baru)).toBeUndefined();
});

test.each([
  ["a(b);", "a();", "V1", "urutan token berubah (jumlah 5 != 4)"],
  [
    "a(b);",
    "a(c);",
    "V1",
    'urutan token berubah (elemen ke-2: "IDENTIFIER\\u0000b" != "IDENTIFIER\\u0000c")',
  ],
  ["a(1.50);", "a(1.5);", "V1", /elemen ke-2: "ANGKA/],
  ["a(`b `);", "a(`b`);", "V1", /elemen ke-2: "TEMPLATE/],
  ["/* a */ b;", "b;", "V2", "urutan/isi komentar berubah (jumlah 1 != 0)"],
  ["// a b", "// a  b", "V2", 'urutan/isi komentar berubah (elemen ke-0: "// a b" != "// a  b")'],
  [JS_ASLI, JS_ASLI.replace("  x", "x"), "V3", /^isi zona berubah \(elemen ke-1: "zona-isi/],
  [JS_ASLI, JS_ASLI.replace("x();\n", "x();\n\n"), "V3", /^jumlah baris mentah .* \(1 != 2\)$/],
  ["a atau= b;", "a atau = b;", "V5", /^AST tidak dapat dibandingkan: /],
])("%j berbeda dari %j", (lama, baru, kode, pesan) => {
  const pelanggaran = bandingkan(lama, baru);
  expect(pelanggaran?.kode).toBe(kode);
  if (typeof pesan === "string") expect(pelanggaran?.pesan).toBe(pesan);
  else expect(pelanggaran?.pesan).toMatch(pesan);
});
