/** One walk over a syntax tree, for what its nodes say about single tokens. */
import type { Posisi } from "../inti/simpul.ts";
import { kunciPosisi } from "./posisi-model.ts";

/** The part of the text that a statement with a syntax error takes up. */
export interface WilayahGalat {
  awal: Posisi;
  /** Null when it runs to the end of the text. */
  akhir: Posisi | null;
}

/** The sets and the map hold positions as `kunciPosisi` writes them. */
export interface CatatanPohon {
  wilayahGalat: WilayahGalat[];
  posisiArgBernama: Set<string>;
  /** Words that are keywords only where they stand. */
  posisiKataKontekstual: Set<string>;
  /** Colons behind `kasus …` and `bawaan`. */
  posisiTitikDuaKlausa: Set<string>;
  /** Names of class members. */
  posisiKunciAnggota: Map<string, "method" | "property">;
}

type Catatan = Record<string, unknown>;

/** Kinds of node that begin with a word that is a keyword only there. */
const DIAWALI_KATA: ReadonlySet<unknown> = new Set([
  "Pilih",
  "LakukanSelama",
  "DeklarasiKelas",
  "KelasEkspresi",
  "PanggilanInduk",
  "Induk",
  "Hasilkan",
]);

export function catatanKosong(): CatatanPohon {
  return {
    wilayahGalat: [],
    posisiArgBernama: new Set(),
    posisiKataKontekstual: new Set(),
    posisiTitikDuaKlausa: new Set(),
    posisiKunciAnggota: new Map(),
  };
}

/** Works without recursion, since the tree of a hostile text may be deeper than the stack allows. */
export function catatPohon(badan: readonly object[]): CatatanPohon {
  const hasil = catatanKosong();
  const tumpukan: (Catatan | unknown[])[] = [[...badan]];
  for (let simpul = tumpukan.pop(); simpul !== undefined; simpul = tumpukan.pop()) {
    if (Array.isArray(simpul)) {
      for (let i = simpul.length - 1; i >= 0; i--) dorong(tumpukan, simpul[i]);
      continue;
    }
    if (simpul.tipe === "Galat") {
      const awal = letak(simpul, "barisAwal", "kolomAwal");
      if (awal) hasil.wilayahGalat.push({ awal, akhir: letak(simpul, "akhirBaris", "akhirKolom") });
      continue;
    }
    catatSimpul(simpul, hasil);
    const sebelum = tumpukan.length;
    for (const kunci in simpul) dorong(tumpukan, simpul[kunci]);
    balik(tumpukan, sebelum);
  }
  return hasil;
}

function catatSimpul(simpul: Catatan, hasil: CatatanPohon): void {
  const { tipe, jenis } = simpul;
  const kataDi = (baris: string, kolom: string): void => {
    const di = letak(simpul, baris, kolom);
    if (di) hasil.posisiKataKontekstual.add(kunciPosisi(di.baris, di.kolom));
  };
  if (tipe !== undefined) {
    if (DIAWALI_KATA.has(tipe)) kataDi("baris", "kolom");
    if (tipe === "UntukDari" || tipe === "UntukDalam") kataDi("kataBaris", "kataKolom");
    if (tipe === "DeklarasiKelas" || tipe === "KelasEkspresi")
      kataDi("turunanBaris", "turunanKolom");
    if (tipe === "Panggilan") catatArgumen(simpul.argumenBernama, hasil);
  }
  if (simpul.pembangkitBaris !== undefined) kataDi("pembangkitBaris", "pembangkitKolom");
  if (jenis === undefined) return;
  kataDi("statisBaris", "statisKolom");
  switch (jenis) {
    case "blokStatis":
      kataDi("baris", "kolom");
      return;
    case "konstruktor":
      kataDi("kunciBaris", "kunciKolom");
      return;
    case "field":
    case "metode":
    case "ambil":
    case "atur": {
      const di = letak(simpul, "kunciBaris", "kunciKolom");
      const tipeKunci = jenis === "metode" ? "method" : "property";
      if (di) hasil.posisiKunciAnggota.set(kunciPosisi(di.baris, di.kolom), tipeKunci);
      return;
    }
    case "kasus":
    case "bawaan": {
      const di = letak(simpul, "titikDuaBaris", "titikDuaKolom");
      if (!di) return;
      kataDi("baris", "kolom");
      hasil.posisiTitikDuaKlausa.add(kunciPosisi(di.baris, di.kolom));
    }
  }
}

function catatArgumen(argumen: unknown, hasil: CatatanPohon): void {
  if (!Array.isArray(argumen)) return;
  for (const { baris, kolom } of argumen) hasil.posisiArgBernama.add(kunciPosisi(baris, kolom));
}

function letak(simpul: Catatan, baris: string, kolom: string): Posisi | null {
  const [b, k] = [simpul[baris], simpul[kolom]];
  return typeof b === "number" && typeof k === "number" ? { baris: b, kolom: k } : null;
}

function dorong(tumpukan: (Catatan | unknown[])[], nilai: unknown): void {
  if (adalahCatatan(nilai)) tumpukan.push(nilai);
}

function adalahCatatan(nilai: unknown): nilai is Catatan {
  return typeof nilai === "object" && nilai !== null;
}

/** Turns round what was pushed last, so that it is taken in the order of the fields. */
function balik(tumpukan: unknown[], dari: number): void {
  for (let i = dari, j = tumpukan.length - 1; i < j; i++, j--) {
    [tumpukan[i], tumpukan[j]] = [tumpukan[j], tumpukan[i]];
  }
}
