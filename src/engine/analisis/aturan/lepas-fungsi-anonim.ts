import { argumenKe, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "lepas-fungsi-anonim";

/** Removing a listener with a function written in place removes nothing. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Panggilan").flatMap((panggilan) => {
    const { pemanggil } = panggilan;
    if (pemanggil.tipe !== "AksesAnggota" || pemanggil.properti !== "removeEventListener") {
      return [];
    }
    const penangan = argumenKe(panggilan, 1);
    if (penangan?.tipe !== "FungsiEkspresi") return [];
    const pesan = `removeEventListener dengan fungsi anonim tidak akan pernah melepas pendengar: DOM mencocokkan menurut identitas fungsi, dan fungsi yang ditulis di tempat selalu fungsi baru. Simpan fungsinya (atau pakai fungsi pelepas yang dikembalikan dengarkan).`;
    const { baris, kolom } = penangan;
    return [{ jenis: id, nama: "removeEventListener", pesan, baris, kolom, saran: null }];
  });
}
