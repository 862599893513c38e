import type { Blok, Pernyataan } from "../../inti/simpul.ts";

/** Whether a statement list always jumps away at its end, so that nothing runs on behind it. */
export function berakhirPasti(daftar: readonly (Pernyataan | Blok)[] | null | undefined): boolean {
  const terakhir = daftar?.at(-1);
  switch (terakhir?.tipe) {
    case "Berhenti":
    case "Lanjut":
    case "Kembalikan":
    case "Lempar":
      return true;
    case "Blok":
      return berakhirPasti(terakhir.badan);
    case "Jika":
      return (
        terakhir.cabangLain !== null &&
        berakhirPasti(terakhir.badanJika) &&
        berakhirPasti([terakhir.cabangLain])
      );
    default:
      return false;
  }
}
