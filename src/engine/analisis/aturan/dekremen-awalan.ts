import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "dekremen-awalan";

/** `--x` written in one piece: two negations where JavaScript would count down. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Unary")
    .filter(
      ({ operator, operand, baris, kolom }) =>
        operator === "-" &&
        operand.tipe === "Unary" &&
        operand.operator === "-" &&
        operand.baris === baris &&
        operand.kolom === kolom + 1,
    )
    .map(({ baris, kolom }) => ({
      jenis: id,
      nama: "--",
      pesan: `'--x' dibaca sebagai -(-x) (dua negasi, nilainya tetap x), BUKAN pengurangan awalan seperti di JavaScript. Untuk mengurangi satu tulis 'x--;' atau 'x -= 1;'.`,
      baris,
      kolom,
      saran: null,
    }));
}
