// What a page's markup shows its visitors, and which names its own scripts may have.

import type { HtmlTeks, HtmlTemplate, Program } from "../../inti/simpul.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";

/** Stands for an insertion; no source holds it. */
const SISIPAN = "\0";
/** Comments, scripts and what shows code or takes a text: nothing in them is meant for this program. */
const POLA_CONTOH =
  /<!--[\s\S]*?(?:-->|$)|<(script|style|pre|code|samp|kbd|textarea|template)\b[\s\S]*?(?:<\/\1\s*>|$)/gi;
const POLA_SKRIP = /<script\b([^>]*)>([\s\S]*?)(?:<\/script\s*>|$)/gi;

/** The texts of a block with blanks in place of examples, so that each character keeps its offset. */
export function teksTampak({ bagian }: HtmlTemplate): { teks: HtmlTeks; tampak: string }[] {
  const semua = bagian.map((satu) => (satu.tipe === "HtmlTeks" ? satu.nilai : SISIPAN)).join("");
  const tampak = tanpaContoh(semua);
  let awal = 0;
  return bagian.flatMap((teks) => {
    const akhir = awal + (teks.tipe === "HtmlTeks" ? teks.nilai.length : SISIPAN.length);
    const potongan = tampak.slice(awal, akhir);
    awal = akhir;
    return teks.tipe === "HtmlTeks" ? [{ teks, tampak: potongan }] : [];
  });
}

/** Markup with blanks in place of what only shows code, or is none. */
export function tanpaContoh(markup: string): string {
  return markup.replace(POLA_CONTOH, (contoh) => contoh.replace(/[^\n\0]/g, " "));
}

export interface SkripHalaman {
  /** One is a file of its own, which may declare any name. */
  berkas: boolean;
  /** Every word of those that stand in the markup. */
  kata: ReadonlySet<string>;
}

/** The scripts that a page's author has written himself, in JavaScript. */
export function skripHalaman(halaman: Program): SkripHalaman {
  const skrip = simpulBerjenis(halaman, "HtmlTeks").flatMap(({ nilai }) => [
    ...nilai.matchAll(POLA_SKRIP),
  ]);
  return {
    berkas: skrip.some(([, atribut]) => /\bsrc\s*=/i.test(atribut)),
    kata: new Set(skrip.flatMap(([, , isi]) => isi.match(/[\w$]+/g) ?? [])),
  };
}
