import type { ArgumenBernama, Ekspresi, Sebar } from "../simpul.ts";
import { barisAwal, tulisBagian } from "./baris.ts";
import type { Penulis, TautanPanggilan } from "./penulis.ts";

/** Named arguments travel as the properties of one object. */
export function kodeArgumen(g: Penulis, node: TautanPanggilan): string {
  const { argumen, argumenBernama, pemanggil } = node;
  const baris = "baris" in pemanggil ? pemanggil.baris : undefined;
  return argumenBernama.length > 0
    ? objekArgumen(g, argumenBernama, baris)
    : gabungEkspresi(g, argumen, baris);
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
    kode += `${kode && ", "}${g.awalBagian(baris, barisSebelum)}${nama}: ${tulisBagian(g, nilai, baris)}`;
    barisSebelum = baris;
  }
  return `{ ${kode} }`;
}
