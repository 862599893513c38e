/**
 * Turns the resolved syntax tree of one file into strict JavaScript: the body of a function, with
 * one statement below the other. Whoever runs it puts it into a function of his own.
 */

import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import { tulisEkspresi } from "./generator/ekspresi.ts";
import { type OpsiGenerator, Penulis, type SimpulEkspresi } from "./generator/penulis.ts";
import { tulisPernyataan } from "./generator/pernyataan.ts";
import type { TabelSimbol } from "./simbol/tabel.ts";
import type { Pernyataan, Program } from "./simpul.ts";

export type { OpsiGenerator, ProfilNama, RujukanNama } from "./generator/penulis.ts";

/** Serves one tree. */
export class Generator extends Penulis {
  /** One statement a step. */
  *generateProgram({ badan }: Program): Bertahap<string> {
    this.bukaKerangka();
    let kode = "";
    for (const pernyataan of badan) {
      kode += (kode && "\n") + tulisPernyataan(this, pernyataan);
      yield;
    }
    return this.tutupKerangka(kode);
  }

  override generateEkspresi(node: SimpulEkspresi): string {
    return tulisEkspresi(this, node);
  }

  override generateDaftar(badan: readonly Pernyataan[]): string {
    let kode = "";
    for (let i = 0; i < badan.length; i++) {
      if (i > 0) kode += "\n";
      kode += tulisPernyataan(this, badan[i]);
    }
    return kode;
  }
}

export function generate(
  ast: Program,
  tabelSimbol?: TabelSimbol | null,
  opsi?: OpsiGenerator,
): string {
  return sekaligus(generateBertahap(ast, tabelSimbol, opsi));
}

export function generateBertahap(
  ast: Program,
  tabelSimbol: TabelSimbol | null = null,
  opsi: OpsiGenerator = {},
): Bertahap<string> {
  return new Generator(tabelSimbol, opsi).generateProgram(ast);
}
