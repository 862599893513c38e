/** The keys that a phone's keyboard lacks for working on whole lines and words. */

import { commentTokenFor } from "../text/comments.ts";
import {
  adjustNumber,
  collapseBlankLines,
  dedupeLines,
  deleteLines,
  duplicateLines,
  type EditResult,
  indentLines,
  insertLine,
  joinLines,
  moveLines,
  removeBlankLines,
  reverseLines,
  sortLines,
  type TextSelection,
  toggleComment,
  transformCase,
  trimTrailingWhitespace,
} from "../text/line-commands.ts";

export interface LineKey {
  readonly caption: string;
  /** What a screen reader says. */
  readonly label: string;
  readonly hint?: string;
  /** Null when the command does not apply; then nothing changes. */
  readonly edit: (text: string, selection: TextSelection) => EditResult | null;
}

const LINE_KEYS: readonly LineKey[] = [
  {
    caption: "⇤",
    label: "Kurangi indentasi",
    hint: "Menggeser baris atau blok terpilih satu tingkat ke kiri",
    edit: (text, selection) => indentLines(text, selection, -1),
  },
  {
    caption: "⧉",
    label: "Duplikat baris",
    hint: "Menyalin baris atau blok terpilih ke bawahnya",
    edit: duplicateLines,
  },
  {
    caption: "↑",
    label: "Pindah baris ke atas",
    edit: (text, selection) => moveLines(text, selection, -1),
  },
  {
    caption: "↓",
    label: "Pindah baris ke bawah",
    edit: (text, selection) => moveLines(text, selection, 1),
  },
  {
    caption: "⌦",
    label: "Hapus baris",
    hint: "Menghapus baris atau blok terpilih seluruhnya",
    edit: deleteLines,
  },
  {
    caption: "↵↑",
    label: "Sisip baris kosong di atas",
    hint: "Menambah baris kosong di atas baris atau blok terpilih dan memindahkan kursor ke sana",
    edit: (text, selection) => insertLine(text, selection, -1),
  },
  {
    caption: "↵↓",
    label: "Sisip baris kosong di bawah",
    hint: "Menambah baris kosong di bawah baris atau blok terpilih dan memindahkan kursor ke sana",
    edit: (text, selection) => insertLine(text, selection, 1),
  },
  {
    caption: "⤴",
    label: "Gabung baris",
    hint: "Menggabung baris kursor dengan baris berikutnya, atau semua baris blok terpilih, menjadi satu baris",
    edit: joinLines,
  },
  {
    caption: "A↓",
    label: "Urutkan baris",
    hint: "Mengurutkan baris blok terpilih naik; pilih beberapa baris dulu",
    edit: (text, selection) => sortLines(text, selection),
  },
  {
    caption: "A↑",
    label: "Urutkan baris turun",
    hint: "Mengurutkan baris blok terpilih turun; pilih beberapa baris dulu",
    edit: (text, selection) => sortLines(text, selection, -1),
  },
  {
    caption: "AB",
    label: "Huruf besar",
    hint: "Mengubah seleksi atau kata di kursor menjadi huruf besar semua",
    edit: (text, selection) => transformCase(text, selection, "upper"),
  },
  {
    caption: "ab",
    label: "Huruf kecil",
    hint: "Mengubah seleksi atau kata di kursor menjadi huruf kecil semua",
    edit: (text, selection) => transformCase(text, selection, "lower"),
  },
  {
    caption: "Ab",
    label: "Huruf judul",
    hint: "Mengapitalkan awal tiap kata pada seleksi atau kata di kursor",
    edit: (text, selection) => transformCase(text, selection, "title"),
  },
  {
    caption: "⇅",
    label: "Balik urutan baris",
    hint: "Membalik urutan baris blok terpilih; pilih beberapa baris dulu",
    edit: reverseLines,
  },
  {
    caption: "≠",
    label: "Hapus baris duplikat",
    hint: "Menghapus baris yang berulang di blok terpilih, kemunculan pertama dipertahankan",
    edit: dedupeLines,
  },
  {
    caption: "⌫␣",
    label: "Pangkas spasi ekor",
    hint: "Menghapus spasi dan tab di akhir baris kursor atau blok terpilih",
    edit: trimTrailingWhitespace,
  },
  {
    caption: "∅",
    label: "Hapus baris kosong",
    hint: "Menghapus semua baris kosong di blok terpilih; pilih beberapa baris dulu",
    edit: removeBlankLines,
  },
  {
    caption: "≣",
    label: "Rapikan baris kosong beruntun",
    hint: "Meringkas baris kosong beruntun di blok terpilih menjadi satu",
    edit: collapseBlankLines,
  },
  {
    caption: "+1",
    label: "Naikkan angka",
    hint: "Menambah satu pada angka di kursor",
    edit: (text, selection) => adjustNumber(text, selection, 1),
  },
  {
    caption: "−1",
    label: "Turunkan angka",
    hint: "Mengurangi satu pada angka di kursor",
    edit: (text, selection) => adjustNumber(text, selection, -1),
  },
];

/** The last key, which comments out, is missing where the language has no comments. */
export function lineKeysFor(language: string): readonly LineKey[] {
  const token = commentTokenFor(language);
  if (!token) return LINE_KEYS;
  const comment: LineKey = {
    caption: token.open,
    label: "Komentar baris",
    hint: "Memasang atau melepas komentar pada baris atau blok terpilih",
    edit: (text, selection) => toggleComment(text, selection, token),
  };
  return [...LINE_KEYS, comment];
}
