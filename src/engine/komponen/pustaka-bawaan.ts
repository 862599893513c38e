/** The standard library: a folder of Kawung files that programs import as "bawaan:{nama}". */
import { existsSync, readdirSync } from "node:fs";
import { join } from "node:path";

const AWALAN = "bawaan:";
const POLA_NAMA = /^[a-z][a-z0-9_]{0,39}$/;
const AKHIRAN = ".indo";
const FOLDER_BAWAAN = join(__dirname, "..", "pustaka-bawaan");

export function adalahBawaan(rel: string): boolean {
  return rel.startsWith(AWALAN);
}

/** Whether a file takes something over from the project's own libraries. */
export function mengimporProyek(daftar: readonly { path: string }[]): boolean {
  return daftar.some(({ path }) => !adalahBawaan(path));
}

export function namaBawaan(rel: string): string | null {
  const nama = rel.slice(AWALAN.length);
  return adalahBawaan(rel) && POLA_NAMA.test(nama) ? nama : null;
}

/** The file of a library, or null when there is none. */
export function berkasBawaan(nama: string): string | null {
  const berkas = join(FOLDER_BAWAAN, nama + AKHIRAN);
  return POLA_NAMA.test(nama) && existsSync(berkas) ? berkas : null;
}

export function daftarBawaan(): string[] {
  try {
    return readdirSync(FOLDER_BAWAAN)
      .filter((berkas) => berkas.endsWith(AKHIRAN))
      .map((berkas) => berkas.slice(0, -AKHIRAN.length))
      .filter((nama) => POLA_NAMA.test(nama))
      .sort();
  } catch {
    return [];
  }
}

export function galatBawaanTidakAda(rel: string): Error {
  const tersedia = daftarBawaan().map((nama) => AWALAN + nama);
  const daftar = tersedia.length > 0 ? tersedia.join(", ") : "tidak ada";
  const galat = new Error(`Pustaka bawaan "${rel}" tidak ada (tersedia: ${daftar})`);
  return Object.assign(galat, { code: "BAWAAN_TIDAK_ADA" });
}
