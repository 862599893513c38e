// Optional chains. Generated code stores the value before each "?." in a numbered temporary, tests
// it and goes on from there, so that everything behind a missing value is skipped.

import { apakahAksesBawaan, apakahKelasBawaan, apakahObjekBawaan } from "../../bahasa/bawaan.ts";
import type { AksesAnggota, AksesIndeks, Ekspresi, Identifier, RantaiOpsional } from "../simpul.ts";
import { apakahReceiverInduk } from "./anggota.ts";
import { kodeArgumen } from "./argumen.ts";
import { apakahRujukBawaan } from "./nama.ts";
import type {
  Penulis,
  SimpulEkspresi,
  Tautan,
  TautanAnggota,
  TautanIndeks,
  TautanPanggilan,
} from "./penulis.ts";

export function turunkanRantai(g: Penulis, node: RantaiOpsional): string {
  const tautan: Tautan[] = [];
  let dasar: SimpulEkspresi = node.ekspresi;
  while (apakahTautan(dasar)) {
    tautan.push(dasar);
    if (dasar.tipe !== "Panggilan") dasar = dasar.objek;
    else dasar = (dasar.opsional && metodeTerkurung(dasar.pemanggil)) || dasar.pemanggil;
  }
  return turunkan(g, tautan.reverse(), 0, dasar);
}

/**
 * What a call without "?." calls. In `(a?.b)(x)` the parentheses end the chain, but the method still
 * runs on `a`: so it is written as a member of what stands before it.
 */
export function pemanggilLangsung(node: TautanPanggilan): SimpulEkspresi {
  const { pemanggil } = node;
  const metode = metodeTerkurung(pemanggil);
  if (!metode) return pemanggil;
  const { objek, baris, kolom } = metode;
  const penerima: Ekspresi = apakahBerantai(objek)
    ? { tipe: "RantaiOpsional", ekspresi: objek, baris, kolom }
    : objek;
  return { ...metode, objek: penerima, opsional: undefined };
}

/** The member that an optional chain in parentheses ends with, or null. */
function metodeTerkurung(node: SimpulEkspresi): AksesAnggota | AksesIndeks | null {
  if (node.tipe !== "RantaiOpsional") return null;
  const { ekspresi } = node;
  return ekspresi.tipe === "AksesAnggota" || ekspresi.tipe === "AksesIndeks" ? ekspresi : null;
}

/** Whether the chain that ends with this node has a "?.". */
function apakahBerantai(akhir: Ekspresi): boolean {
  let node: SimpulEkspresi = akhir;
  while (apakahTautan(node)) {
    if (node.opsional) return true;
    node = node.tipe === "Panggilan" ? node.pemanggil : node.objek;
  }
  return false;
}

/** Writes the links from `awal` on, put on `dasar`. Each link is visited once. */
function turunkan(g: Penulis, tautan: Tautan[], awal: number, dasar: SimpulEkspresi): string {
  let hasil = dasar;
  for (let i = awal; i < tautan.length; i++) {
    const kini = sambung(tautan[i], hasil);
    if (kini.opsional && !selaluAda(g, kini)) {
      const lanjut = (baru: SimpulEkspresi) => turunkan(g, tautan, i + 1, baru);
      return kini.tipe === "Panggilan"
        ? panggilanOpsional(g, kini, lanjut)
        : aksesOpsional(g, kini, lanjut);
    }
    hasil = kini;
  }
  return g.generateEkspresi(hasil);
}

function aksesOpsional(
  g: Penulis,
  node: TautanAnggota | TautanIndeks,
  lanjut: (baru: SimpulEkspresi) => string,
): string {
  const nama = g.buatTempQ();
  const isi = node.objek;
  const sisa = lanjut(sambung(node, { tipe: "TempSementara", nama, isi }));
  return `(${nama} = ${g.generateEkspresi(isi)}) == null ? void 0 : ${sisa}`;
}

function panggilanOpsional(
  g: Penulis,
  node: TautanPanggilan,
  lanjut: (baru: SimpulEkspresi) => string,
): string {
  const { pemanggil } = node;
  if (pemanggil.tipe === "AksesAnggota" || pemanggil.tipe === "AksesIndeks") {
    return metodeOpsional(g, node, pemanggil, lanjut);
  }
  const nama = g.buatTempQ();
  const sisa = lanjut({ tipe: "KodeMentah", kode: `${nama}(${kodeArgumen(g, node)})` });
  return `(${nama} = ${g.generateEkspresi(pemanggil)}) == null ? void 0 : ${sisa}`;
}

/** The function is read first, tested and then called with its receiver. */
function metodeOpsional(
  g: Penulis,
  node: TautanPanggilan,
  akses: TautanAnggota | TautanIndeks,
  lanjut: (baru: SimpulEkspresi) => string,
): string {
  let penerima: string;
  let fungsi: string;
  let baca: string;
  if (apakahReceiverInduk(g, akses.objek)) {
    // `super` is no value that a temporary could hold; its methods run on `this`.
    penerima = "this";
    fungsi = g.buatTempQ();
    baca = `${fungsi} = ${g.generateEkspresi(akses)}`;
  } else {
    penerima = g.buatTempQ();
    fungsi = g.buatTempQ();
    const isi = akses.objek;
    const kode = g.generateEkspresi(sambung(akses, { tipe: "TempSementara", nama: penerima, isi }));
    baca = `${penerima} = ${g.generateEkspresi(isi)}, ${fungsi} = ${kode}`;
  }
  const argumen = kodeArgumen(g, node);
  const kode = `${fungsi}.call(${penerima}${argumen && ", "}${argumen})`;
  return `(${baca}) == null ? void 0 : ${lanjut({ tipe: "KodeMentah", kode })}`;
}

/** A built-in object, its listed members and `induk` are never missing, so they are not tested. */
function selaluAda(g: Penulis, node: Tautan): boolean {
  if (node.tipe !== "Panggilan") {
    return apakahBawaan(g, node.objek) || apakahReceiverInduk(g, node.objek);
  }
  const { pemanggil } = node;
  if (pemanggil.tipe !== "AksesAnggota" || !apakahBawaan(g, pemanggil.objek)) return false;
  const { nama } = pemanggil.objek;
  return apakahAksesBawaan(nama, pemanggil.properti) || !apakahKelasBawaan(nama);
}

function apakahBawaan(g: Penulis, node: SimpulEkspresi): node is Identifier {
  return node.tipe === "Identifier" && apakahObjekBawaan(node.nama) && apakahRujukBawaan(g, node);
}

function apakahTautan(node: SimpulEkspresi): node is Tautan {
  return node.tipe === "AksesAnggota" || node.tipe === "AksesIndeks" || node.tipe === "Panggilan";
}

/** The same link on another base; the tree itself stays as it is. */
function sambung<T extends Tautan>(node: T, dasar: SimpulEkspresi): T {
  if (node.tipe === "Panggilan") {
    return node.pemanggil === dasar ? node : { ...node, pemanggil: dasar };
  }
  return node.objek === dasar ? node : { ...node, objek: dasar };
}
