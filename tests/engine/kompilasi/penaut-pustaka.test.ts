// @test stateless
import { expect, test, vi } from "vitest";
import {
  type PustakaTerkompilasi,
  rakitPustaka,
} from "../../../src/engine/kompilasi/penaut-pustaka.ts";

const impor = (path: string, ekspor = "a") => ({
  path,
  nama: [{ ekspor, lokal: ekspor }],
  baris: 3,
  barisAkhir: 3,
});

/** `isi` gives the imports of each library; every library exports "a". */
function rakit(daftar: string[], isi: (rel: string) => string[], ekspor?: string) {
  const kompilasi = vi.fn(
    (rel: string): PustakaTerkompilasi => ({
      terkompilasi: { badanJs: "", peta: [], eksporNama: ["a"] },
      daftarImport: [],
      daftarPustaka: isi(rel).map((path) => impor(path)),
    }),
  );
  const hasil = rakitPustaka(
    daftar.map((path) => impor(path, ekspor)),
    { berkasProgram: "p.indo", kompilasi },
  );
  return { urutan: hasil.map(({ rel }) => rel), kompilasi };
}

const berikut = (rel: string) => `${Number.parseInt(rel, 10) + 1}.indo`;
const banyak = (n: number) => Array.from({ length: n }, (_, i) => `${i}.indo`);

test("setiap pustaka satu kali, sesudah yang dibutuhkannya", () => {
  const { urutan, kompilasi } = rakit(["a.indo", "./b.indo"], (rel) =>
    rel === "c.indo" ? [] : ["c.indo"],
  );
  expect([urutan, kompilasi.mock.calls.length]).toEqual([["c.indo", "a.indo", "b.indo"], 3]);
  expect(rakit(banyak(64), () => []).urutan).toHaveLength(64);
  expect(rakit(["1.indo"], (r) => (r === "16.indo" ? [] : [berikut(r)])).urutan).toHaveLength(16);
});

test.each<[string, () => unknown, RegExp]>([
  [
    "65 pustaka",
    () => rakit(banyak(65), () => []),
    /^Terlalu banyak pustaka dalam satu program \(maksimum 64\)/,
  ],
  [
    "rantai 17 tingkat",
    () => rakit(["1.indo"], (rel) => [berikut(rel)]),
    /^Rantai impor pustaka terlalu dalam \(maksimum 16 tingkat\): 1\.indo -> .* -> 17\.indo/,
  ],
  [
    "siklus",
    () => rakit(["x.indo"], (rel) => [rel === "a.indo" ? "./b.indo" : "a.indo"]),
    /^Siklus impor pustaka: a\.indo -> b\.indo -> a\.indo \(pustaka tidak boleh saling mengimpor\)/,
  ],
  [
    "nama yang tidak diekspor",
    () => rakit(["x.indo"], () => [], "b"),
    /^Pustaka "x\.indo" tidak mengekspor "b" \(ekspor yang tersedia: a\) \(baris 3\)$/,
  ],
])("%s ditolak", (_nama, kerja, pesan) => {
  expect(kerja).toThrow(expect.objectContaining({ message: expect.stringMatching(pesan) }));
});
