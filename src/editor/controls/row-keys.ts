/** The keys of the key row, in its order: signs that a phone's keyboard hides, then work on whole lines and words. */
import type { EditorCore } from "../editor-core.ts";
import { commentTokenFor } from "../text/comments.ts";
import {
  adjustNumber,
  collapseBlankLines,
  dedupeLines,
  insertLine,
  joinLines,
  removeBlankLines,
  reverseLines,
  sortLines,
  transformCase,
  trimTrailingWhitespace,
} from "../text/line-commands.ts";
import { pressTab } from "../text-keys.ts";
import { pressInsertKey } from "../typing.ts";
import { comment, duplicate, lineEdit, moveDown, moveUp, outdent, remove } from "./line-actions.ts";

export interface RowKey {
  readonly caption: string;
  /** What a screen reader says. */
  readonly label: string;
  readonly hint?: string;
  readonly press: (editor: EditorCore) => void;
}

const INSERTED_SIGNS = "{}()[]\"';=.:<>/$";

/** What a keyboard has itself. */
const WRITING_KEYS: readonly RowKey[] = [
  { caption: "⇥", label: "Sisipkan indentasi", press: pressTab },
  ...[...INSERTED_SIGNS].map((sign) => ({
    caption: sign,
    label: `Sisipkan ${sign}`,
    press: (editor: EditorCore) => pressInsertKey(editor, sign),
  })),
];

const LINE_KEYS: readonly RowKey[] = [
  {
    caption: "⇤",
    label: "Kurangi indentasi",
    hint: "Menggeser baris atau blok terpilih satu tingkat ke kiri",
    press: outdent,
  },
  {
    caption: "⧉",
    label: "Duplikat baris",
    hint: "Menyalin baris atau blok terpilih ke bawahnya",
    press: duplicate,
  },
  {
    caption: "↑",
    label: "Pindah baris ke atas",
    press: moveUp,
  },
  {
    caption: "↓",
    label: "Pindah baris ke bawah",
    press: moveDown,
  },
  {
    caption: "⌦",
    label: "Hapus baris",
    hint: "Menghapus baris atau blok terpilih seluruhnya",
    press: remove,
  },
  {
    caption: "↵↑",
    label: "Sisip baris kosong di atas",
    hint: "Menambah baris kosong di atas baris atau blok terpilih dan memindahkan kursor ke sana",
    press: lineEdit((text, selection) => insertLine(text, selection, -1)),
  },
  {
    caption: "↵↓",
    label: "Sisip baris kosong di bawah",
    hint: "Menambah baris kosong di bawah baris atau blok terpilih dan memindahkan kursor ke sana",
    press: lineEdit((text, selection) => insertLine(text, selection, 1)),
  },
  {
    caption: "⤴",
    label: "Gabung baris",
    hint: "Menggabung baris kursor dengan baris berikutnya, atau semua baris blok terpilih, menjadi satu baris",
    press: lineEdit(joinLines),
  },
  {
    caption: "A↓",
    label: "Urutkan baris",
    hint: "Mengurutkan baris blok terpilih naik; pilih beberapa baris dulu",
    press: lineEdit((text, selection) => sortLines(text, selection)),
  },
  {
    caption: "A↑",
    label: "Urutkan baris turun",
    hint: "Mengurutkan baris blok terpilih turun; pilih beberapa baris dulu",
    press: lineEdit((text, selection) => sortLines(text, selection, -1)),
  },
  {
    caption: "AB",
    label: "Huruf besar",
    hint: "Mengubah seleksi atau kata di kursor menjadi huruf besar semua",
    press: lineEdit((text, selection) => transformCase(text, selection, "upper")),
  },
  {
    caption: "ab",
    label: "Huruf kecil",
    hint: "Mengubah seleksi atau kata di kursor menjadi huruf kecil semua",
    press: lineEdit((text, selection) => transformCase(text, selection, "lower")),
  },
  {
    caption: "Ab",
    label: "Huruf judul",
    hint: "Mengapitalkan awal tiap kata pada seleksi atau kata di kursor",
    press: lineEdit((text, selection) => transformCase(text, selection, "title")),
  },
  {
    caption: "⇅",
    label: "Balik urutan baris",
    hint: "Membalik urutan baris blok terpilih; pilih beberapa baris dulu",
    press: lineEdit(reverseLines),
  },
  {
    caption: "≠",
    label: "Hapus baris duplikat",
    hint: "Menghapus baris yang berulang di blok terpilih, kemunculan pertama dipertahankan",
    press: lineEdit(dedupeLines),
  },
  {
    caption: "⌫␣",
    label: "Pangkas spasi ekor",
    hint: "Menghapus spasi dan tab di akhir baris kursor atau blok terpilih",
    press: lineEdit(trimTrailingWhitespace),
  },
  {
    caption: "∅",
    label: "Hapus baris kosong",
    hint: "Menghapus semua baris kosong di blok terpilih; pilih beberapa baris dulu",
    press: lineEdit(removeBlankLines),
  },
  {
    caption: "≣",
    label: "Rapikan baris kosong beruntun",
    hint: "Meringkas baris kosong beruntun di blok terpilih menjadi satu",
    press: lineEdit(collapseBlankLines),
  },
  {
    caption: "+1",
    label: "Naikkan angka",
    hint: "Menambah satu pada angka di kursor",
    press: lineEdit((text, selection) => adjustNumber(text, selection, 1)),
  },
  {
    caption: "−1",
    label: "Turunkan angka",
    hint: "Mengurangi satu pada angka di kursor",
    press: lineEdit((text, selection) => adjustNumber(text, selection, -1)),
  },
];

export function keysFor(language: string): readonly RowKey[] {
  return [...WRITING_KEYS, ...lineKeysFor(language)];
}

/** The last key, which comments out, is missing where the language has no comments. */
export function lineKeysFor(language: string): readonly RowKey[] {
  const token = commentTokenFor(language);
  if (!token) return LINE_KEYS;
  const commentKey: RowKey = {
    caption: token.open,
    label: "Komentar baris",
    hint: "Memasang atau melepas komentar pada baris atau blok terpilih",
    press: comment,
  };
  return [...LINE_KEYS, commentKey];
}
