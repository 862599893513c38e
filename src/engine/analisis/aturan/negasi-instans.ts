import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "negasi-instans";

/** `!a instans_dari B` tests a boolean, not `a`. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Biner").flatMap(({ operator, kiri }) => {
    if (operator !== "instanceof" || kiri.tipe !== "Unary" || kiri.operator !== "!") return [];
    const pesan = `'!a instans_dari B' berarti '(!a) instans_dari B' karena negasi mengikat lebih kuat: yang diperiksa adalah sebuah boolean, bukan a. Tulis '!(a instans_dari B)'.`;
    const { baris, kolom } = kiri;
    return [{ jenis: id, nama: "instans_dari", pesan, baris, kolom, saran: null }];
  });
}
