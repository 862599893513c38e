/** The calls of imported components in a program, and what is wrong with them. */
import type { InfoDeklarasi, TabelSimbol } from "../inti/simbol.ts";
import type { Identifier, Panggilan, Program } from "../inti/simpul.ts";
import { simpulBerjenis } from "../inti/telusur.ts";
import type { DefinisiKomponen } from "../komponen/parser.ts";

export interface PanggilanKomponen {
  node: Panggilan;
  /** The name under which the program knows the component; its own file may have another one. */
  pemanggil: Identifier;
  info: InfoDeklarasi;
}

export function panggilanKomponen(program: Program, tabel: TabelSimbol): PanggilanKomponen[] {
  return simpulBerjenis(program, "Panggilan").flatMap((node) => {
    const { pemanggil } = node;
    if (pemanggil.tipe !== "Identifier") return [];
    const arti = tabel.resolusiUntuk(pemanggil);
    return arti?.asal === "user" && arti.info.jenis === "komponen"
      ? [{ node, pemanggil, info: arti.info }]
      : [];
  });
}

/** Null when nothing is missing, or when positional arguments leave open what is. */
export function pesanArgumenKurang(
  { node, pemanggil }: PanggilanKomponen,
  komponen: DefinisiKomponen,
): string | null {
  if (node.argumen.length > 0) return null;
  const diberikan = new Set(node.argumenBernama.map((argumen) => argumen.nama));
  const [pertama, ...lain] = komponen.parameter.filter((satu) => !diberikan.has(satu));
  if (pertama === undefined) return null;
  const sisa = lain.length > 0 ? ` (argumen lain yang kurang: ${lain.join(", ")})` : "";
  return `Gagal merender komponen "${pemanggil.nama}": Komponen "${komponen.nama}" butuh argumen "${pertama}" yang tidak diberikan${sisa}`;
}
