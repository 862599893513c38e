import { PenelusurPernyataan } from "./simbol/pernyataan.ts";
import type { OpsiTabelSimbol, TabelSimbol } from "./simbol/tabel.ts";
import type { Program } from "./simpul.ts";

export * from "./simbol/tabel.ts";

/**
 * Builds the symbol table of a file in one walk. The first refusal throws a `KesalahanSimbol`; for
 * the editor, refusals are collected and the table also records where each name is written.
 */
export function bangunTabelSimbol(
  program: Program,
  { editor = false, komponen = [] }: OpsiTabelSimbol = {},
): TabelSimbol {
  const penelusur = new PenelusurPernyataan(program, editor);
  return penelusur.bangun(program, komponen);
}
