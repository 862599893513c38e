// What a name of the program becomes in JavaScript.

import {
  apakahHanyaKlien,
  apakahHanyaServer,
  apakahObjekBawaan,
  daftarAnggotaBawaan,
  namaJsKelas,
} from "../../bahasa/bawaan.ts";
import type { Identifier } from "../simpul.ts";
import { KesalahanGenerator, type Penulis, type RujukanNama } from "./penulis.ts";

export function generateNama(g: Penulis, node: Identifier): string {
  const { nama } = node;
  if (nama === "ini" && g.tabelSimbol?.resolusiUntuk(node)?.asal === "ini") return "this";
  if (apakahInduk(g, node)) return "super";
  if (!apakahObjekBawaan(nama) || !apakahRujukBawaan(g, node)) return namaTarget(g, node, nama);
  const kelas = namaJsKelas(nama);
  if (kelas === undefined) {
    const daftar = daftarAnggotaBawaan(nama).map((anggota) => `${nama}.${anggota}`);
    throw new KesalahanGenerator(
      `"${nama}" adalah objek bawaan dan hanya bisa dipakai lewat anggotanya: ${daftar.join(", ")}.`,
      node.baris,
      node.kolom,
    );
  }
  return namaKelas(g, node, kelas);
}

/** The JavaScript name of a built-in class, function or host object. */
export function namaKelas(g: Penulis, node: Identifier, kelas: string): string {
  pastikanLingkunganBawaan(g, node);
  return namaBawaan(g, node, node.nama, kelas, [kelas]);
}

/** A built-in's JavaScript text, which reads the names in `global`. */
export function namaBawaan(
  g: Penulis,
  node: Identifier,
  bawaan: string,
  kode: string,
  global: readonly string[],
): string {
  const hasil = namaTarget(g, node, kode, true);
  if (hasil === kode) pastikanGlobalTerbuka(g, node, bawaan, global);
  return hasil;
}

/**
 * A variable of the program may hide a JavaScript global that a built-in reads. The built-in would
 * then call into the program's own value, or fail because that variable has none yet.
 */
export function pastikanGlobalTerbuka(
  g: Penulis,
  node: Identifier,
  bawaan: string,
  global: readonly string[],
): void {
  for (const nama of global) {
    const penutup = g.tabelSimbol?.penutupGlobal(node, nama);
    if (!penutup) continue;
    throw new KesalahanGenerator(
      `"${bawaan}" memakai "${nama}" milik JavaScript, tetapi di sini nama itu tertutup oleh "${nama}" yang dideklarasikan di baris ${penutup.baris}. Ganti nama deklarasi itu.`,
      node.baris,
      node.kolom,
    );
  }
}

/** The name to write for a global name; a production build may rename or refuse it. */
export function namaTarget(
  g: Penulis,
  rujukan: RujukanNama,
  namaJs: string,
  bawaan = false,
): string {
  if (!g.profilNama) return namaJs;
  const alasan = g.profilNama.alasan(rujukan, namaJs, bawaan);
  if (alasan) throw new KesalahanGenerator(alasan, rujukan.baris, rujukan.kolom);
  return g.profilNama.target(rujukan, namaJs, bawaan) || namaJs;
}

/** Whether a name means the built-in of that name and not a variable of the program. */
export function apakahRujukBawaan(g: Penulis, node: Identifier): boolean {
  if (g.profilNama?.lokal(node)) return false;
  const asal = g.tabelSimbol?.resolusiUntuk(node)?.asal;
  // Nobody but the program itself, further down, can have taken a built-in its name.
  if (asal === "tidak-terdefinisi" && apakahObjekBawaan(node.nama)) return false;
  return asal !== "user";
}

export function apakahInduk(g: Penulis, node: Identifier): boolean {
  return node.nama === "induk" && g.tabelSimbol?.resolusiUntuk(node)?.asal === "induk";
}

/** Refuses a built-in where its environment does not have it. */
export function pastikanLingkunganBawaan(g: Penulis, { nama, baris, kolom }: Identifier): void {
  if (g.lingkungan === "klien" && apakahHanyaServer(nama)) {
    throw new KesalahanGenerator(
      `"${nama}" hanya tersedia di server (browser tidak punya setImmediate/clearImmediate): di blok klien { } pakai "tunda(fungsi, 0)"`,
      baris,
      kolom,
    );
  }
  if (g.lingkungan === "server" && apakahHanyaKlien(nama)) {
    throw new KesalahanGenerator(
      `"${nama}" hanya tersedia di browser: pakai di dalam blok klien { ... } (Web Storage dan DOM hanya ada di browser; server tidak punya objek ini)`,
      baris,
      kolom,
    );
  }
}
