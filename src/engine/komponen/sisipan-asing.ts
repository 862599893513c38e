/**
 * A component inserts its parameters and the caller's markup, and computes nothing: any other "{{ … }}"
 * would stand on the visitors' page as it is written.
 */
import type { Temuan } from "../analisis/index.ts";
import { bacaFileAmanDalamRoot } from "../util/jalur-aman.ts";
import { type DefinisiKomponen, parseKomponen } from "./parser.ts";
import type { ImporKomponen } from "./pemanggil.ts";

const JENIS = "sisipan-asing";
const POLA_SISIPAN = /\{\{([\s\S]*?)\}\}/g;
const POLA_NAMA = /^\s*[A-Za-z_][A-Za-z0-9_]*\s*$/;
/** The longest insertion that a message quotes whole, in UTF-16 units. */
const BATAS_KUTIPAN = 40;

export interface SisipanAsing extends Temuan {
  baris: number;
  kolom: number;
  /** Of the insertion with its braces, as far as it stands on its first line. */
  panjang: number;
}

/** The places are those of the component's file. */
export function cariSisipanAsing({ badan, barisBadan }: DefinisiKomponen): SisipanAsing[] {
  const hasil: SisipanAsing[] = [];
  let baris = barisBadan;
  let awalBaris = 0;
  for (const { 0: sisipan, 1: isi, index } of badan.matchAll(POLA_SISIPAN)) {
    if (POLA_NAMA.test(isi)) continue;
    for (let lf = badan.indexOf("\n", awalBaris); lf >= 0 && lf < index; baris++) {
      awalBaris = lf + 1;
      lf = badan.indexOf("\n", awalBaris);
    }
    const rapi = sisipan.replace(/\s+/g, " ");
    const kutipan = rapi.length > BATAS_KUTIPAN ? `${rapi.slice(0, BATAS_KUTIPAN)}…` : rapi;
    const pesan = `"${kutipan}" akan tampil di halaman seperti tertulis: komponen hanya mengenal {{ nama_parameter }} dan <slot />. Hitung nilainya di halaman, lalu kirim sebagai parameter.`;
    hasil.push({
      jenis: JENIS,
      nama: kutipan,
      pesan,
      baris,
      kolom: index - awalBaris + 1,
      saran: null,
      panjang: sisipan.split("\n", 1)[0].length,
    });
  }
  return hasil;
}

/** Those of the components that a file imports. One that cannot be read is refused when it is used. */
export function sisipanAsingImpor(daftarImport: readonly ImporKomponen[], root: string): Temuan[] {
  return daftarImport.flatMap(({ path }) => {
    try {
      const { isi } = bacaFileAmanDalamRoot(root, path, { untuk: "File komponen" });
      return cariSisipanAsing(parseKomponen(isi)).map(({ panjang: _, ...satu }) => ({
        ...satu,
        berkas: path,
      }));
    } catch {
      return [];
    }
  });
}
