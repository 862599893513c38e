/** What a client block hears that goes on with an element which its page does not have. */

import { tanpaMetodeKlien } from "./metode-hilang.ts";

declare const document: { querySelector(pemilih: string): unknown };

/** `nilai` is what was found for `pemilih`; `metode` is to be called on it next. */
export function elemen(nilai: unknown, pemilih: unknown, metode?: string): unknown {
  if (nilai !== null) {
    if (metode !== undefined && typeof Object(nilai)[metode] !== "function") {
      tanpaMetodeKlien(nilai, metode);
    }
    return nilai;
  }
  throw new Error(`Elemen "${pemilih}" tidak ditemukan di halaman ini${saranPemilih(pemilih)}`);
}

/** Refuses what no event can come from. `contoh` is the call as it would be right. */
export function sasaran(nilai: unknown, contoh: string): void {
  if (typeof Object(nilai).addEventListener === "function") return;
  if (typeof nilai === "string") {
    throw new Error(
      `"${nilai}" adalah teks, bukan elemen. Tulis pilih("${nilai}"), mis. ${contoh}`,
    );
  }
  if (typeof Object(nilai).length === "number") {
    throw new Error(
      "Di sini diharapkan satu elemen, bukan daftar. Untuk semuanya tulis pilih_semua(...).untuk_setiap(e => dengarkan(e, ...))",
    );
  }
  throw new Error(`Elemen untuk peristiwa ini tidak ada. Tulis mis. ${contoh}`);
}

/** Browsers take anything for a handler, and never call what is none. */
export function penangan(nilai: unknown): void {
  if (typeof nilai === "function") return;
  throw new Error(
    'Yang dijalankan di sini harus sebuah fungsi. Tulis namanya tanpa "()", mis. dengarkan(tombol, "click", tambah)',
  );
}

/** `pilih("beli")` looks for a tag of that name; its author mostly means an id or a class. */
function saranPemilih(pemilih: unknown): string {
  if (typeof pemilih !== "string" || !/^[\w-]+$/.test(pemilih)) return "";
  const maksud = ["#", "."].map((tanda) => tanda + pemilih).find(ada);
  return maksud === undefined ? "" : `. Maksud Anda "${maksud}"?`;
}

function ada(pemilih: string): boolean {
  try {
    return document.querySelector(pemilih) !== null;
  } catch {
    return false;
  }
}
