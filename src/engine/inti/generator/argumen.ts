import type { ArgumenBernama, Ekspresi, Sebar } from "../simpul.ts";
import type { Penulis, TautanPanggilan } from "./penulis.ts";

/** Named arguments travel as the properties of one object. */
export function kodeArgumen(g: Penulis, node: TautanPanggilan): string {
  const { argumen, argumenBernama } = node;
  return argumenBernama.length > 0 ? objekArgumen(g, argumenBernama) : gabungEkspresi(g, argumen);
}

export function gabungEkspresi(g: Penulis, daftar: readonly (Ekspresi | Sebar)[]): string {
  let kode = "";
  for (const node of daftar) kode += (kode && ", ") + g.generateEkspresi(node);
  return kode;
}

function objekArgumen(g: Penulis, argumen: readonly ArgumenBernama[]): string {
  let kode = "";
  for (const { nama, nilai } of argumen) {
    kode += `${kode && ", "}${nama}: ${g.generateEkspresi(nilai)}`;
  }
  return `{ ${kode} }`;
}
