// Names that are written as in everyday speech.

import { FUNGSI_PUSTAKA, SEBUTAN_PERNYATAAN } from "../../../bahasa/sebutan.ts";
import { ganti, hapusSampai, sisipSesudah } from "../../sunting.ts";
import { apakahTokenKata, type Token } from "../../token.ts";
import {
  akhirPernyataan,
  awalPernyataan,
  dideklarasikan,
  kurungTerdalam,
  kutipan,
  menempel,
  mengawaliNilai,
  type Pencari,
  sebaris,
  tertulis,
} from "./dasar.ts";

/** In either direction; a longer text is no name or phrase that lacks a sign. */
const KATA_TERBANYAK = 12;
const JENIS = /^(?:int|integer|float|double|number|string|str|char|bool|boolean)$/i;
const POLA_NAMA = /^[A-Za-z_][A-Za-z0-9_]*$/;

function mendeklarasikan(token: Token | undefined): boolean {
  return (
    token !== undefined &&
    (["tetap", "ubah", "fungsi"].includes(String(token.nilai)) || token.nilai === "kelas")
  );
}

/** `ubah nama saya = 1`, `ubah nama-saya = 1`, `nama saya = 1` */
export const namaBerspasi: Pencari = (tokens, i) => {
  let awal = awalPernyataan(tokens, i);
  while (awal < i && mendeklarasikan(tokens[awal])) awal++;
  const dideklarasi = mendeklarasikan(tokens[awal - 1]);
  let akhir = awal;
  const kata: string[] = [];
  for (; sebaris(tokens[awal], tokens[akhir]); akhir++) {
    const token = tokens[akhir];
    // A word between two values may be an operator, unless a name is being declared.
    const nama = token.tipe === "IDENTIFIER" || (dideklarasi && apakahTokenKata(token));
    if (nama || (token.tipe === "ANGKA" && kata.length > 0)) {
      kata.push(String(token.nilai));
    } else if (token.nilai !== "-" || !menempel(tokens[akhir - 1], token)) {
      break;
    }
  }
  const fungsi = tokens[awal - 1]?.nilai === "fungsi";
  if (kata.length < 2 || akhir < i || tokens[akhir].nilai !== (fungsi ? "(" : "=")) return null;
  const nama = kata.join("_");
  const berpisah = kutipan(tokens, awal, akhir - 1).includes("-") ? 'tanda "-"' : "spasi";
  return {
    letak: tokens[awal],
    pesan: `Nama tidak boleh memuat ${berpisah}: tulis ${nama}`,
    perbaikan: [ganti(tokens[awal], nama, tokens[akhir - 1])],
  };
};

/** `konsol.catat(nama saya)`, when `nama_saya` is declared */
export const namaTerpisah: Pencari = (tokens, i) => {
  const [satu, dua] = [tokens[i - 1], tokens[i]];
  if (satu?.tipe !== "IDENTIFIER" || dua.tipe !== "IDENTIFIER") return null;
  const nama = `${satu.nilai}_${dua.nilai}`;
  if (!dideklarasikan(tokens, nama) && !FUNGSI_PUSTAKA.has(nama)) return null;
  const pesan = `Nama tidak boleh memuat spasi: tulis ${nama}`;
  return { letak: satu, pesan, perbaikan: [ganti(satu, nama, dua)] };
};

/** `ubah 1nama`, `ubah "umur"`, `ubah jika`, and the same as a parameter */
export const bukanNama: Pencari = (tokens, i, kurang) => {
  const token = tokens[i];
  if (kurang !== "IDENTIFIER" || !sebaris(tokens[i - 1], token)) return null;
  const berikut = tokens[i + 1];
  if (token.tipe === "ANGKA" && berikut?.tipe === "IDENTIFIER" && menempel(token, berikut)) {
    const contoh = `${berikut.nilai}${token.nilai}`;
    return { letak: token, pesan: `Nama tidak boleh diawali angka: tulis mis. ${contoh}` };
  }
  if (token.tipe === "STRING" && POLA_NAMA.test(token.nilai)) {
    const pesan = `Nama ditulis tanpa tanda kutip: ${token.nilai}`;
    return { letak: token, pesan, perbaikan: [ganti(token, token.nilai)] };
  }
  if (["tetap", "ubah"].includes(String(token.nilai)) && berikut?.tipe === "IDENTIFIER") {
    const pesan = `Di sini nama ditulis tanpa "${token.nilai}": ${berikut.nilai}`;
    return { letak: token, pesan, perbaikan: [hapusSampai(token, berikut)] };
  }
  if (!apakahTokenKata(token)) return null;
  const pesan = `"${token.nilai}" adalah kata Kawung dan tidak dapat menjadi nama: pilih nama lain, mis. ${token.nilai}_saya`;
  return { letak: token, pesan };
};

