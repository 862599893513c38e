/** Changes of the text between tokens, as the quick fixes of errors carry them. */
import type { Suntingan } from "../kesalahan.ts";
import type { Posisi } from "./simpul.ts";
import type { RentangToken } from "./token.ts";

/** Another text in place of a token, or of all from one token to another one. */
export function ganti(awal: RentangToken, teks: string, akhir: RentangToken = awal): Suntingan {
  const { baris, kolom } = awal;
  return { baris, kolom, akhirBaris: akhir.akhirBaris, akhirKolom: akhir.akhirKolom, teks };
}

/** Takes a token away with the blanks behind it. */
export function hapusSampai(awal: RentangToken, berikut: RentangToken, teks = ""): Suntingan {
  const { baris, kolom } = awal;
  return { baris, kolom, akhirBaris: berikut.baris, akhirKolom: berikut.kolom, teks };
}

/** Another text in place of the blanks between two tokens. */
export function isiAntara(kiri: RentangToken, kanan: RentangToken, teks: string): Suntingan {
  const { akhirBaris: baris, akhirKolom: kolom } = kiri;
  return { baris, kolom, akhirBaris: kanan.baris, akhirKolom: kanan.kolom, teks };
}

/** Another text in place of so many characters of a line. */
export function gantiSepanjang({ baris, kolom }: Posisi, panjang: number, teks: string): Suntingan {
  return { baris, kolom, akhirBaris: baris, akhirKolom: kolom + panjang, teks };
}

export function sisipSebelum({ baris, kolom }: Posisi, teks: string): Suntingan {
  return { baris, kolom, akhirBaris: baris, akhirKolom: kolom, teks };
}

export function sisipSesudah({ akhirBaris, akhirKolom }: RentangToken, teks: string): Suntingan {
  return { baris: akhirBaris, kolom: akhirKolom, akhirBaris, akhirKolom, teks };
}
