import { KesalahanProgram } from "../../kesalahan.ts";
import type { Posisi } from "../simpul.ts";

/** Only a ";" was possible where the error is. */
export type KodeParser = "KURANG_TITIK_KOMA";

/** Why a program does not parse. */
export class KesalahanParser extends KesalahanProgram {
  override name = "KesalahanParser";
  declare readonly kode?: KodeParser;
  declare readonly baris: number;
  declare readonly kolom: number;
  /** Raised inside a destructuring pattern, whose braces are no block. */
  declare dalamPola?: true;
  /** Noted by the tolerant parse where the text ends: what is missing may only not be written yet. */
  declare diAkhir?: true;

  constructor(pesan: string, baris: number, kolom: number, kode?: KodeParser) {
    // An editor's text can hold thousands of errors, and noting the stack takes longer than the rest.
    const batasJejak = Error.stackTraceLimit;
    Error.stackTraceLimit = 0;
    super(pesan, { kode, baris, kolom });
    Error.stackTraceLimit = batasJejak;
  }
}

export function galatDi(posisi: Posisi, pesan: string, kode?: KodeParser): KesalahanParser {
  return new KesalahanParser(pesan, posisi.baris, posisi.kolom, kode);
}
