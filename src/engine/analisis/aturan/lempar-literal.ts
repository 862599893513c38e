import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "lempar-literal";

const NAMA_LITERAL: ReadonlyMap<string, string> = new Map([
  ["String", "teks"],
  ["Angka", "angka"],
  ["Boolean", "benar/salah"],
  ["NilaiKosong", "kosong/tak_terdefinisi"],
]);

/** A thrown literal tells nobody where it came from. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Lempar").flatMap(({ nilai, baris, kolom }) => {
    const nama = NAMA_LITERAL.get(nilai.tipe);
    if (nama === undefined) return [];
    const pesan = `'lempar' dengan nilai literal (${nama}) tidak membawa jejak tumpukan dan baris asal. Lempar objek galat: lempar baru Error("pesan");`;
    return [{ jenis: id, nama, pesan, baris, kolom, saran: null }];
  });
}
