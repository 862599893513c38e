/**
 * Puts a call of the tick function at the start of every loop and function body. The tick is where
 * a running program can be stopped, so no way to repeat may go without one.
 */

import type { EkspresiStatement, Identifier, Program } from "../inti/simpul.ts";
import { simpulBerjenis } from "../inti/telusur.ts";

export const NAMA_DETAK = "__kwg_tik";

export function sisipkanDetak(tree: Program): void {
  const fungsi = simpulBerjenis(tree, "FungsiEkspresi");
  // `x => f(x)` can call itself or answer an iterator for ever, so its body becomes a block.
  for (const satu of fungsi) delete satu.badanEkspresi;
  const berbadan = [
    ...fungsi,
    ...simpulBerjenis(tree, "DeklarasiFungsi"),
    ...simpulBerjenis(tree, "Selama"),
    ...simpulBerjenis(tree, "LakukanSelama"),
    ...simpulBerjenis(tree, "Untuk"),
    ...simpulBerjenis(tree, "UntukDari"),
    ...simpulBerjenis(tree, "UntukDalam"),
  ];
  for (const { badan, baris, kolom } of berbadan) badan.unshift(panggilanDetak(baris, kolom));
}

/** Stands at the loop or function that it belongs to. */
function panggilanDetak(baris: number, kolom: number): EkspresiStatement {
  const pemanggil: Identifier = { tipe: "Identifier", nama: NAMA_DETAK, baris, kolom };
  return {
    tipe: "EkspresiStatement",
    ekspresi: { tipe: "Panggilan", pemanggil, argumen: [], argumenBernama: [], baris, kolom },
    barisAwal: baris,
    baris,
    kolom,
  };
}
