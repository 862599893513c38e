// An editor's text rarely parses whole. What could not be read may declare any name that stands in it.

import { rentangBlok } from "../../inti/parser.ts";
import type { Posisi, Program } from "../../inti/simpul.ts";
import { kataDari } from "./js-mentah.ts";
import { simpulBerjenis } from "./telusur.ts";

/** The words of the statements that the editor's parse gave up on, and of the text that it never got. */
export function kataTakTerbaca(ast: Program, sumber: string | undefined): Set<string> {
  const akhirTerbaca = rentangBlok(ast)?.akhir;
  if (!akhirTerbaca || !sumber) return new Set();
  const baris = sumber.split("\n");
  const potong = (awal: Posisi, akhirBaris: number | null, akhirKolom: number | null): string => {
    const wilayah = baris.slice(awal.baris - 1, akhirBaris ?? undefined);
    // The end first: both may stand on one line.
    if (akhirKolom !== null) wilayah.push(wilayah.pop()?.slice(0, akhirKolom - 1) ?? "");
    wilayah[0] = (wilayah[0] ?? "").slice(awal.kolom - 1);
    return wilayah.join("\n");
  };
  const potongan = simpulBerjenis(ast, "Galat").map((galat) =>
    potong({ baris: galat.barisAwal, kolom: galat.kolomAwal }, galat.akhirBaris, galat.akhirKolom),
  );
  return kataDari([...potongan, potong(akhirTerbaca, null, null)].join("\n"));
}