/** `fungsi hai(string nama)` */
export const jenisParameter: Pencari = (tokens, i) => {
  const [pembuka, jenis, nama] = [tokens[i - 2], tokens[i - 1], tokens[i]];
  if (nama.tipe !== "IDENTIFIER" || jenis?.tipe !== "IDENTIFIER") return null;
  if (pembuka?.tipe !== "LPAREN" && pembuka?.tipe !== "KOMA") return null;
  if (SEBUTAN_PERNYATAAN.get(jenis.nilai.toLowerCase()) !== "ubah") return null;
  // `teks` and `isi` are good names: between two parameters a comma is missing.
  if (!JENIS.test(jenis.nilai) && tertulis(tokens, jenis.nilai, 2)) return null;
  const pesan = `Jenis nilai tidak ditulis di sini: tulis ${nama.nilai}, tanpa "${jenis.nilai}"`;
  return { letak: jenis, pesan, perbaikan: [hapusSampai(jenis, nama)] };
};

/** `fungsi hai(nama: teks)` */
export const jenisSesudahParameter: Pencari = (tokens, i) => {
  const [nama, tanda, jenis, berikut] = tokens.slice(Math.max(0, i - 1), i + 3);
  const fungsi = tokens[kurungTerdalam(tokens, i) - 2]?.nilai === "fungsi";
  if (!fungsi || tanda?.tipe !== "TITIK_DUA" || jenis?.tipe !== "IDENTIFIER") return null;
  if (berikut?.tipe !== "KOMA" && berikut?.tipe !== "RPAREN") return null;
  const pesan = `Jenis nilai tidak ditulis di sini: tulis ${nama.nilai} saja`;
  return { letak: tanda, pesan, perbaikan: [ganti(tanda, "", jenis)] };
};

/** `ubah x, y = 5;` */
export const beberapaNama: Pencari = (tokens, i) => {
  const [kata, nama, koma, lain] = tokens.slice(Math.max(0, i - 2), i + 2);
  if (!mendeklarasikan(kata) || nama?.tipe !== "IDENTIFIER" || koma?.tipe !== "KOMA") return null;
  if (lain?.tipe !== "IDENTIFIER") return null;
  const pesan = `Setiap nama dideklarasikan sendiri: ${kata.nilai} ${nama.nilai} = …; ${kata.nilai} ${lain.nilai} = …;`;
  return { letak: koma, pesan };
};

/** `ubah harga 5000;`, `ubah harga;` */
export const tanpaNilai: Pencari = (tokens, i) => {
  const [kata, nama, token] = [tokens[i - 2], tokens[i - 1], tokens[i]];
  if (kata?.nilai !== "tetap" && kata?.nilai !== "ubah") return null;
  if (nama.tipe !== "IDENTIFIER" || !sebaris(nama, token)) return null;
  if (token.tipe === "TITIK_KOMA") {
    const pesan = `Beri nilai, mis. ${kata.nilai} ${nama.nilai} = 0;`;
    return { letak: token, pesan, tambahan: true };
  }
  if (!mengawaliNilai(token) || token.tipe === "LPAREN" || token.tipe === "LBRACE") return null;
  // `ubah harga - 5000;`, and not `ubah suhu -5;`
  const tertukar = token.nilai === "-" && !menempel(token, tokens[i + 1]);
  const nilai = kutipan(tokens, tertukar ? i + 1 : i, akhirPernyataan(tokens, i));
  if (tertukar) {
    const pesan = `Sesudah nama baru ada "=", bukan "-": ${kata.nilai} ${nama.nilai} = ${nilai};`;
    return { letak: token, pesan, perbaikan: [ganti(token, "=")] };
  }
  return {
    letak: token,
    pesan: `Kurang "=" di antara nama dan nilainya: ${kata.nilai} ${nama.nilai} = ${nilai};`,
    perbaikan: [sisipSesudah(nama, " =")],
  };
};

/** `konsol.catat(halo dunia)`, `ubah kota = kota tua;` */
export const teksTanpaKutip: Pencari = (tokens, i) => {
  let awal = i;
  while (awal > Math.max(0, i - KATA_TERBANYAK) && apakahTokenKata(tokens[awal - 1])) awal--;
  if (!apakahTokenKata(tokens[i])) return null;
  // `Hai, nama saya Sari`
  while (tokens[awal - 1]?.tipe === "KOMA" && tokens[awal - 2]?.tipe === "IDENTIFIER") {
    if (dideklarasikan(tokens, String(tokens[awal - 2].nilai))) break;
    awal -= 2;
  }
  let akhir = i;
  while (akhir < i + KATA_TERBANYAK && apakahTokenKata(tokens[akhir + 1])) akhir++;
  const [sebelum, sesudah] = [tokens[awal - 1], tokens[akhir + 1]];
  if (akhir === awal || !sebelum) return null;
  if (!["(", "=", ","].includes(String(sebelum.nilai))) return null;
  if (!["RPAREN", "TITIK_KOMA", "KOMA"].includes(sesudah.tipe)) return null;
  if (!sebaris(tokens[awal], tokens[akhir])) return null;
  const kata = tokens.slice(awal, akhir + 1);
  if (kata.some((satu) => dideklarasikan(tokens, String(satu.nilai)))) return null;
  const teks = `"${kutipan(tokens, awal, akhir)}"`;
  return {
    letak: tokens[awal],
    pesan: `Teks diapit tanda kutip: ${teks}`,
    perbaikan: [ganti(tokens[awal], teks, tokens[akhir])],
  };
};
