/** What a client block hears that goes on with an element which its page does not have, or listens to none. */
import { bacaOpsi, type NamaOpsi } from "./baca-opsi.ts";
import { tanpaMetodeKlien } from "./metode-hilang.ts";

declare const document: { querySelector(pemilih: string): unknown };

export const SIFAT_DIPERIKSA: readonly string[] = ["teks", "nilai", "isi_html", "dicentang"];

const OPSI_PENDENGAR: NamaOpsi = new Map([
  ["pasif", "passive"],
  ["sekali", "once"],
  ["tangkap", "capture"],
  ["passive", "passive"],
  ["once", "once"],
  ["capture", "capture"],
]);

/**
 * `nilai` is what was found for `pemilih`. `anggota` is wanted of it next: one of `SIFAT_DIPERIKSA`, or a method
 * without an Indonesian name.
 */
export function elemen(nilai: unknown, pemilih: unknown, anggota?: string): unknown {
  if (nilai === null) {
    throw new Error(`Elemen "${pemilih}" tidak ditemukan di halaman ini${saranPemilih(pemilih)}`);
  }
  if (anggota !== undefined) periksaAnggota(Object(nilai), anggota);
  return nilai;
}

/**
 * An input field has no text inside it, other elements have no value, and a list has neither: browsers give
 * nothing there, and take anything.
 */
function periksaAnggota(nilai: Record<string, unknown>, anggota: string): void {
  if (!SIFAT_DIPERIKSA.includes(anggota)) {
    if (typeof nilai[anggota] !== "function") tanpaMetodeKlien(nilai, anggota);
  } else if (Array.isArray(nilai)) {
    const contoh = `pilih_semua(...).untuk_setiap(e => { e.${anggota} = ...; })`;
    throw new Error(`Daftar elemen tidak punya .${anggota}, tetapi setiap elemennya: ${contoh}`);
  } else if (anggota === "teks" && nilai.localName === "input") {
    throw new Error("Isi sebuah <input> dibaca dan diubah dengan .nilai, bukan dengan .teks");
  } else if (anggota === "nilai" && !("value" in nilai || "nilai" in nilai)) {
    throw new Error(`<${nilai.localName}> tidak punya .nilai: tulisan di dalamnya adalah .teks`);
  }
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
      "Di sini harus ada satu elemen, bukan daftar. Untuk semuanya tulis pilih_semua(...).untuk_setiap(e => dengarkan(e, ...))",
    );
  }
  throw new Error(`Elemen untuk peristiwa ini tidak ada. Tulis mis. ${contoh}`);
}

/** Refuses a listener that the browser would take, and never call. */
export function pendengar(elemen: unknown, jenis: unknown, penangan: unknown): void {
  const contoh = 'dengarkan(pilih("#tombol"), "click", tambah)';
  if (typeof jenis !== "string") {
    throw new Error(`Urutannya elemen, nama peristiwa, lalu fungsi, mis. ${contoh}`);
  }
  sasaran(elemen, contoh);
  if (typeof penangan === "function") return;
  throw new Error(`Yang dijalankan di sini harus fungsi. Tulis namanya tanpa "()", mis. ${contoh}`);
}

/** For the browser. */
export function opsiPendengar(opsi: unknown): Record<string, unknown> {
  return bacaOpsi(opsi, OPSI_PENDENGAR, 'dengarkan(tombol, "click", tambah, { sekali: benar })');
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
