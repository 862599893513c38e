// JavaScript takes a statement that begins with "{", "function", "async" or "class" for a block or a
// declaration, and an arrow function's body that begins with "{" for a block. Whether a text begins
// so follows from the leftmost node of its tree; looking at the text itself would copy it each time.

import type { Ekspresi } from "../simpul.ts";
import { kandidatAlias } from "./anggota.ts";
import { kurungKiri, kurungPenerima, presedensiNode } from "./kurung.ts";
import type { Penulis, SimpulEkspresi } from "./penulis.ts";
import { pemanggilLangsung } from "./rantai.ts";

export function apakahBerawalKurawal(g: Penulis, node: Ekspresi): boolean {
  return simpulPertama(g, node)?.tipe === "Objek";
}

export function amankanAwalPernyataan(g: Penulis, node: Ekspresi, kode: string): string {
  return perluKurungAwal(g, node) ? `(${kode})` : kode;
}

function perluKurungAwal(g: Penulis, node: Ekspresi): boolean {
  const pertama = simpulPertama(g, node);
  switch (pertama?.tipe) {
    case "Objek":
    case "KelasEkspresi":
      return true;
    case "FungsiEkspresi":
      return !pertama.panah || pertama.asinkron === true;
    case "Identifier":
      return pertama.nama === "async";
    default:
      return false;
  }
}

/** The node that the text begins with, or null when it begins with a parenthesis. */
function simpulPertama(g: Penulis, awal: SimpulEkspresi): SimpulEkspresi | null {
  let node = awal;
  for (;;) {
    let berikut: SimpulEkspresi;
    let terkurung: boolean;
    switch (node.tipe) {
      case "Biner":
        berikut = node.kiri;
        terkurung = kurungKiri(node);
        break;
      case "Kondisional":
        berikut = node.kondisi;
        terkurung = presedensiNode(berikut) <= 0;
        break;
      case "Panggilan":
        berikut = pemanggilLangsung(node);
        terkurung = kurungPenerima(berikut);
        break;
      case "AksesIndeks":
        berikut = node.objek;
        terkurung = kurungPenerima(berikut);
        break;
      case "AksesAnggota":
        berikut = node.objek;
        terkurung = kurungPenerima(berikut) || kandidatAlias(g, node).length > 0;
        break;
      default:
        return node;
    }
    if (terkurung) return null;
    node = berikut;
  }
}
