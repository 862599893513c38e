/**
 * Reading project files without leaving the project: every path is resolved to where it really
 * leads, symbolic links included, before anything is opened.
 */
import { lstatSync, readFileSync, realpathSync, statSync } from "node:fs";
import { basename, dirname, join, resolve, sep } from "node:path";
import { KesalahanKawung } from "../kesalahan.ts";
import { dekodeTeks, KesalahanBerkas } from "./berkas-teks.ts";

export interface OpsiJalur {
  /** What the path is for; begins the message of every refusal. */
  untuk?: string;
  namaRoot?: string;
}

export class KesalahanJalur extends KesalahanKawung {
  override readonly name = "KesalahanJalur";
}

export interface OpsiBaca {
  untuk?: string;
  maksByte?: number;
  /** False for settings: a sign in them that cannot be read must not keep a published site from starting. */
  ketat?: boolean;
}

/** The largest text that the engine works on: in bytes of a file, in UTF-16 units of an open one. */
export const MAKS_TEKS = 8_388_608;

/** The canonical absolute path. A file that does not exist (yet) is no failure. */
export function pastikanDiDalamRoot(
  root: string,
  jalur: string,
  { untuk = "path", namaRoot = "root proyek" }: OpsiJalur = {},
): string {
  if (typeof jalur !== "string" || jalur === "") {
    throw new KesalahanJalur(`${untuk} kosong atau bukan teks`);
  }
  const tertulis = JSON.stringify(jalur);
  if (jalur.includes("\0")) throw new KesalahanJalur(`${untuk} ${tertulis} memuat karakter NUL`);
  const pesanKeluar = `${untuk} ${tertulis} keluar dari ${namaRoot}`;
  const mutlak = resolve(root, jalur);
  if (!berada(resolve(root), mutlak)) throw new KesalahanJalur(pesanKeluar);
  const kanonik = kanonikkan(mutlak);
  if (kanonik === null || !berada(kanonikkan(resolve(root)) ?? resolve(root), kanonik)) {
    throw new KesalahanJalur(`${pesanKeluar} (melalui symlink)`);
  }
  return kanonik;
}

export function bacaFileAmanDalamRoot(
  root: string,
  jalur: string,
  { untuk = "path", maksByte = MAKS_TEKS, ketat = true }: OpsiBaca = {},
): { isi: string; kanonik: string } {
  const kanonik = pastikanDiDalamRoot(root, jalur, { untuk });
  const status = statSync(kanonik);
  if (!status.isFile()) throw new KesalahanBerkas(`${untuk} bukan file biasa`, "BUKAN_BERKAS");
  if (status.size > maksByte) {
    throw new KesalahanBerkas(
      `${untuk} terlalu besar (${status.size} byte, batas ${maksByte})`,
      "TERLALU_BESAR",
    );
  }
  const isi = readFileSync(kanonik, "utf8");
  if (ketat && mungkinBukanTeks(isi, status.size)) dekodeTeks(readFileSync(kanonik));
  return { isi: tanpaBom(isi), kanonik };
}

/** Node.js puts a sign in the place of what it cannot read, and the app reads such a file byte by byte. */
function mungkinBukanTeks(isi: string, ukuran: number): boolean {
  return isi.includes("\uFFFD") || (isi.length === ukuran && /[^\0-\x7f]/.test(isi));
}

/** Some editors put this mark in front of a text; it is no part of it. */
export function tanpaBom(teks: string): string {
  return teks.startsWith("\uFEFF") ? teks.slice(1) : teks;
}

/** With a blank in its place: so all columns of the first line stay as the file has them. */
export function kosongkanBom(teks: string): string {
  return teks.startsWith("\uFEFF") ? ` ${teks.slice(1)}` : teks;
}

function berada(folder: string, jalur: string): boolean {
  const awalan = folder.endsWith(sep) ? folder : folder + sep;
  return jalur === folder || jalur.startsWith(awalan);
}

/**
 * Resolves the part of the path that exists and keeps the rest. Null for a link that leads
 * nowhere: a file made through it could lie anywhere.
 */
function kanonikkan(mutlak: string): string | null {
  const sisa: string[] = [];
  for (let ada = mutlak; ; ada = dirname(ada)) {
    try {
      return join(realpathSync.native(ada), ...sisa);
    } catch (galat) {
      if (lstatSync(ada, { throwIfNoEntry: false })?.isSymbolicLink()) return null;
      if (ada === dirname(ada)) throw galat;
      sisa.unshift(basename(ada));
    }
  }
}
