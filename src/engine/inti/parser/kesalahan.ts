import type { Posisi } from "../simpul.ts";

/** Why a program does not parse. The message ends with its position. */
export class KesalahanParser extends Error {
  override name = "KesalahanParser";
  readonly baris: number;
  readonly kolom: number;
  /** Raised inside a destructuring pattern, whose braces are no block. */
  declare dalamPola?: true;
  /** Noted by the tolerant parse where the text ends: what is missing may only not be written yet. */
  declare diAkhir?: true;

  constructor(pesan: string, baris: number, kolom: number) {
    // An editor's text can hold thousands of errors, and noting the stack takes longer than the rest.
    const batasJejak = Error.stackTraceLimit;
    Error.stackTraceLimit = 0;
    super(`${pesan} (baris ${baris}, kolom ${kolom})`);
    Error.stackTraceLimit = batasJejak;
    this.baris = baris;
    this.kolom = kolom;
  }
}

export function galatDi(posisi: Posisi, pesan: string): KesalahanParser {
  return new KesalahanParser(pesan, posisi.baris, posisi.kolom);
}
