/** What the nodes of a syntax tree say about single words of the text. */

import type { AnggotaKelas, Galat, KlausaPilih, Posisi, Program } from "../../inti/simpul.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import { banding, kunciPosisi } from "./posisi.ts";

/** The part of the text that a statement with a syntax error takes up. */
export interface WilayahGalat {
  awal: Posisi;
  /** Null when it runs to the end of the text. */
  akhir: Posisi | null;
}

/** The sets and the map hold positions as `kunciPosisi` writes them. */
export interface CatatanPohon {
  /** In the order of the text; none overlaps another. */
  wilayahGalat: WilayahGalat[];
  posisiArgBernama: Set<string>;
  /** Words that are keywords only where they stand. */
  posisiKataKontekstual: Set<string>;
  /** Colons behind `kasus …` and `bawaan`. */
  posisiTitikDuaKlausa: Set<string>;
  /** Names of class members. */
  posisiKunciAnggota: Map<string, "method" | "property">;
}

/** Kinds of node that begin with a word that is a keyword only there. */
const DIAWALI_KATA = [
  "Pilih",
  "LakukanSelama",
  "DeklarasiKelas",
  "KelasEkspresi",
  "PanggilanInduk",
  "Induk",
  "Hasilkan",
] as const;

export function catatPohon(program: Program): CatatanPohon {
  const hasil: CatatanPohon = {
    wilayahGalat: simpulBerjenis(program, "Galat")
      .map(wilayahDari)
      .sort((a, b) => banding(a.awal, b.awal)),
    posisiArgBernama: new Set(),
    posisiKataKontekstual: new Set(),
    posisiTitikDuaKlausa: new Set(),
    posisiKunciAnggota: new Map(),
  };
  const kata = (baris: number | undefined, kolom: number | undefined): void => {
    if (baris !== undefined && kolom !== undefined) {
      hasil.posisiKataKontekstual.add(kunciPosisi(baris, kolom));
    }
  };

  for (const jenis of DIAWALI_KATA) {
    for (const { baris, kolom } of simpulBerjenis(program, jenis)) kata(baris, kolom);
  }
  for (const jenis of ["UntukDari", "UntukDalam"] as const) {
    for (const { kataBaris, kataKolom } of simpulBerjenis(program, jenis)) {
      kata(kataBaris, kataKolom);
    }
  }
  for (const jenis of ["DeklarasiFungsi", "FungsiEkspresi"] as const) {
    for (const fungsi of simpulBerjenis(program, jenis)) {
      kata(fungsi.pembangkitBaris, fungsi.pembangkitKolom);
    }
  }
  for (const { properti } of simpulBerjenis(program, "Objek")) {
    for (const satu of properti) {
      if ("pembangkitBaris" in satu) kata(satu.pembangkitBaris, satu.pembangkitKolom);
    }
  }
  for (const jenis of ["DeklarasiKelas", "KelasEkspresi"] as const) {
    for (const { turunanBaris, turunanKolom, anggota } of simpulBerjenis(program, jenis)) {
      kata(turunanBaris, turunanKolom);
      for (const satu of anggota) catatAnggota(satu, hasil, kata);
    }
  }
  for (const { klausa } of simpulBerjenis(program, "Pilih")) {
    for (const satu of klausa) catatKlausa(satu, hasil, kata);
  }
  for (const { argumenBernama } of simpulBerjenis(program, "Panggilan")) {
    for (const { baris, kolom } of argumenBernama) {
      hasil.posisiArgBernama.add(kunciPosisi(baris, kolom));
    }
  }
  return hasil;
}

function wilayahDari({ barisAwal, kolomAwal, akhirBaris, akhirKolom }: Galat): WilayahGalat {
  const terbuka = akhirBaris === null || akhirKolom === null;
  return {
    awal: { baris: barisAwal, kolom: kolomAwal },
    akhir: terbuka ? null : { baris: akhirBaris, kolom: akhirKolom },
  };
}

type CatatKata = (baris: number | undefined, kolom: number | undefined) => void;

function catatAnggota(anggota: AnggotaKelas, hasil: CatatanPohon, kata: CatatKata): void {
  if ("pembangkitBaris" in anggota) kata(anggota.pembangkitBaris, anggota.pembangkitKolom);
  if ("statisBaris" in anggota) kata(anggota.statisBaris, anggota.statisKolom);
  switch (anggota.jenis) {
    case "blokStatis":
      kata(anggota.baris, anggota.kolom);
      return;
    case "konstruktor":
      kata(anggota.kunciBaris, anggota.kunciKolom);
      return;
    case "galat":
      return;
    default:
      hasil.posisiKunciAnggota.set(
        kunciPosisi(anggota.kunciBaris, anggota.kunciKolom),
        anggota.jenis === "metode" ? "method" : "property",
      );
  }
}

function catatKlausa(klausa: KlausaPilih, hasil: CatatanPohon, kata: CatatKata): void {
  const { baris, kolom, titikDuaBaris, titikDuaKolom } = klausa;
  kata(baris, kolom);
  hasil.posisiTitikDuaKlausa.add(kunciPosisi(titikDuaBaris, titikDuaKolom));
}
