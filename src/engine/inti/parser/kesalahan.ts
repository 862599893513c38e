import { KesalahanProgram, type Suntingan } from "../../kesalahan.ts";
import type { Posisi } from "../simpul.ts";

/** Why a program does not parse. */
export class KesalahanParser extends KesalahanProgram {
  override name = "KesalahanParser";
  declare readonly baris: number;
  declare readonly kolom: number;
  /** Noted by the tolerant parse where the text ends: what is missing may only not be written yet. */
  declare diAkhir?: true;
  /** The line ends too early; the error stands behind its last token. */
  declare diAkhirBaris?: true;

  constructor(pesan: string, baris: number, kolom: number, perbaikan?: readonly Suntingan[]) {
    // An editor's text can hold thousands of errors, and noting the stack takes longer than the rest.
    const batasJejak = Error.stackTraceLimit;
    Error.stackTraceLimit = 0;
    super(pesan, { baris, kolom, perbaikan });
    Error.stackTraceLimit = batasJejak;
  }
}

export function galatDi(
  posisi: Posisi,
  pesan: string,
  perbaikan?: readonly Suntingan[],
): KesalahanParser {
  return new KesalahanParser(pesan, posisi.baris, posisi.kolom, perbaikan);
}
