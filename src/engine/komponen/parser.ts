/**
 * Component files: a header line `komponen Nama(a, b):`, then html in which `{{ a }}` stands for a
 * parameter and the first `<slot />` for the caller's markup.
 */
import { tanpaContoh } from "../analisis/util/markup.ts";
import { daftarKonflik } from "../inti/tanda-konflik.ts";
import { KesalahanKawung } from "../kesalahan.ts";

export interface DefinisiKomponen {
  nama: string;
  parameter: string[];
  /** The lines after the header, joined by line feeds. */
  badan: string;
  /** The file's line on which the body begins, from 1. */
  barisBadan: number;
}

export interface Interpolasi {
  nama: string;
  /** UTF-16 offset in the body. */
  offset: number;
  panjang: number;
}

export type TitikSisip =
  | ({ jenis: "param" } & Interpolasi)
  | {
      jenis: "slot";
      offset: number;
      panjang: number;
      /** Only the first slot takes the caller's markup. */
      pertama: boolean;
    };

/** Names with their offsets in the header line. */
export interface DeklarasiKomponen {
  nama: string;
  offset: number;
  parameter: { nama: string; offset: number }[];
}

export class KesalahanKomponen extends KesalahanKawung {
  override readonly name = "KesalahanKomponen";
  constructor(pesan: string, baris?: number) {
    super(pesan, { baris });
  }
}

const POLA_KEPALA = /^(\s*komponen\s+)([A-Za-z_][A-Za-z0-9_]*)(\s*\()([^()]*)\)\s*:\s*$/;
const POLA_NAMA = /^[A-Za-z_][A-Za-z0-9_]*$/;
const POLA_TITIK = /\{\{\s*([A-Za-z_][A-Za-z0-9_]*)\s*\}\}|<slot\s*\/>/g;
const NAMA_SLOT = "slot";
/** Lines of a program that visitors would read as text. */
const KODE_HALAMAN: readonly (readonly [pola: RegExp, tempat: string])[] = [
  [
    /^[ \t]*klien[ \t]*\{[ \t]*\r?$/m,
    "Blok klien { } tidak dapat ditulis di komponen: pindahkan ke halaman yang memakai komponen ini, di luar html { }",
  ],
  [
    /^[ \t]*pakai[ \t][^<>\n]*[ \t]dari[ \t]*["'](?:[^"'\n]+\.(?:indo|kwg)|bawaan:\w+)["']/m,
    "'pakai' tidak dapat ditulis di komponen: tulis di halaman yang memakai komponen ini, lalu kirim hasilnya sebagai parameter atau lewat <slot />",
  ],
];

export function parseKomponen(teks: string): DefinisiKomponen {
  const [konflik] = daftarKonflik(teks);
  if (konflik) throw new KesalahanKomponen(konflik.teks, konflik.baris);
  const baris = teks.split(/\r?\n/);
  const kepala = baris.findIndex((isi) => isi.trim() !== "");
  const deklarasi = kepala < 0 ? null : posisiDeklarasi(baris[kepala]);
  const nomor = Math.max(kepala, 0) + 1;
  if (!deklarasi) {
    throw new KesalahanKomponen(
      'Baris pertama berkas komponen harus berupa deklarasi, mis. "komponen Kartu(judul, isi):"',
      nomor,
    );
  }
  const parameter = new Set<string>();
  for (const { nama } of deklarasi.parameter) {
    if (!POLA_NAMA.test(nama)) {
      throw new KesalahanKomponen(`Nama parameter "${nama}" tidak sah`, nomor);
    }
    if (nama === NAMA_SLOT) {
      throw new KesalahanKomponen(
        'Parameter tidak boleh bernama "slot": isi dari pemanggil masuk lewat <slot />',
        nomor,
      );
    }
    if (parameter.has(nama)) {
      throw new KesalahanKomponen(`Parameter "${nama}" ditulis lebih dari sekali`, nomor);
    }
    parameter.add(nama);
  }
  const badan = baris.slice(kepala + 1).join("\n");
  tolakKodeHalaman(badan, nomor + 1);
  return { nama: deklarasi.nama, parameter: [...parameter], badan, barisBadan: nomor + 1 };
}

function tolakKodeHalaman(badan: string, barisBadan: number): void {
  const markup = tanpaContoh(badan);
  for (const [pola, pesan] of KODE_HALAMAN) {
    const letak = markup.search(pola);
    if (letak < 0) continue;
    throw new KesalahanKomponen(pesan, barisBadan + markup.slice(0, letak).split("\n").length - 1);
  }
}

/** Null when the line is no header. The names are as written, also wrong ones. */
export function posisiDeklarasi(baris: string): DeklarasiKomponen | null {
  const cocok = POLA_KEPALA.exec(baris);
  if (!cocok) return null;
  const [, awalan, nama, buka, isi] = cocok;
  const parameter: DeklarasiKomponen["parameter"] = [];
  let offset = awalan.length + nama.length + buka.length;
  if (isi.trim() !== "") {
    for (const bagian of isi.split(",")) {
      const lewat = bagian.length - bagian.trimStart().length;
      parameter.push({ nama: bagian.trim(), offset: offset + lewat });
      offset += bagian.length + 1;
    }
  }
  return { nama, offset: awalan.length, parameter };
}

export function cariInterpolasi(badan: string): Interpolasi[] {
  return cariTitikSisip(badan).flatMap((titik) =>
    titik.jenis === "param"
      ? [{ nama: titik.nama, offset: titik.offset, panjang: titik.panjang }]
      : [],
  );
}

/** Parameter uses and slots in the order of the text. */
export function cariTitikSisip(badan: string): TitikSisip[] {
  let adaSlot = false;
  return Array.from(badan.matchAll(POLA_TITIK), (cocok): TitikSisip => {
    const letak = { offset: cocok.index, panjang: cocok[0].length };
    if (cocok[1] !== undefined) return { jenis: "param", nama: cocok[1], ...letak };
    const pertama = !adaSlot;
    adaSlot = true;
    return { jenis: "slot", ...letak, pertama };
  });
}
