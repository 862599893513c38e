/*
 * Writes the text between the parentheses of a call, and the comma-separated lists that other
 * expressions share. Named arguments become a single object literal, otherwise the positional ones
 * are joined in their order. Both ways carry along the line of the part before, so that a part on
 * another line can begin a line of generated code.
 */
import { ALIAS_ANGGOTA } from "../../bahasa/metode.ts";
import type { ArgumenBernama, Ekspresi, Sebar } from "../simpul.ts";
import { barisAwal, tulisBagian } from "./baris.ts";
import type { Penulis, SimpulEkspresi, TautanPanggilan } from "./penulis.ts";

/** Named arguments travel as the properties of one object. */
export function kodeArgumen(g: Penulis, node: TautanPanggilan): string {
  const { argumen, argumenBernama, pemanggil } = node;
  const baris = "baris" in pemanggil ? pemanggil.baris : undefined;
  if (argumenBernama.length > 0) return objekArgumen(g, argumenBernama, baris);
  const kode = gabungEkspresi(g, argumen, baris);
  // The helper gets the whole list and its result is spread back into the same call, so it has to
  // return an iterable.
  return argumen.length > 1 && apakahTeksLokal(g, pemanggil)
    ? `...__kwg.argumenLokal(${kode})`
    : kode;
}

/** `harga.ke_teks_lokal("id-ID", { style: "currency" })`: a misspelled option would do nothing. */
function apakahTeksLokal(g: Penulis, pemanggil: SimpulEkspresi): boolean {
  if (!g.penandaBaris || pemanggil.tipe !== "AksesAnggota") return false;
  const { properti } = pemanggil;
  // A name missing from the map is tested as it stands, so `toLocaleString` written out counts as
  // well.
  return (ALIAS_ANGGOTA.get(properti) ?? properti).startsWith("toLocale");
}

/** `sebelum` is the Kawung line on which the list opens. */
export function gabungEkspresi(
  g: Penulis,
  daftar: readonly (Ekspresi | Sebar)[],
  sebelum: number | undefined,
): string {
  let kode = "";
  let baris = sebelum;
  for (const node of daftar) {
    kode += (kode && ", ") + tulisBagian(g, node, baris);
    baris = barisAwal(node);
  }
  return kode;
}

function objekArgumen(
  g: Penulis,
  argumen: readonly ArgumenBernama[],
  sebelum: number | undefined,
): string {
  let kode = "";
  let barisSebelum = sebelum;
  for (const { nama, nilai, baris } of argumen) {
    // The name is measured against the argument before it, the value against the line of its own
    // name.
    kode += `${kode && ", "}${g.awalBagian(baris, barisSebelum)}${nama}: ${tulisBagian(g, nilai, baris)}`;
    barisSebelum = baris;
  }
  return `{ ${kode} }`;
}
