import type { Token } from "../token.ts";

/** A key that one token spells, in the form in which the tree keeps it. */
export interface KunciPolos {
  jenis: "nama" | "teks" | "angka";
  kunci: string;
}

/**
 * The key of a pattern, object literal or class that this token spells, or null when it cannot be
 * one. Every word is a key as it is written, keywords included.
 */
export function kunciPolos(token: Token): KunciPolos | null {
  switch (token.tipe) {
    case "IDENTIFIER":
    case "KATA_KUNCI":
    case "BOOLEAN":
    case "LITERAL_KOSONG":
    case "OPERATOR_KATA":
      return { jenis: "nama", kunci: token.nilai };
    case "STRING":
      return { jenis: "teks", kunci: token.nilai };
    case "ANGKA":
      return { jenis: "angka", kunci: teksKunciAngka(token.nilai) };
    default:
      return null;
  }
}

/** The name of the property that JavaScript makes of a number key: 1.50 gives "1.5", 10n gives "10". */
function teksKunciAngka(nilai: string): string {
  return nilai.endsWith("n") ? nilai.slice(0, -1) : String(Number(nilai));
}
