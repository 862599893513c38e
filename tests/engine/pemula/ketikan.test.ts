// @test stateless
// Whoever types a program from the documentation types the closing brackets that stand there, though the
// editor has written them already. The offered fixes must lead back to that program, never to another one.

import { expect, test } from "vitest";
import { aksiKode, terapkan } from "../../../src/engine/lsp/aksi.ts";
import { Dokumen } from "../../../src/engine/lsp/dokumen.ts";
import { arti } from "../../bantuan/arti-program.ts";
import { diketik } from "../../bantuan/ketikan.ts";
import { programDokumentasi } from "../../bantuan/program-dokumentasi.ts";

const SELURUHNYA = { start: { line: 0, character: 0 }, end: { line: 999, character: 0 } };
const PERBAIKAN_TERBANYAK = 5;

const PROGRAM = programDokumentasi().filter((teks) => arti(teks) !== null);

function diperbaiki(teks: string): string {
  let hasil = teks;
  for (let n = 0; n < PERBAIKAN_TERBANYAK && arti(hasil) === null; n++) {
    const dokumen = new Dokumen("file:///proyek/halaman.indo", "kawung", 1, hasil);
    const [aksi] = aksiKode(dokumen, SELURUHNYA, {});
    if (!aksi) break;
    hasil = terapkan(dokumen, aksi.edit.changes[dokumen.uri]);
  }
  return hasil;
}

const LAMA = `
fungsi lama(nilai) {
  jika (nilai) {
    konsol.catat(nilai);
  }
}
lama(7);`;

test.each([
  ["an empty file", ""],
  ["a file with a program", LAMA],
])("a program typed into %s comes back with the offered fixes", (_, belakang) => {
  const lain: string[] = [];
  const buntu: string[] = [];
  for (const teks of PROGRAM) {
    const ketikan = diketik(teks, belakang);
    const hasil = arti(diperbaiki(ketikan));
    if (hasil === null) buntu.push(ketikan);
    else if (hasil !== arti(teks + belakang)) lain.push(ketikan);
  }
  expect(PROGRAM.length).toBeGreaterThan(100);
  expect(lain).toEqual([]);
  expect(buntu.length, buntu.join("\n\n")).toBeLessThanOrEqual(PROGRAM.length / 20);
});

test.each([
  [
    "a name of the block is needed below",
    'fungsi struk(total) {\n  konsol.catat("Struk");\n  }\n  konsol.catat(total);\n}\nstruk(5);',
    3,
  ],
  [
    "a line in between is less indented",
    "fungsi f(a) {\n  jika (a) {\n    g();\n  }\n  }\n  h();\n}\nf(1);",
    5,
  ],
])("in a pasted program the bracket too many is the inner one: %s", (_, teks, baris) => {
  const harapan = teks
    .split("\n")
    .toSpliced(baris - 1, 1)
    .join("\n");
  expect(arti(harapan)).not.toBeNull();
  expect(arti(diperbaiki(teks))).toBe(arti(harapan));
});
