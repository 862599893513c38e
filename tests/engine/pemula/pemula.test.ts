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
])("nine of ten mistakes are told with their cure: %s", (_, tanya) => {
  const bisu = SEMUA.flatMap(([tulisan, obat, , baris = 1]) => {
    const kata = tanya(tulisan);
    return kata.baris === baris && kata.pesan?.includes(obat) ? [] : [{ tulisan, obat, ...kata }];
  });
  expect(bisu.length, JSON.stringify(bisu, null, 1)).toBeLessThanOrEqual(SEMUA.length / 10);
});

test("nine of ten cures that are certain are offered as a quick fix", () => {
  const pasti = SEMUA.filter(([, , perbaikan]) => perbaikan !== null);
  const bisu = pasti.filter(([tulisan, , perbaikan]: Kekeliruan) => {
    const semula = dokumen(tulisan);
    const hasil = aksiKode(semula, SELURUHNYA, {}).map(({ edit }) =>
      terapkan(semula, edit.changes[semula.uri]),
    );
    return !hasil.includes(`${PEMBUKA}\n${perbaikan}`);
  });
  expect(bisu.length, JSON.stringify(bisu, null, 1)).toBeLessThanOrEqual(pasti.length / 10);
});

test.each(JEBAKAN)("no wrong advice: %s", (tulisan, obat, perbaikan, baris = 1) => {
  const semula = dokumen(tulisan);
  const hasil = aksiKode(semula, SELURUHNYA, {}).map(({ edit }) =>
    terapkan(semula, edit.changes[semula.uri]),
  );
  expect(dariEditor(tulisan)).toEqual({ baris, pesan: expect.stringContaining(obat) });
  expect(hasil).toEqual(perbaikan === null ? [] : [`${PEMBUKA}\n${perbaikan}`]);
});

/** With a forgotten sign anywhere; each part is a way to write that beginners know. */
const UTUH = `tetap menu = [
  { nama: "Kopi", harga: 5000 },
  { nama: "Teh", harga: 3000 },
];
ubah total = 0;
fungsi tambah(harga, jumlah) {
  jika (jumlah > 2 dan harga > 0) {
    kembalikan harga * (jumlah - 1);
  } melainkan {
    konsol.catat("Biasa:", harga);
  }
  kembalikan harga * jumlah;
}
untuk (tetap satu dari menu) {
  total = total + tambah(satu.harga, 3);
}
kelas Rekening {
  konstruktor(saldo) {
    ini.saldo = saldo;
  }
  tarik(jumlah) {
    ini.saldo -= jumlah;
    kembalikan ini.saldo;
  }
}
tetap rekening = baru Rekening(total);
tetap murah = menu.saring((satu) => satu.harga < 4000);
konsol.catat(rekening.tarik(500), murah[0].nama, total > 5 ? "ya" : "tidak");
`;

test("a quick fix for a forgotten sign mends the program, and mostly by writing that sign", () => {
  const periksa = (teks: string) => new Dokumen("file:///proyek/halaman.indo", "kawung", 1, teks);
  const galat = (teks: string) =>
    diagnostikDokumen(periksa(teks)).filter(({ severity }) => severity === 1);
  const polos = (teks: string) => teks.replace(/\s+/g, "");
  expect(diagnostikDokumen(periksa(UTUH))).toEqual([]);
  const buruk: string[] = [];
  const hitungan = { tanda: 0, kembali: 0 };
  for (const { index, 0: tanda } of UTUH.matchAll(/[(){}[\];,.:="?>]/g)) {
    const rusak = periksa(UTUH.slice(0, index) + UTUH.slice(index + 1));
    hitungan.tanda++;
    const aksi = aksiKode(rusak, SELURUHNYA, {}).find(({ isPreferred }) => isPreferred);
    if (!aksi) continue;
    const hasil = terapkan(rusak, aksi.edit.changes[rusak.uri]);
    if (polos(hasil) === polos(UTUH)) hitungan.kembali++;
    if (galat(hasil).length > 0) buruk.push(`${index} ${tanda}: ${aksi.diagnostics[0].message}`);
  }
  expect(buruk).toEqual([]);
  expect(hitungan.kembali).toBeGreaterThan(hitungan.tanda / 2);
});

test("a word that was written twice is taken away, and nothing else is made of it", () => {
  const polos = (teks: string) => teks.replace(/\s+/g, "");
  const buruk: string[] = [];
  let kembali = 0;
  for (const { index, 0: kata } of UTUH.matchAll(/[a-z_]+/gi)) {
    const teks = `${UTUH.slice(0, index)}${kata} ${UTUH.slice(index)}`;
    const rusak = new Dokumen("file:///proyek/halaman.indo", "kawung", 1, teks);
    for (const { edit, diagnostics } of aksiKode(rusak, SELURUHNYA, {})) {
      if (diagnostics[0].severity !== 1) continue;
      if (polos(terapkan(rusak, edit.changes[rusak.uri])) === polos(UTUH)) kembali++;
      else buruk.push(`${index} ${kata}: ${diagnostics[0].message}`);
    }
  }
  expect(buruk).toEqual([]);
  expect(kembali).toBeGreaterThan(50);
});

test.each(SERUPA)("sound, though it looks like a mistake: %s", (tulisan) => {
  expect(diagnostikDokumen(dokumen(tulisan)).map(({ message }) => message)).toEqual([]);
});
