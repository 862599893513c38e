/** What is wrong with a component file, and which ".kwg" file is the route table instead. */
import { KesalahanLoader, periksaKomponen } from "../../komponen/loader.ts";
import {
  cariInterpolasi,
  type DefinisiKomponen,
  KesalahanKomponen,
  parseKomponen,
} from "../../komponen/parser.ts";
import { cariSisipanAsing } from "../../komponen/sisipan-asing.ts";
import type { Dokumen } from "../dokumen.ts";
import type { Diagnostik, RentangLsp } from "../protokol.ts";

const POLA_BERKAS_RUTE = /(?:^|\/)rute\.kwg$/i;

export function adalahBerkasRute(uri: string): boolean {
  return POLA_BERKAS_RUTE.test(terurai(uri));
}

/** Only what is wrong with the component becomes diagnostics; any other error is thrown. */
export function diagnostikKomponen(dokumen: Dokumen): Diagnostik[] {
  try {
    const definisi = parseKomponen(dokumen.teks);
    const asing = parameterAsing(definisi);
    // Whether every page that uses it could be rendered.
    if (asing.length === 0) periksaKomponen(definisi);
    return [...asing, ...sisipanAsing(definisi)];
  } catch (galat) {
    if (!(galat instanceof KesalahanKomponen || galat instanceof KesalahanLoader)) throw galat;
    return [
      {
        range: rentangBaris(dokumen, galat.baris),
        severity: 1,
        code: galat.name,
        source: "kawung",
        message: galat.teks,
      },
    ];
  }
}

/** Places where the body uses a name that the header does not declare. */
function parameterAsing(definisi: DefinisiKomponen): Diagnostik[] {
  const { nama: komponen, parameter, badan, barisBadan } = definisi;
  const hasil: Diagnostik[] = [];
  let line = barisBadan - 1;
  let awalBaris = 0;
  for (const { nama, offset, panjang } of cariInterpolasi(badan)) {
    for (let lf = badan.indexOf("\n", awalBaris); lf >= 0 && lf < offset; line++) {
      awalBaris = lf + 1;
      lf = badan.indexOf("\n", awalBaris);
    }
    if (parameter.includes(nama)) continue;
    const character = offset - awalBaris;
    hasil.push({
      range: { start: { line, character }, end: { line, character: character + panjang } },
      severity: 1,
      code: "KesalahanLoader",
      source: "kawung",
      message: `Komponen "${komponen}" memakai "{{ ${nama} }}" tetapi "${nama}" bukan parameter yang dideklarasikan`,
    });
  }
  return hasil;
}

function sisipanAsing(definisi: DefinisiKomponen): Diagnostik[] {
  return cariSisipanAsing(definisi).map(({ jenis, pesan, baris, kolom, panjang }) => ({
    range: {
      start: { line: baris - 1, character: kolom - 1 },
      end: { line: baris - 1, character: kolom - 1 + panjang },
    },
    severity: 2,
    code: jenis,
    source: "kawung",
    message: pesan,
  }));
}

/** A line without the white space at its ends. */
function rentangBaris(dokumen: Dokumen, baris: number | undefined): RentangLsp {
  const line = baris !== undefined && baris >= 1 ? baris - 1 : 0;
  const isi = dokumen.teksBaris(line);
  const akhir = isi.trimEnd().length;
  const awal = Math.min(isi.length - isi.trimStart().length, akhir);
  return { start: { line, character: awal }, end: { line, character: akhir } };
}

function terurai(uri: string): string {
  try {
    return decodeURIComponent(uri);
  } catch {
    return uri;
  }
}
