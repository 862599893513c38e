/**
 * What stands in a source besides Kawung statements: imports, raw JavaScript and client blocks. The
 * compiler, the language server and the formatter all take it out here, before they read tokens.
 */
import { lindungiLangkah } from "../inti/batas.ts";
import { type BlokJsAsli, prosesJsAsli } from "../komponen/js-asli.ts";
import { type BlokKlien, prosesKlien } from "../komponen/klien.ts";
import { type ImporKomponen, prosesPakai } from "../komponen/pemanggil.ts";
import { type ImporPustaka, prosesPakaiPustaka } from "../komponen/pustaka.ts";
import { type ZonaMentah, zonaMentahBertahap } from "../komponen/zona-mentah.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import { kosongkanBom } from "../util/jalur-aman.ts";

export interface SumberPraProses {
  /** What is left to tokenize; its line n stands for line n of the source. */
  bersih: string;
  zona: ZonaMentah;
  daftarImport: ImporKomponen[];
  /** Without those of client blocks. */
  daftarPustaka: ImporPustaka[];
  semuaPustaka: ImporPustaka[];
  /** A faulty library import was left in the text, and none of them was taken out. */
  pustakaRusak: boolean;
  daftarBlokJs: BlokJsAsli[];
  daftarBlokKlien: BlokKlien[];
}

export interface OpsiPraProses {
  /** A faulty library import does not end the work on the rest. */
  lewatiPustakaRusak?: boolean;
}

/** The words with which imports and blocks begin. */
const POLA_ZONA = /pakai|ekspor|klien|js_asli/;

/** False for a text that holds nothing to take out; to tell takes far less than to look for it. */
export function perluPraProses(sumber: string): boolean {
  return POLA_ZONA.test(sumber);
}

export function praProses(sumber: string, opsi?: OpsiPraProses): SumberPraProses {
  return sekaligus(praProsesBertahap(sumber, opsi));
}

/** The same in steps, for long texts. */
export function praProsesBertahap(
  sumber: string,
  opsi: OpsiPraProses = {},
): Bertahap<SumberPraProses> {
  return lindungiLangkah("pra-pemroses", keluarkan(sumber, opsi));
}

function* keluarkan(
  teks: string,
  { lewatiPustakaRusak = false }: OpsiPraProses,
): Bertahap<SumberPraProses> {
  const sumber = kosongkanBom(teks);
  const zona = yield* zonaMentahBertahap(sumber);
  const komponen = prosesPakai(sumber, zona);
  yield;
  const pustaka = bacaPustaka(komponen.sourceBersih, zona, lewatiPustakaRusak);
  yield;
  const jsAsli = prosesJsAsli(pustaka.sourceBersih, zona);
  yield;
  const klien = prosesKlien(jsAsli.sourceBersih, zona.blokKlien);
  return {
    bersih: klien.sourceBersih,
    zona,
    daftarImport: komponen.daftarImport,
    daftarPustaka: pustaka.daftarPustaka.filter((impor) => !impor.klien),
    semuaPustaka: pustaka.daftarPustaka,
    pustakaRusak: pustaka.rusak,
    daftarBlokJs: jsAsli.daftarBlokJs,
    daftarBlokKlien: klien.daftarBlokKlien,
  };
}

function bacaPustaka(teks: string, zona: ZonaMentah, lewatiRusak: boolean) {
  try {
    return { ...prosesPakaiPustaka(teks, zona), rusak: false };
  } catch (galat) {
    if (!lewatiRusak) throw galat;
    return { sourceBersih: teks, daftarPustaka: [], rusak: true };
  }
}
