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

/** Values without members of their own that a parameter could be called like. */
const TANPA_NAMA: ReadonlySet<string> = new Set([
  ...["String", "TemplateLiteral", "Angka", "AngkaBesar", "Boolean", "NilaiKosong"],
  ...["HtmlTemplate", "Array"],
]);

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

/** Null when nothing is missing, or when only the running program knows what is. */
export function pesanArgumenKurang(
  { node, pemanggil }: PanggilanKomponen,
  komponen: DefinisiKomponen,
): string | null {
  const diberikan = namaDiberikan(node);
  if (diberikan === null) return null;
  const [pertama, ...lain] = komponen.parameter.filter((satu) => !diberikan.has(satu));
  if (pertama === undefined) return null;
  const sisa = lain.length > 0 ? ` (argumen lain yang kurang: ${lain.join(", ")})` : "";
  return `Gagal merender komponen "${pemanggil.nama}": Komponen "${komponen.nama}" butuh argumen "${pertama}" yang tidak diberikan${sisa}`;
}

/** `Kartu({ judul: "a" })` gives the same as `Kartu(judul: "a")`, and `Kartu("a")` nothing. */
function namaDiberikan({ argumen: [pertama], argumenBernama }: Panggilan): Set<string> | null {
  if (pertama === undefined) return new Set(argumenBernama.map(({ nama }) => nama));
  if (TANPA_NAMA.has(pertama.tipe)) return new Set();
  if (pertama.tipe !== "Objek") return null;
  const nama = new Set<string>();
  for (const properti of pertama.properti) {
    if (!("kunci" in properti) || typeof properti.kunci !== "string") return null;
    nama.add(properti.kunci);
  }
  return nama;
}
