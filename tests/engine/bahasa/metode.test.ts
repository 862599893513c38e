// @test stateless
import { expect, test } from "vitest";
import {
  apakahPenampungDataDinamis,
  kandidatAnggota,
  terjemahkanNamaAnggota,
} from "../../../src/engine/bahasa/metode.ts";
import type { AksesAnggota } from "../../../src/engine/inti/simpul.ts";

test.each([
  ["tambah", "push append add", "push"],
  ["teks", "text textContent", "text"],
  ["hapus", "remove", ""],
  ["berisi", "contains includes", ""],
  ["panjang", "length", "length"],
  ["Panjang", "", ""],
  ["toString", "", ""],
  ["constructor", "", ""],
])("candidates of %s: in the browser %j, on the server %j", (nama, klien, server) => {
  expect(kandidatAnggota(nama, "klien").join(" ")).toBe(klien);
  expect(kandidatAnggota(nama, "server").join(" ")).toBe(server);
});

test("only members with one meaning are translated without knowing the environment", () => {
  expect(["tanggal", "akhirnya", "hapus", "klik"].map(terjemahkanNamaAnggota)).toEqual([
    "getDate",
    "finally",
    "hapus",
    "klik",
  ]);
});

test("route parameters keep the names that the user gave them", () => {
  const di = { baris: 1, kolom: 1 };
  const akses = (objek: string, properti: string): AksesAnggota => ({
    tipe: "AksesAnggota",
    objek: { tipe: "Identifier", nama: objek, ...di },
    properti,
    ...di,
  });
  expect(apakahPenampungDataDinamis(akses("permintaan", "params"), () => true)).toBe(true);
  expect(apakahPenampungDataDinamis(akses("permintaan", "params"), () => false)).toBe(false);
  expect(apakahPenampungDataDinamis(akses("permintaan", "query"), () => true)).toBe(false);
  expect(apakahPenampungDataDinamis(akses("lain", "params"), () => true)).toBe(false);
});
