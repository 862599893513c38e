import { KATA_KUNCI, KATA_KUNCI_KOSONG, KATA_KUNCI_LITERAL } from "../bahasa/kata-kunci.ts";
import { OPERATOR_KATA } from "../bahasa/operator.ts";

export interface Kata {
  teks: string;
  tipe: "KATA_KUNCI" | "BOOLEAN" | "LITERAL_KOSONG" | "OPERATOR_KATA";
}

/** Every word that is no plain name. */
const KATA_BAHASA: ReadonlyMap<string, Kata> = new Map(
  [
    ...[...KATA_KUNCI.keys()].map((teks): Kata => ({ teks, tipe: "KATA_KUNCI" })),
    ...[...KATA_KUNCI_LITERAL.keys()].map((teks): Kata => ({ teks, tipe: "BOOLEAN" })),
    ...[...KATA_KUNCI_KOSONG.keys()].map((teks): Kata => ({ teks, tipe: "LITERAL_KOSONG" })),
    ...[...OPERATOR_KATA.keys()].map((teks): Kata => ({ teks, tipe: "OPERATOR_KATA" })),
  ].map((kata) => [kata.teks, kata]),
);

/**
 * By the length of a word: the first letters with which a word of the language has that length, one bit
 * per letter from "a" on. Most names are told apart by it, without a look-up of the whole word.
 */
const HURUF_AWAL = hurufAwal();

/** The word of the language that equals a word of a program, or undefined for a plain name. */
export function kataBahasa(kata: string): Kata | undefined {
  const huruf = kata.charCodeAt(0) - 97;
  if (huruf < 0 || kata.length >= HURUF_AWAL.length) return undefined;
  return (HURUF_AWAL[kata.length] >> huruf) & 1 ? KATA_BAHASA.get(kata) : undefined;
}

function hurufAwal(): Uint32Array {
  const terpanjang = Math.max(...[...KATA_BAHASA.keys()].map((kata) => kata.length));
  const hasil = new Uint32Array(terpanjang + 1);
  for (const kata of KATA_BAHASA.keys()) hasil[kata.length] |= 1 << (kata.charCodeAt(0) - 97);
  return hasil;
}
