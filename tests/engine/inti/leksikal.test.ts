// @test stateless
import { describe, expect, it } from "vitest";
import { bacaEscapeJs } from "../../../src/engine/inti/leksikal.ts";

describe("bacaEscapeJs", () => {
  // The number is how many code units the escape takes, backslash included: `\x41` takes 4, and a
  // line break of two characters takes 3. The emoji gives just its first half, since one unit is
  // read after the backslash.
  it.each<[string, string, number, string]>([
    ["\\n", "\n", 2, "tunggal"],
    ["\\'", "'", 2, "tunggal"],
    ["\\\r\nx", "", 3, "lain"],
    ["\\\u2028x", "", 2, "lain"],
    ["\\0a", "\0", 2, "lain"],
    ["\\x41", "A", 4, "lain"],
    ["\\u00e9", "é", 6, "lain"],
    ["\\u{10FFFF}", "\u{10ffff}", 10, "lain"],
    ["\\u{000000041}", "A", 13, "lain"],
    ["\\a", "a", 2, "identitas"],
    ["\\😀", "\ud83d", 2, "identitas"],
  ])("%j", (teks, nilai, maju, jenis) => {
    expect(bacaEscapeJs(teks, 0)).toEqual({ nilai, maju, karakter: teks[1], jenis });
  });

  it.each([
    ["\\01", 'Escape oktal ("\\0" diikuti angka) tidak diizinkan'],
    ["\\8", 'Escape oktal/desimal "\\8" tidak diizinkan'],
    ["\\x4g", 'Escape "\\x" harus diikuti tepat 2 digit heksadesimal'],
    ["\\u00e", 'Escape "\\u" harus diikuti tepat 4 digit heksadesimal atau {kode}'],
    ["\\u{}", 'Escape "\\u{...}" harus berisi heksadesimal 0..10FFFF'],
    ["\\u{110000}", 'Escape "\\u{...}" harus berisi heksadesimal 0..10FFFF'],
    ["\\u{41", 'Escape "\\u{...}" harus berisi heksadesimal 0..10FFFF'],
  ])("refuses %j", (teks, galat) => {
    // A refusal is returned as an object with the message alone and not thrown.
    expect(bacaEscapeJs(teks, 0)).toEqual({ galat });
  });

  it("has no result for a backslash that ends the text", () => {
    // Reading starts at index 1, on the backslash itself. Null sets this case apart from an
    // invalid escape, which has a message.
    expect(bacaEscapeJs("a\\", 1)).toBeNull();
  });
});
