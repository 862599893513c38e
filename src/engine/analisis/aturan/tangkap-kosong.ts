import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "tangkap-kosong";
export const butuhUtuh = true;

/** A `tangkap` block without a statement swallows every error. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Coba").flatMap(({ tangkap }) => {
    if (!tangkap || tangkap.badan.length > 0) return [];
    const pesan = `Blok 'tangkap' kosong menelan galat tanpa jejak. Catat atau tangani galatnya, atau lempar ulang.`;
    const { baris, kolom } = tangkap;
    return [{ jenis: id, nama: "tangkap", pesan, baris, kolom, saran: null }];
  });
}
