// Raw JavaScript inside a Kawung file. It is searched with patterns, so it is first cleaned of
// everything that is no code.
import { PemindaiJs } from "../../inti/pindai-js.ts";
import type { Posisi } from "../../inti/simpul.ts";

const KATA = /[A-Za-z_$][A-Za-z0-9_$]*/g;
const BUKAN_BARIS_BARU = /[^\r\n]/g;

/**
 * The text with comments, the insides of strings and templates and the bodies of regular expressions
 * turned into spaces. Length and line breaks stay, so an offset means the same place in both.
 */
export function bersihkanJs(teks: string): string {
  const pemindai = new PemindaiJs(teks);
  let hasil = "";
  let tersalin = 0;
  while (pemindai.maju()) {
    const { awalIsi, akhirIsi } = pemindai;
    if (awalIsi >= akhirIsi) continue;
    const kosong = teks.slice(awalIsi, akhirIsi).replace(BUKAN_BARIS_BARU, " ");
    hasil += teks.slice(tersalin, awalIsi) + kosong;
    tersalin = akhirIsi;
  }
  return hasil + teks.slice(tersalin);
}

/** Every identifier in the text, in the order of first appearance. */
export function kataDari(teks: string): Set<string> {
  return new Set(teks.match(KATA));
}

/** Where a global pattern matches in a block; without a place when that of the block isn't known. */
export function cariDiBlok(
  { bersih, baris }: { bersih: string; baris?: number },
  pola: RegExp,
): { cocok: RegExpExecArray; letak: Partial<Posisi> }[] {
  // Each position is counted on from the match before it, so that a block is read once.
  let terakhir = 0;
  let letak = { baris: (baris ?? 0) + 1, kolom: 1 };
  return Array.from(bersih.matchAll(pola), (cocok) => {
    const { barisRelatif, kolom } = posisiDariOffset(
      bersih.slice(terakhir, cocok.index),
      cocok.index - terakhir,
    );
    letak = {
      baris: letak.baris + barisRelatif,
      kolom: barisRelatif === 0 ? letak.kolom + kolom - 1 : kolom,
    };
    terakhir = cocok.index;
    return { cocok, letak: baris === undefined ? {} : letak };
  });
}

/** `barisRelatif` counts from 0, `kolom` from 1. */
export function posisiDariOffset(
  teks: string,
  offset: number,
): { barisRelatif: number; kolom: number } {
  let barisRelatif = 0;
  let awalBaris = 0;
  for (let lf = teks.indexOf("\n"); lf !== -1 && lf < offset; lf = teks.indexOf("\n", awalBaris)) {
    barisRelatif++;
    awalBaris = lf + 1;
  }
  return { barisRelatif, kolom: offset - awalBaris + 1 };
}
