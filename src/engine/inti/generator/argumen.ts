import type { ArgumenBernama, Ekspresi, Sebar } from "../simpul.ts";
import { KesalahanGenerator, type Penulis, type TautanPanggilan } from "./penulis.ts";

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
  for (const { nama, nilai, baris, kolom } of argumen) {
    if (nama === "__proto__") {
      throw new KesalahanGenerator(
        `"__proto__" tidak boleh menjadi nama argumen: argumen bernama dikirim sebagai satu objek, dan di JavaScript bentuk itu mengubah prototype objek (celah prototype pollution), bukan membuat properti. Pakai nama lain.`,
        baris,
        kolom,
      );
    }
    kode += `${kode && ", "}${nama}: ${g.generateEkspresi(nilai)}`;
  }
  return `{ ${kode} }`;
}
