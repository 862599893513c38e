/** Library imports of scripts, and what the libraries export. */
import type { ImporPustaka } from "../komponen/pustaka.ts";
import type { Dokumen } from "./dokumen.ts";
import type { OpsiProyek } from "./proyek.ts";

export interface TemuanPustaka {
  baris: number;
  kolom: number;
  pesan: string;
}

/** `baris` are the lines of the text without carriage returns at their ends. */
export function diagnostikPustaka(
  _dokumen: Dokumen,
  _daftar: readonly ImporPustaka[],
  _baris: readonly string[],
  _opsi: OpsiProyek,
): TemuanPustaka[] {
  return [];
}
