// @test stateless
import { expect, it } from "vitest";
import {
  apakahKataCadanganJs,
  padananKawung,
} from "../../../src/engine/bahasa/kata-cadangan-js.ts";
import {
  apakahKataKunci,
  apakahKataKunciKosong,
  apakahKataKunciLiteral,
  terjemahkanKataKunci,
  terjemahkanKataKunciKosong,
  terjemahkanKataKunciLiteral,
} from "../../../src/engine/bahasa/kata-kunci.ts";
import {
  apakahOperatorKata,
  PRESEDENSI_BINER,
  terjemahkanOperatorKata,
} from "../../../src/engine/bahasa/operator.ts";

it("knows only its own words, by their exact spelling", () => {
  for (const kata of ["constructor", "toString", "__proto__", "Jika", "TETAP", ""]) {
    for (const apakah of [
      apakahKataKunci,
      apakahKataKunciLiteral,
      apakahKataKunciKosong,
      apakahOperatorKata,
      apakahKataCadanganJs,
    ]) {
      expect(apakah(kata), `${apakah.name}(${kata})`).toBe(false);
    }
    expect(padananKawung(kata)).toBeNull();
  }
});

it.each([
  [terjemahkanKataKunci, "atau_jika", "else if", '"x" bukan kata kunci Kawung yang dikenal.'],
  [terjemahkanKataKunciLiteral, "benar", "true", '"x" bukan literal boolean Kawung yang dikenal.'],
  [
    terjemahkanKataKunciKosong,
    "tak_terdefinisi",
    "void 0",
    '"x" bukan literal nilai-kosong Kawung yang dikenal.',
  ],
  [terjemahkanOperatorKata, "beda_dengan", "!==", '"x" bukan operator kata Kawung yang dikenal.'],
])("%o translates its words and names a word that it lacks", (terjemahkan, kata, js, pesan) => {
  expect(terjemahkan(kata)).toBe(js);
  expect(() => terjemahkan("x")).toThrow(new Error(pesan));
});

it("suggests a Kawung word for a JavaScript word where there is one", () => {
  expect(padananKawung("var")).toBe("tetap atau ubah");
  expect(padananKawung("class")).toBeNull();
});

it("has a precedence for the JavaScript text of every binary word operator", () => {
  for (const kata of ["dan", "atau", "bila_kosong", "instans_dari", "geser_kanan_tanpa_tanda"]) {
    expect(PRESEDENSI_BINER.get(terjemahkanOperatorKata(kata)), kata).toBeGreaterThan(0);
  }
  expect(PRESEDENSI_BINER.get("in")).toBe(PRESEDENSI_BINER.get("instanceof"));
});
