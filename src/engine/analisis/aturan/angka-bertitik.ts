import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "angka-bertitik";
export const bolehDiabaikan = false;

/** Nobody writes a decimal with three digits of which the last says nothing. */
const POLA_RIBUAN = /^[1-9]\d{0,2}\.\d\d0$/;

/** `15.000` is fifteen. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Angka").flatMap(({ nilai, baris, kolom }): Temuan[] => {
    if (!POLA_RIBUAN.test(nilai)) return [];
    const ribuan = nilai.replace(".", "");
    const pesan = `Titik berarti desimal, jadi ${nilai} sama dengan ${Number(nilai)}. Ribuan ditulis tanpa titik: ${ribuan}.`;
    const perbaikan = [gantiSepanjang({ baris, kolom }, nilai.length, ribuan)];
    return [{ jenis: id, nama: nilai, pesan, baris, kolom, saran: null, perbaikan }];
  });
}
