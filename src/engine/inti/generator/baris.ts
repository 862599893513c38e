// Which Kawung line the parts of an expression stand on. A part that begins on another line than the
// code before it begins a line of generated code as well: an error in it then names its own line, and
// not that of a statement that may be a whole page long.

import type { Penulis, SimpulEkspresi } from "./penulis.ts";

/** Writes an expression behind code that stands on the Kawung line `sebelum`. */
export function tulisBagian(g: Penulis, node: SimpulEkspresi, sebelum: number | undefined): string {
  return g.awalBagian(barisAwal(node), sebelum) + g.generateEkspresi(node);
}

/** The same behind a word such as `return`, which JavaScript lets no line end follow. */
export function tulisNilai(g: Penulis, node: SimpulEkspresi, baris: number | undefined): string {
  const awal = g.awalBagian(barisAwal(node), baris);
  const kode = g.generateEkspresi(node);
  return awal ? `(${awal}${kode})` : kode;
}

/** The line on which the text of an expression begins; many nodes stand at a later token of it. */
export function barisAwal(akar: SimpulEkspresi): number | undefined {
  let node = akar;
  for (;;) {
    switch (node.tipe) {
      case "AksesAnggota":
      case "AksesIndeks":
        node = node.objek;
        break;
      case "Panggilan":
        node = node.pemanggil;
        break;
      case "Biner":
        node = node.kiri;
        break;
      case "Kondisional":
        node = node.kondisi;
        break;
      case "RantaiOpsional":
        node = node.ekspresi;
        break;
      case "TempSementara":
        node = node.isi;
        break;
      case "KodeMentah":
        return undefined;
      default:
        return node.baris;
    }
  }
}
