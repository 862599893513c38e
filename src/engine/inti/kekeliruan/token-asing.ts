// What is said where a token stands that cannot stand there.

import type { KeadaanParser } from "../parser/keadaan.ts";
import type { KesalahanParser } from "../parser/kesalahan.ts";
import { deskripsiTokenManusia, type TokenTeks } from "../token.ts";
import { CARA_MENGAKHIRI, catatanDiBelakang, galatBarisTerputus } from "./baris-terputus.ts";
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
  const catatan = catatanDiBelakang(parser, tokens[posisi - 1]);
  const cara =
    tokens[posisi].tipe === "EOF" && kurang === "TITIK_KOMA" ? `: ${CARA_MENGAKHIRI}` : "";
  const ditemukan = `${pesan}, ditemukan ${deskripsiTokenManusia(tokens[posisi])}${cara}${catatan}`;
  return galatKekeliruan(parser, ditemukan, kurang);
}
