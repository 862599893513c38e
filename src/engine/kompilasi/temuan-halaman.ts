/**
 * Server code and client blocks are compiled each on their own. What is found in one of them is judged here
 * once more, with the whole page before the eyes.
 */

import { peristiwaDikirim } from "../analisis/aturan/peristiwa-tak-dikenal.ts";
import type { Temuan } from "../analisis/index.ts";
import { type SkripHalaman, skripHalaman } from "../analisis/util/markup.ts";
import type { TabelSimbol } from "../inti/simbol.ts";
import { simpulBerjenis } from "../inti/telusur.ts";
import { mengimporProyek } from "../komponen/pustaka-bawaan.ts";
import { cariSaran } from "../util/jarak-edit.ts";
import { temuanAtribut } from "./atribut-klien.ts";
import type { BlokKlienTerkompilasi } from "./klien.ts";
import { temuanPeramban } from "./nama-peramban.ts";
import { type TandaElemen, tandaElemen, temuanPemilih } from "./pemilih-klien.ts";

type Blok = Pick<BlokKlienTerkompilasi, "peringatan" | "tabel" | "pustaka">;

/** What the browser knows besides the names of a block. */
interface Jendela {
  halaman: TabelSimbol;
  blok: readonly Blok[];
  skrip: SkripHalaman;
  elemen: TandaElemen;
  /** The names that client blocks give to the window: everything on the page sees them. */
  milik: ReadonlySet<string>;
}

const NAMA_JENDELA: ReadonlySet<string> = new Set(["jendela", "window", "globalThis", "self"]);

export function temuanKlien(blok: readonly Blok[], halaman: TabelSimbol): Temuan[] {
  if (blok.length === 0) return [];
  const jendela: Jendela = {
    halaman,
    blok,
    skrip: skripHalaman(halaman.ast),
    elemen: tandaElemen(halaman.ast),
    milik: new Set(blok.flatMap(({ tabel }) => milikJendela(tabel))),
  };
  const atribut = (nama: string): boolean =>
    jendela.milik.has(nama) || jendela.skrip.berkas || jendela.skrip.kata.has(nama);
  return blok.flatMap(({ peringatan, tabel }) => [
    ...peringatan.flatMap((satu) => tinjau(satu, jendela)),
    ...temuanPeramban(tabel, halaman),
    ...temuanPemilih(tabel.ast, jendela.elemen),
    ...temuanAtribut(tabel, halaman.ast).filter(({ nama }) => !atribut(nama)),
  ]);
}

/** The server code's findings; a name that only its client blocks declare is no text without quotes. */
export function temuanServer(temuan: readonly Temuan[], klien: readonly Blok[]): Temuan[] {
  return temuan.map((satu) => {
    const { jenis, nama } = satu;
    const diKlien = klien.some(({ tabel }) => tabel.scopeGlobal.deklarasi.has(nama));
    if (jenis !== "identifier-tak-dikenal" || !diKlien) return satu;
    const pesan = `"${nama}" hanya ada di blok klien, yang baru berjalan di browser. Tampilkan dari sana, mis. pilih("#hasil").teks = …;`;
    return { ...satu, pesan, saran: null, perbaikan: undefined };
  });
}

function tinjau(temuan: Temuan, { halaman, blok, skrip, elemen, milik }: Jendela): Temuan[] {
  const { jenis, nama } = temuan;
  if (jenis === "peristiwa-tak-dikenal") {
    const dikirim = skrip.kata.has(nama) || blok.some((satu) => dapatMengirim(satu, nama));
    return dikirim ? [] : [temuan];
  }
  if (jenis !== "identifier-tak-dikenal") return [temuan];
  // An element's id is a variable of the window, too.
  if (milik.has(nama) || skrip.kata.has(nama) || elemen.get(nama) === "#") return [];
  const lain = (pesan: string) => [{ ...temuan, pesan, saran: null, perbaikan: undefined }];
  if (halaman.scopeGlobal.deklarasi.has(nama)) {
    return lain(
      `"${nama}" dideklarasikan di kode server, yang tidak terlihat dari blok klien. Kirim nilainya lewat atribut data-* di html, atau impor pustakanya di dalam blok`,
    );
  }
  if (blok.some(({ tabel }) => tabel.scopeGlobal.deklarasi.has(nama))) {
    return lain(
      `"${nama}" ada di blok klien lain, yang tidak terlihat dari blok ini. Tulis keduanya di satu blok`,
    );
  }
  // A script in a file of its own may declare it, and the markup of a component may load one.
  const { deklarasi } = halaman.scopeGlobal;
  const berkas = skrip.berkas || [...deklarasi.values()].some((info) => info.jenis === "komponen");
  const salahTulis = temuan.perbaikan ?? cariSaran(nama, [...deklarasi.keys()]);
  return berkas && !salahTulis ? [] : [temuan];
}

/** A library of the project's own may send events under any name. */
function dapatMengirim({ tabel, pustaka }: Blok, peristiwa: string): boolean {
  return mengimporProyek(pustaka) || peristiwaDikirim(tabel).has(peristiwa);
}

/** `jendela.tambah = tambah;` */
function milikJendela({ ast }: TabelSimbol): string[] {
  return simpulBerjenis(ast, "Assignment").flatMap((simpul) => {
    if (!("target" in simpul) || simpul.target.tipe !== "AksesAnggota") return [];
    const { objek, properti } = simpul.target;
    return objek.tipe === "Identifier" && NAMA_JENDELA.has(objek.nama) ? [properti] : [];
  });
}
