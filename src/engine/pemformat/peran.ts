/** Gives each piece of a source the role that the parser saw in it. */

import type { PeranToken } from "../inti/parser.ts";
import type { Token } from "../inti/token.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { type HasilPindai, uraikan } from "./pemindai.ts";

/** All roles; a source's pieces only hold the number of theirs. */
const PERAN: readonly PeranToken[] = [
  "biasa",
  "pembuka-blok",
  "kata-kunci",
  "awal-klausa",
  "titik-dua-klausa",
  "titik-dua-label",
  "kunci-metode",
];

/** The role of each piece. */
export class DaftarPeran {
  private readonly nomor: Uint8Array;

  constructor(jumlah: number) {
    this.nomor = new Uint8Array(jumlah);
  }

  ambil(i: number): PeranToken {
    return PERAN[this.nomor[i]];
  }

  catat(i: number, peran: PeranToken): void {
    this.nomor[i] = PERAN.indexOf(peran);
  }
}

/** The role of each piece. Throws `KesalahanPemformat` when the source is no valid program. */
export function* kumpulkanPeran(sumber: HasilPindai): Bertahap<DaftarPeran> {
  const hasil = new DaftarPeran(sumber.potongan.jumlah);
  yield* uraikan(sumber.tokens, (token, peran) => {
    const i = indeksPotongan(sumber, token);
    if (sumber.potongan.ambil(i) === token) hasil.catat(i, peran);
  });
  return hasil;
}

/** The index at which a token stands among the pieces, if it is none that stands in for a zone. */
function indeksPotongan({ potongan, tokenBaris }: HasilPindai, { baris, kolom }: Token): number {
  let bawah = tokenBaris[baris] ?? potongan.jumlah;
  let atas = tokenBaris[baris + 1] ?? potongan.jumlah;
  while (bawah < atas) {
    const tengah = (bawah + atas) >> 1;
    const satu = potongan.ambil(tengah);
    if (satu.baris === baris && satu.kolom < kolom) bawah = tengah + 1;
    else atas = tengah;
  }
  return bawah;
}
