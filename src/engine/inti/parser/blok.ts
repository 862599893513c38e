import type { Pernyataan } from "../simpul.ts";
import { tambah } from "./daftar.ts";
import type { KeadaanParser } from "./keadaan.ts";
import { catatRentangBlok } from "./rentang.ts";

/** The errors that the recovery of statements and of unclosed blocks stores at most. */
export const BATAS_GALAT_TOLERAN = 100;

/** Reads "{ statements }". The tolerant parse keeps a block that the text never closes. */
export function parseBlok(parser: KeadaanParser): Pernyataan[] {
  const awal = parser.harapkan("LBRACE", "Diharapkan '{'");
  parser.catatPeran(awal, "pembuka-blok");
  let badan: Pernyataan[] = [];
  while (!parser.cek("RBRACE") && !parser.apakahSelesai()) {
    badan = tambah(badan, parser.parseStatementPulih());
  }
  const pesan = "Diharapkan '}' untuk menutup blok";
  if (parser.toleran && parser.apakahSelesai()) {
    if (parser.galat.length < BATAS_GALAT_TOLERAN && !parser.adaGalatAkhir()) {
      parser.catatGalat(parser.galatDitemukan(pesan));
    }
    catatRentangBlok(badan, awal, null);
  } else {
    catatRentangBlok(badan, awal, parser.harapkan("RBRACE", pesan));
  }
  return badan;
}
