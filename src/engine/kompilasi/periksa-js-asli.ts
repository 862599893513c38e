/**
 * Raw JavaScript is copied into the program unread, so a slip in it would only show when the program
 * is evaluated, and script engines then name no line.
 */
import { Script } from "node:vm";
import { type BlokJsAsli, KesalahanJsAsli, sisipUlangJsAsli } from "../komponen/js-asli.ts";
import { bungkusProgram } from "./unit.ts";

/** `js` is the generated code that still holds the placeholders of the blocks. */
export function periksaJsAsli(js: string, daftar: readonly BlokJsAsli[]): void {
  /** What is wrong with the code when only the first blocks are in it. */
  const periksa = (banyak: number): string | null =>
    galatSintaks(
      sisipUlangJsAsli(
        js,
        daftar.map((blok, i) => (i < banyak ? blok : { ...blok, badan: "" })),
      ),
    );
  if (daftar.length === 0 || periksa(daftar.length) === null) return;
  // The block with which the code breaks may be sound by itself, and declare what stands before it once more.
  const rusak = daftar.findIndex((_, i) => periksa(i + 1) !== null);
  throw new KesalahanJsAsli(
    `Isi blok js_asli bukan JavaScript yang sah: ${periksa(rusak + 1)}`,
    daftar[rusak].baris,
  );
}

function galatSintaks(badan: string): string | null {
  try {
    new Script(bungkusProgram(badan));
    return null;
  } catch (galat) {
    if (galat instanceof Error && galat.name === "SyntaxError") return galat.message;
    throw galat;
  }
}
