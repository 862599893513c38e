/** One entry of a completion list before it is fitted to the place where it would go. */

export interface ItemDalam {
  label: string;
  /** One of `JENIS`. */
  kind: number;
  detail: string;
  /** The client sorts by it; the server does not. */
  sortText: string;
  /** Markdown. */
  documentation?: string;
  filterText?: string;
  /** With tab stops and placeholders: "$0", "${1:nama}". */
  insertSnippet?: string;
}

/** The protocol's numbers for the kinds of items. */
export const JENIS = Object.freeze({
  metode: 2,
  fungsi: 3,
  variabel: 6,
  kelas: 7,
  modul: 9,
  properti: 10,
  nilai: 12,
  kataKunci: 14,
  snippet: 15,
  berkas: 17,
  konstanta: 21,
});

/** A lower group comes first, then a lower rank; what follows the key sorts alphabetically. */
export function urutan(kelompok: number, peringkat: number): string {
  return `${kelompok}${String(peringkat).padStart(3, "0")}`;
}

/** The text of a snippet for a client that takes none: placeholders leave their default text. */
export function tanpaPenanda(snippet: string): string {
  return snippet.replace(/\$\{\d+:([^}]*)\}/g, "$1").replace(/\$\{\d+\}|\$\d+/g, "");
}
