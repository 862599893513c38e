/** Gives each piece of a source the role that the parser saw in it. */

import type { PeranToken } from "../inti/parser.ts";
import type { Token } from "../inti/token.ts";
import { type HasilPindai, uraikan } from "./pemindai.ts";

/** The role of each piece. Throws `KesalahanPemformat` when the source is no valid program. */
export function kumpulkanPeran(sumber: HasilPindai): PeranToken[] {
  const hasil = new Array<PeranToken>(sumber.potongan.length).fill("biasa");
  uraikan(sumber.tokens, (token, peran) => {
    const i = indeksPotongan(sumber, token);
    if (sumber.potongan[i] === token) hasil[i] = peran;
  });
  return hasil;
}

/** The index at which a token stands among the pieces, if it is none that stands in for a zone. */
function indeksPotongan({ potongan, tokenBaris }: HasilPindai, { baris, kolom }: Token): number {
  let bawah = tokenBaris[baris] ?? potongan.length;
  let atas = tokenBaris[baris + 1] ?? potongan.length;
  while (bawah < atas) {
    const tengah = (bawah + atas) >> 1;
    const satu = potongan[tengah];
    if (satu.baris === baris && satu.kolom < kolom) bawah = tengah + 1;
    else atas = tengah;
  }
  return bawah;
}
