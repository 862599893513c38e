import { apakahTokenKata, type Token } from "../token.ts";

/** A key that one token spells, in the form in which the tree keeps it. */
export interface KunciPolos {
  jenis: "nama" | "teks" | "angka";
  kunci: string;
}

/**
 * The key of a pattern, object literal or class that this token spells, or null when it cannot be
 * one.
 */
export function kunciPolos(token: Token): KunciPolos | null {
  if (apakahTokenKata(token)) return { jenis: "nama", kunci: token.nilai };
  switch (token.tipe) {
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
