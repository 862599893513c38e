import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import { telusuriEkspresi } from "./simbol/ekspresi.ts";
import { PencatatSimbol, type Penelusur } from "./simbol/pencatat.ts";
import { telusuriDaftar, telusuriDaftarBertahap } from "./simbol/pernyataan.ts";
import type { OpsiTabelSimbol, TabelSimbol } from "./simbol/tabel.ts";
import type { Program } from "./simpul.ts";

export * from "./simbol/tabel.ts";

const PENELUSUR: Penelusur = { ekspresi: telusuriEkspresi, daftar: telusuriDaftar };

/**
 * Builds the symbol table of a file in one walk. The first refusal throws a `KesalahanSimbol`; for
 * the editor, refusals are collected and the table also records where each name is written.
 */
export function bangunTabelSimbol(program: Program, opsi?: OpsiTabelSimbol): TabelSimbol {
  return sekaligus(tabelSimbolBertahap(program, opsi));
}

/** The same with one statement of the file a step. */
export function* tabelSimbolBertahap(
  program: Program,
  { editor = false, komponen = [] }: OpsiTabelSimbol = {},
): Bertahap<TabelSimbol> {
  const pencatat = new PencatatSimbol(program, editor, PENELUSUR);
  const { tabel } = pencatat;
  for (const { nama, path, baris, kolom = 1 } of komponen) {
    const letak = { baris, kolom };
    const info = pencatat.daftar(tabel.scopeGlobal, nama, "komponen", letak, letak);
    if (info && path !== undefined) info.path = path;
  }
  yield* telusuriDaftarBertahap(pencatat, program.badan, tabel.scopeGlobal);
  pencatat.tinjauBawaan();
  pencatat.tinjauKemunculan();
  return tabel;
}
