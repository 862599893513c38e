import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "angka-bertitik";
export const bolehDiabaikan = false;

/** Nobody writes a decimal with three digits of which the last says nothing. */
const POLA_RIBUAN = /^[1-9]\d{0,2}\.\d\d0$/;

/** What is no number, though only digits and lines stand there, and why. */
const TEKS: readonly (readonly [RegExp, string])[] = [
  // A phone's number, or that of a card: no amount begins with a zero and has so many digits.
  [/^0\d{5,}(?![\w.])/, "Sebagai angka nomor ini kehilangan 0 di depannya. Tulis sebagai teks:"],
  // `17-08-1945`: written so close, it is no calculation.
  [
    /^(?:\d{1,2}([-/])\d{1,2}\1\d{4}|\d{4}-\d\d-\d\d)(?![\w.])/,
    "Ini dihitung sebagai pengurangan atau pembagian. Tanggal ditulis sebagai teks:",
  ],
];

/** `15.000` is fifteen, and `0812…` loses its zero. */
export function periksa({ ast, sisaBaris }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Angka").flatMap(({ nilai, baris, kolom }): Temuan[] => {
    const sisa = sisaBaris({ baris, kolom });
    for (const [pola, sebab] of TEKS) {
      const nama = pola.exec(sisa)?.[0];
      if (!nama) continue;
      const perbaikan = [gantiSepanjang({ baris, kolom }, nama.length, `"${nama}"`)];
      const pesan = `${sebab} "${nama}"`;
      return [{ jenis: id, nama, pesan, baris, kolom, saran: null, perbaikan }];
    }
    if (!POLA_RIBUAN.test(nilai)) return [];
    const ribuan = nilai.replace(".", "");
    const pesan = `Titik berarti desimal, jadi ${nilai} sama dengan ${Number(nilai)}. Ribuan ditulis tanpa titik: ${ribuan}.`;
    const perbaikan = [gantiSepanjang({ baris, kolom }, nilai.length, ribuan)];
    return [{ jenis: id, nama: nilai, pesan, baris, kolom, saran: null, perbaikan }];
  });
}
