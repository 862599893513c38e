// What is said where a token stands that cannot stand there.

import type { KeadaanParser } from "../parser/keadaan.ts";
import type { KesalahanParser } from "../parser/kesalahan.ts";
import { deskripsiTokenManusia, type TokenTeks } from "../token.ts";
import { akhirPesan, galatBarisTerputus } from "./baris-terputus.ts";
import { galatKekeliruan } from "./kekeliruan.ts";

/** `pesan` says what must stand at the cursor; `kurang` is its kind, if only one would do. */
export function galatTokenAsing(
  parser: KeadaanParser,
  pesan: string,
  kurang?: TokenTeks["tipe"],
): KesalahanParser {
  const terputus = galatBarisTerputus(parser, pesan, kurang);
  if (terputus) return terputus;
  const { tokens, posisi } = parser;
  const [sebelum, disini] = [tokens[posisi - 1], tokens[posisi]];
  const diAkhir = disini.tipe === "EOF" ? kurang : undefined;
  const akhir = akhirPesan(parser, sebelum, deskripsiTokenManusia(disini), diAkhir);
  return galatKekeliruan(parser, pesan + akhir, kurang);
}
