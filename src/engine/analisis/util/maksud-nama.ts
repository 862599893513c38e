// What is meant by an unknown name that no spelling mistake explains: a word of another language, or one
// of Kawung's that stands in the wrong place or has the capital that a phone gives the first word.

import { padananKawung } from "../../bahasa/kata-cadangan-js.ts";
import { ALIAS_ANGGOTA } from "../../bahasa/metode.ts";
import { kataBahasa } from "../../inti/kata.ts";

export interface Maksud {
  /** What to write instead, where that is a name. */
  saran: string | null;
  /** Ends the message. */
  petunjuk: string;
}

/** What other languages, and guesses, call the function that prints. */
const PENCETAK = new Set("cetak tulis tampilkan print println printf echo puts log".split(" "));

export function maksudNama(nama: string): Maksud | null {
  const kecil = nama.toLowerCase();
  if (PENCETAK.has(kecil)) {
    return {
      saran: "konsol.catat",
      petunjuk: "Untuk menampilkan sesuatu di konsol tulis konsol.catat(...).",
    };
  }
  const kata = kataBahasa(kecil)?.teks ?? padananKawung(kecil);
  if (kata) return { saran: kata, petunjuk: `Maksud Anda "${kata}"?` };
  if (!ALIAS_ANGGOTA.has(nama)) return null;
  return { saran: null, petunjuk: `Ditulis sesudah nilainya: nilai.${nama}.` };
}
