// @test stateless
// Whoever has never programmed reads messages, not the documentation. So a message names the mistake and
// what to write instead, on its own line, and the editor offers to write it.

import { expect, test } from "vitest";
import { periksaSumber } from "../../../src/engine/kompilasi/periksa.ts";
import { aksiKode, terapkan } from "../../../src/engine/lsp/aksi.ts";
import { diagnostikDokumen } from "../../../src/engine/lsp/diagnostik.ts";
import { Dokumen } from "../../../src/engine/lsp/dokumen.ts";
import { JEBAKAN, KEKELIRUAN, type Kekeliruan, PEMBUKA, SERUPA } from "./kekeliruan.ts";

const SELURUHNYA = { start: { line: 0, character: 0 }, end: { line: 99, character: 0 } };
const SEMUA = Object.values(KEKELIRUAN).flat();

const dokumen = (tulisan: string) =>
  new Dokumen("file:///proyek/halaman.indo", "kawung", 1, `${PEMBUKA}\n${tulisan}`);

/** The first line that is accused, and of what. */
function dariEditor(tulisan: string): { baris?: number; pesan?: string } {
  const pertama = diagnostikDokumen(dokumen(tulisan)).at(0);
  return { baris: pertama?.range.start.line, pesan: pertama?.message };
}

/** What a run says: the error that keeps it from starting, else its first warning. */
function dariKonsol(tulisan: string): { baris?: number; pesan?: string } {
  const { galat, peringatan } = periksaSumber(`${PEMBUKA}\n${tulisan}`);
  const pertama = galat ? { baris: galat.baris, pesan: galat.teks } : peringatan.at(0);
  return { baris: (pertama?.baris ?? 0) - 1, pesan: pertama?.pesan };
}

test.each([
  ["the editor", dariEditor],
  ["the console", dariKonsol],
])("each mistake is told with its cure: %s", (_, tanya) => {
  const bisu = SEMUA.flatMap(([tulisan, obat, , baris = 1]) => {
    const kata = tanya(tulisan);
    return kata.baris === baris && kata.pesan?.includes(obat) ? [] : [{ tulisan, obat, ...kata }];
  });
  expect(bisu).toEqual([]);
});

test("each cure that is certain is offered as a quick fix", () => {
  const bisu = SEMUA.filter(([, , perbaikan]) => perbaikan !== null).filter(
    ([tulisan, , perbaikan]: Kekeliruan) => {
      const semula = dokumen(tulisan);
      const hasil = aksiKode(semula, SELURUHNYA, {}).map(({ edit }) =>
        terapkan(semula, edit.changes[semula.uri]),
      );
      return !hasil.includes(`${PEMBUKA}\n${perbaikan}`);
    },
  );
  expect(bisu).toEqual([]);
});

test("a text that ends behind any word or sign of a mistake is told like any other", () => {
  const setengah = SEMUA.flatMap(([tulisan]) =>
    Array.from(tulisan.matchAll(/\w+|[^\w\s]/g), ({ 0: kata, index }) =>
      tulisan.slice(0, index + kata.length),
    ),
  );
  const gagal = [...new Set(setengah)]
    .flatMap((teks) => [teks, `${teks}\n`])
    .filter((teks) => dariEditor(teks).pesan?.includes("Kesalahan internal"));
  expect(gagal).toEqual([]);
});

test.each(JEBAKAN)("no wrong advice: %s", (tulisan, obat, perbaikan, baris = 1) => {
  const semula = dokumen(tulisan);
  const hasil = aksiKode(semula, SELURUHNYA, {})
    .filter(({ title }) => !title.startsWith("Abaikan"))
    .map(({ edit }) => terapkan(semula, edit.changes[semula.uri]));
  expect(dariEditor(tulisan)).toEqual({ baris, pesan: expect.stringContaining(obat) });
  expect(hasil).toEqual(perbaikan === null ? [] : [`${PEMBUKA}\n${perbaikan}`]);
});

const BARANG = "  { isi: 1, stok: 2 },";

test.each([
  "  { isi: 1, stok: 2 }",
  "  { isi: 1 stok: 2 },",
  "  { isi 1, stok: 2 },",
  "  isi: 1, stok: 2 },",
  "  { isi: 1, stok: 2,",
])("a price list of two hundred goods is mended like a short one: %s", (salah) => {
  const daftar = (baris: string) =>
    `ubah toko = [\n${Array.from({ length: 200 }, (_, i) => (i === 150 ? baris : BARANG)).join("\n")}\n];`;
  const semula = dokumen(daftar(salah));
  const [aksi] = aksiKode(semula, { ...SELURUHNYA, end: { line: 999, character: 0 } }, {});
  expect(dariEditor(semula.teks.slice(PEMBUKA.length + 1)).baris).toBe(152);
  expect(terapkan(semula, aksi.edit.changes[semula.uri])).toBe(`${PEMBUKA}\n${daftar(BARANG)}`);
});

test("a list without any of its commas gets all of them, however long it is", () => {
  const daftar = (koma: string) =>
    `ubah toko = [\n${Array(60).fill('  { isi: "Teh", stok: 2 }').join(`${koma}\n`)}\n];`;
  const semula = dokumen(daftar(""));
  const [aksi] = aksiKode(semula, SELURUHNYA, {});
  expect(terapkan(semula, aksi.edit.changes[semula.uri])).toBe(`${PEMBUKA}\n${daftar(",")}`);
});

test("data that was pasted as one very long line is told like any other", () => {
  const isi = Array(300).fill('"Teh"').join(", ");
  expect(dariEditor(`ubah toko = [${isi} ${isi}];`).pesan).toContain("Diharapkan ']'");
});

test.each(SERUPA)("sound, though it looks like a mistake: %s", (tulisan) => {
  expect(diagnostikDokumen(dokumen(tulisan)).map(({ message }) => message)).toEqual([]);
});
