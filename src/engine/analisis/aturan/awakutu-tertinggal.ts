import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "awakutu-tertinggal";

/** A breakpoint that was left in the program. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Awakutu").map(({ baris, kolom }) => ({
    jenis: id,
    nama: "awakutu",
    pesan: `"awakutu;" menjeda eksekusi saat alat pengembang/inspector aktif; hapus sebelum rilis.`,
    baris,
    kolom,
    saran: null,
  }));
}
