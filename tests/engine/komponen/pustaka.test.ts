// @test stateless
import { describe, expect, test } from "vitest";
import { petaNamaImpor, prosesPakaiPustaka } from "../../../src/engine/komponen/pustaka.ts";
import { cariZonaMentah } from "../../../src/engine/komponen/zona-mentah.ts";

const baris = (...isi: string[]) => isi.join("\n");

describe("impor pustaka", () => {
  test("menjadi deklarasi di baris pertamanya", () => {
    const teks = baris(
      '  pakai { a, b sebagai c } dari "./u.indo";',
      "ekspor { // daftar",
      "  d,",
      "  e sebagai f,",
      '} dari "bawaan:teks";',
      "klien {",
      '  pakai { g } dari "k.indo";',
      "}",
    );
    const { sourceBersih, daftarPustaka } = prosesPakaiPustaka(teks, cariZonaMentah(teks));
    expect(sourceBersih.split("\n").slice(0, 5)).toEqual([
      '  tetap { a, b: c } = __kwg.pakai("u.indo");',
      'tetap { d: __ek_d, e: __ek_f } = __kwg.pakai("bawaan:teks");',
      "",
      "",
      "",
    ]);
    expect(daftarPustaka).toEqual([
      {
        path: "./u.indo",
        nama: [
          { ekspor: "a", lokal: "a" },
          { ekspor: "b", lokal: "c" },
        ],
        baris: 1,
        barisAkhir: 1,
      },
      {
        path: "bawaan:teks",
        nama: [
          { ekspor: "d", lokal: "d" },
          { ekspor: "e", lokal: "f" },
        ],
        baris: 2,
        barisAkhir: 5,
        reekspor: true,
      },
      { path: "k.indo", nama: [{ ekspor: "g", lokal: "g" }], baris: 7, barisAkhir: 7, klien: true },
    ]);
    expect(petaNamaImpor(teks.split("\n"), daftarPustaka[0])).toEqual([
      { baris: 1, ekspor: "a", kolomEkspor: 10, lokal: "a", kolomLokal: 10 },
      { baris: 1, ekspor: "b", kolomEkspor: 13, lokal: "c", kolomLokal: 23 },
    ]);
    expect(
      petaNamaImpor(teks.split("\n"), daftarPustaka[1]).map((n) => [n.baris, n.lokal]),
    ).toEqual([
      [3, "d"],
      [4, "f"],
    ]);
  });
});
