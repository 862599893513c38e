import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "angka-bertitik";
export const bolehDiabaikan = false;

/** Nobody writes a decimal with three digits of which the last says nothing. */
const POLA_RIBUAN = /^[1-9]\d{0,2}\.\d\d0$/;

/** A phone's number, or that of a card: no amount begins with a zero and has so many digits. */
const POLA_NOMOR = /^0\d{5,}(?![\w.])/;
/** `17-08-1945`: written so close, it is no calculation. */
const POLA_TANGGAL = /^(?:\d{1,2}([-/])\d{1,2}\1\d{4}|\d{4}-\d\d-\d\d)(?![\w.])/;

/** `15.000` is fifteen, and `0812…` loses its zero. */
export function periksa({ ast, sisaBaris }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Angka").flatMap(({ nilai, baris, kolom }): Temuan[] => {
    const nomor = POLA_NOMOR.exec(sisaBaris({ baris, kolom }))?.[0];
    if (nomor) {
      const teks = `"${nomor}"`;
      const pesan = `Sebagai angka nomor ini kehilangan 0 di depannya. Tulis sebagai teks: ${teks}`;
      const perbaikan = [gantiSepanjang({ baris, kolom }, nomor.length, teks)];
      return [{ jenis: id, nama: nomor, pesan, baris, kolom, saran: null, perbaikan }];
    }
    const tanggal = POLA_TANGGAL.exec(sisaBaris({ baris, kolom }))?.[0];
    if (tanggal) {
      const teks = `"${tanggal}"`;
      const pesan = `Ini dihitung sebagai pengurangan atau pembagian. Tanggal ditulis sebagai teks: ${teks}`;
      const perbaikan = [gantiSepanjang({ baris, kolom }, tanggal.length, teks)];
      return [{ jenis: id, nama: tanggal, pesan, baris, kolom, saran: null, perbaikan }];
    }
    if (!POLA_RIBUAN.test(nilai)) return [];
    const ribuan = nilai.replace(".", "");
    const pesan = `Titik berarti desimal, jadi ${nilai} sama dengan ${Number(nilai)}. Ribuan ditulis tanpa titik: ${ribuan}.`;
    const perbaikan = [gantiSepanjang({ baris, kolom }, nilai.length, ribuan)];
    return [{ jenis: id, nama: nilai, pesan, baris, kolom, saran: null, perbaikan }];
  });
}
