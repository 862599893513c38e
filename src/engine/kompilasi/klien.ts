/** Compiles client blocks and the libraries that they import: code that runs in the page. */
import { Script } from "node:vm";
import { analisis, type Temuan } from "../analisis/index.ts";
import { GLOBAL_SERVER_SAJA } from "../bahasa/global-klien.ts";
import { lindungiTumpukan } from "../inti/batas.ts";
import { generate } from "../inti/generator.ts";
import { type KesalahanParser, parseBertahap, parseToleranBertahap } from "../inti/parser.ts";
import { ekstrakPetaBaris } from "../inti/peta-baris.ts";
import { bangunTabelSimbol, type TabelSimbol } from "../inti/simbol.ts";
import type { Program } from "../inti/simpul.ts";
import { simpulBerjenis } from "../inti/telusur.ts";
import { tokenisasi } from "../inti/tokenizer.ts";
import { pesanGalat } from "../kesalahan.ts";
import { type BlokKlien, KesalahanKlien } from "../komponen/klien.ts";
import {
  type ImporPustaka,
  mengandungEkspor,
  namaReekspor,
  periksaImporTingkatAtas,
  prosesPakaiPustaka,
} from "../komponen/pustaka.ts";
import { mengimporProyek } from "../komponen/pustaka-bawaan.ts";
import { tolakSisaBaris } from "../komponen/sisa-baris.ts";
import { cariZonaMentah } from "../komponen/zona-mentah.ts";
import { sekaligus } from "../util/bertahap.ts";
import { sisipkanDetak, type TempatDetak } from "./detak.ts";
import { jagaElemen } from "./elemen-klien.ts";

/** A line (from 1) of the page's own file, 0 for none, or a line of a library. */
export type BarisAsal = number | { berkas: string; baris: number };

/** Code with the line from which each of its lines comes. */
export interface SkripBerpeta {
  js: string;
  petaJs: readonly BarisAsal[];
}

/** `js` is a complete script. */
export interface BlokKlienTerkompilasi extends SkripBerpeta {
  /** The block's own code, the body of a function. */
  badanJs: string;
  peta: readonly number[];
  /** The header's line, from 1. */
  baris: number;
  peringatan: Temuan[];
  /** Of the block's own names. */
  tabel: TabelSimbol;
  pustaka: ImporPustaka[];
}

export interface KodeKlien {
  tree: Program;
  tabel: TabelSimbol;
  badanJs: string;
  /** The source line (from 1) of each line of `badanJs`. */
  peta: readonly number[];
  peringatan: Temuan[];
  pustaka: ImporPustaka[];
}

/** The name under which client code reaches its libraries. */
export const REGISTRI_KLIEN = "__kwgK";

/** With `detak` its loops and functions call the tick, which the page must have. */
export function kompilasiBlokKlien(
  { badan, baris }: BlokKlien,
  detak = false,
): BlokKlienTerkompilasi {
  const { tree, tabel, badanJs, peta, peringatan, pustaka } = kompilasiKodeKlien(
    badan,
    baris,
    detak ? { berkas: null } : undefined,
  );
  if (mengandungEkspor(tree) || namaReekspor(pustaka).length > 0) {
    throw new KesalahanKlien("Blok klien tidak dapat mengekspor nama", baris);
  }
  return {
    ...bungkusKlien({ badanJs, peta }),
    badanJs,
    peta,
    baris,
    peringatan,
    tabel,
    pustaka,
  };
}

/**
 * Each block is a task of its own: when one fails, the browser tells of it and goes on with the next.
 * `pembuka` ends its last line. The braces keep what the block declares, such as a `Map` of its own, out of the
 * way of what stands before it.
 */
export function bungkusKlien(
  { badanJs, peta }: Pick<KodeKlien, "badanJs" | "peta">,
  pembuka: SkripBerpeta = { js: "", petaJs: [] },
): SkripBerpeta {
  return {
    js: `queueMicrotask(function() {'use strict';\n${pembuka.js}{${badanJs}\n}});`,
    petaJs: [0, ...pembuka.petaJs, ...peta, 0],
  };
}

/** `geser` lines stand before the code in its file. */
export function kompilasiKodeKlien(badan: string, geser: number, detak?: TempatDetak): KodeKlien {
  const { sourceBersih, daftarPustaka, barisMentah } = praProses(badan, geser);
  const tree = lindungiTumpukan("parser", () =>
    sekaligus(parseBertahap(tokenisasi(sourceBersih), { teks: sourceBersih })),
  );
  periksaImporTingkatAtas(tree, daftarPustaka);
  const html = simpulBerjenis(tree, "HtmlTemplate")[0];
  if (html) {
    throw new KesalahanKlien(
      "Blok html { } tidak dapat dipakai di kode klien: buat elemen lewat dokumen, atau kirim markup dari kode server",
      html.baris,
    );
  }
  const tabel = lindungiTumpukan("tabel simbol", () => bangunTabelSimbol(tree));
  const peringatan = lindungiTumpukan("analyzer", () =>
    analisis(tabel, {
      profil: "klien",
      globalTambahan: [REGISTRI_KLIEN],
      sumberMentah: sourceBersih,
      barisMentah,
      mengimpor: mengimporProyek(daftarPustaka),
    }),
  );
  const server = peringatan.find(
    ({ jenis, nama }) => jenis === "identifier-tak-dikenal" && GLOBAL_SERVER_SAJA.includes(nama),
  );
  if (server) {
    throw new KesalahanKlien(
      `"${server.nama}" hanya ada di kode server, tidak di blok klien. Kirim nilainya lewat atribut data-* di html`,
      server.baris ?? geser,
    );
  }
  jagaElemen(tree, tabel);
  if (detak) sekaligus(sisipkanDetak(tree, tabel, detak));
  const { kode: badanJs, peta } = lindungiTumpukan("generator", () =>
    ekstrakPetaBaris(generate(tree, tabel, { lingkungan: "klien", penandaBaris: true })),
  );
  periksaHasil(badanJs);
  return { tree, tabel, badanJs, peta, peringatan, pustaka: daftarPustaka };
}

/** All that cannot be read in a block: its compilation ends at the first, and the editor shows each line's own. */
export function galatSintaksKlien({ badan, baris }: BlokKlien): readonly KesalahanParser[] {
  const { sourceBersih } = praProses(badan, baris);
  return sekaligus(parseToleranBertahap(tokenisasi(sourceBersih), sourceBersih)).galat;
}

function praProses(badan: string, geser: number) {
  const teks = "\n".repeat(geser) + badan;
  return lindungiTumpukan("pra-pemroses", () => {
    const { barisMentah, ...zona } = cariZonaMentah(teks);
    const hasil = prosesPakaiPustaka(teks, { ...zona, barisMentah }, { registri: REGISTRI_KLIEN });
    tolakSisaBaris(hasil.sourceBersih, barisMentah);
    return { ...hasil, barisMentah };
  });
}

/** The page would only say "syntax error", so a fault of the compiler is reported here. */
function periksaHasil(badanJs: string): void {
  try {
    new Script(bungkusKlien({ badanJs, peta: [] }).js);
  } catch (galat) {
    throw new Error(
      `Kompilator menghasilkan JavaScript klien yang tidak sah: ${pesanGalat(galat)}`,
    );
  }
}
