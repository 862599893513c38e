/** What a line was meant to be that names a library as other languages do, or nearly as Kawung does. */
import type { Suntingan } from "../kesalahan.ts";
import { adalahBawaan, berkasBawaan } from "./pustaka-bawaan.ts";

const KATA = "pakai|import|impor|gunakan|ambil|use|using";
const POLA_IMPOR = new RegExp(
  `^(\\s*)(?:${KATA})\\s*\\{?\\s*([A-Za-z_][\\w\\s,]*?)\\s*\\}?\\s*\\b(?:dari|from)\\s*["'“”]?([^\\s"'“”;]+)["'“”]?\\s*;?\\s*$`,
);
const POLA_TANPA_NAMA = /^\s*(?:pakai|impor|include|require|import\s*\(?)\s*["']([^"']+)["']/;

export interface ImporSeharusnya {
  tulisan: string;
  perbaikan: readonly Suntingan[];
}

/** `nomor` is the line's own, from 1. */
export function imporSeharusnya(baris: string, nomor: number): ImporSeharusnya | null {
  const cocok = POLA_IMPOR.exec(baris);
  if (!cocok || /\bsebagai\b/.test(cocok[2])) return null;
  const [, indentasi, daftar, jalur] = cocok;
  const nama = daftar.split(/[\s,]+/).filter(Boolean);
  const lengkap = adalahBawaan(jalur) || jalur.endsWith(".indo") ? jalur : jalurLengkap(jalur);
  const tulisan = jalur.endsWith(".kwg")
    ? `pakai ${nama[0]} dari "${jalur}";`
    : `pakai { ${nama.join(", ")} } dari "${lengkap}";`;
  const kolom = indentasi.length + 1;
  const akhirKolom = baris.trimEnd().length + 1;
  const perbaikan = [{ baris: nomor, kolom, akhirBaris: nomor, akhirKolom, teks: tulisan }];
  return { tulisan, perbaikan };
}

/** `dari "angka"` and `dari "bawaan/angka"` mean the standard library. */
function jalurLengkap(jalur: string): string {
  const nama = jalur.replace(/^bawaan\W*/, "");
  return berkasBawaan(nama) ? `bawaan:${nama}` : `${jalur.replace(/\W?indo$/, "")}.indo`;
}

/**
 * The path of a library that a line names without saying what it takes from it. With parentheses it would
 * call a function, which the program may have.
 */
export function pustakaTanpaNama(baris: string): string | null {
  return POLA_TANPA_NAMA.exec(baris)?.[1] ?? null;
}
