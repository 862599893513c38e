/**
 * A text can be sound and yet be none that anybody means, such as `"satu"()` or `belanja[[0]]`. Where a cure
 * comes to that, something else is wrong.
 */
import type { Ekspresi, Pernyataan, Simpul } from "../simpul.ts";
import { telusuri } from "../telusur.ts";

/** Values that stand as they are: nothing in them can be called or taken apart. */
export const HARFIAH: ReadonlySet<Ekspresi["tipe"]> = new Set<Ekspresi["tipe"]>([
  "Angka",
  "String",
  "TemplateLiteral",
  "HtmlTemplate",
  "Boolean",
  "NilaiKosong",
]);
const KUMPULAN: ReadonlySet<Ekspresi["tipe"]> = new Set<Ekspresi["tipe"]>(["Array", "Objek"]);
const SUDAH_DIPANGGIL: ReadonlySet<Ekspresi["tipe"]> = new Set<Ekspresi["tipe"]>([
  "Panggilan",
  "Baru",
  "PanggilanInduk",
]);
/** Expressions that do nothing as a statement of their own. */
const PERCUMA: ReadonlySet<Ekspresi["tipe"]> = new Set<Ekspresi["tipe"]>([
  ...HARFIAH,
  ...KUMPULAN,
  "Identifier",
  "AksesAnggota",
  "AksesIndeks",
  "FungsiEkspresi",
]);
const HITUNGAN: ReadonlySet<string> = new Set("+ - * / % **".split(" "));
const PEMBANDING: ReadonlySet<string> = new Set("< > <= >=".split(" "));

export function apakahJanggal(pernyataan: Pernyataan | Ekspresi): boolean {
  if (pernyataan.tipe === "EkspresiStatement" && apakahPercuma(pernyataan.ekspresi)) return true;
  let ada = false;
  telusuri(pernyataan, (simpul) => {
    ada ||= simpulJanggal(simpul);
  });
  return ada;
}

export function apakahPercuma(ekspresi: Ekspresi): boolean {
  return (
    PERCUMA.has(ekspresi.tipe) || (ekspresi.tipe === "Biner" && HITUNGAN.has(ekspresi.operator))
  );
}

export function simpulJanggal(simpul: Simpul): boolean {
  switch (simpul.tipe) {
    case "Panggilan": {
      const { pemanggil } = simpul;
      const { tipe } = pemanggil;
      if (tipe === "Identifier") return pemanggil.nama === "ini";
      return HARFIAH.has(tipe) || KUMPULAN.has(tipe) || SUDAH_DIPANGGIL.has(tipe);
    }
    case "AksesIndeks":
      return simpul.indeks.tipe === "Array";
    case "AksesAnggota":
      return simpul.objek.tipe === "Objek" || simpul.objek.tipe === "Angka";
    case "Biner":
      return (
        (HITUNGAN.has(simpul.operator) || PEMBANDING.has(simpul.operator)) &&
        (KUMPULAN.has(simpul.kiri.tipe) || KUMPULAN.has(simpul.kanan.tipe))
      );
    case "DeklarasiPola":
      return HARFIAH.has(simpul.nilai.tipe);
    default:
      return false;
  }
}
