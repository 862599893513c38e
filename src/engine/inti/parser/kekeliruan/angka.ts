// Numbers as they stand on a price tag or in a school book.

import { ganti } from "../../sunting.ts";
import type { Token } from "../../token.ts";
import { dideklarasikan, type Kekeliruan, menempel, type Pencari } from "./dasar.ts";

const KELIPATAN: ReadonlyMap<string, number> = new Map([
  ["rb", 1e3],
  ["ribu", 1e3],
  ["k", 1e3],
  ["jt", 1e6],
  ["juta", 1e6],
  ["m", 1e9],
  ["miliar", 1e9],
  ["milyar", 1e9],
]);

/** `15,000`: nobody writes a decimal with three digits of which the last says nothing. */
const RIBUAN = /^[1-9]\d{0,2},\d\d0$/;

/** The digits as they stand in the text, where a number has lost its leading zeros. */
function digit({ nilai, kolom, akhirKolom }: Token): string {
  return String(nilai).padStart(akhirKolom - kolom, "0");
}

/** `2,5` for 2.5, `15,000` for 15000, `1,500,000` for 1500000 */
export const komaDalamAngka: Pencari = (tokens, i) => {
  if (tokens[i].tipe !== "KOMA" || tokens[i - 1]?.tipe !== "ANGKA") return null;
  const kelompok = [tokens[i - 1]];
  let k = i;
  while (
    tokens[k].tipe === "KOMA" &&
    tokens[k + 1]?.tipe === "ANGKA" &&
    menempel(tokens[k - 1], tokens[k]) &&
    menempel(tokens[k], tokens[k + 1])
  ) {
    kelompok.push(tokens[k + 1]);
    k += 2;
  }
  const bagian = kelompok.map(digit);
  if (bagian.length === 2 && !RIBUAN.test(bagian.join(","))) {
    const angka = bagian.join(".");
    return gantiAngka(kelompok, angka, `Angka desimal ditulis dengan titik: ${angka}`);
  }
  if (bagian.length < 2 || bagian.slice(1).some((satu) => satu.length !== 3)) return null;
  const angka = bagian.join("");
  return gantiAngka(kelompok, angka, `Angka ditulis tanpa pemisah ribuan: ${angka}`);
};

/** `07:30` */
export const jamTanpaKutip: Pencari = (tokens, i) => {
  const [jam, tanda, menit] = [tokens[i - 1], tokens[i], tokens[i + 1]];
  if (jam?.tipe !== "ANGKA" || tanda.tipe !== "TITIK_DUA" || menit?.tipe !== "ANGKA") return null;
  if (!menempel(jam, tanda) || !menempel(tanda, menit) || digit(menit).length !== 2) return null;
  const detik = tokens[i + 2]?.tipe === "TITIK_DUA" && tokens[i + 3]?.tipe === "ANGKA";
  const kelompok = detik ? [jam, menit, tokens[i + 3]] : [jam, menit];
  const teks = `"${kelompok.map(digit).join(":")}"`;
  return gantiAngka(kelompok, teks, `Jam ditulis sebagai teks: ${teks}`);
};

function gantiAngka(kelompok: readonly Token[], angka: string, pesan: string): Kekeliruan {
  const [awal] = kelompok;
  return { letak: awal, pesan, perbaikan: [ganti(awal, angka, kelompok.at(-1))] };
}

/** `15rb`, `15 ribu`, `5kg`, `2a` */
export const satuanSesudahAngka: Pencari = (tokens, i, kurang) => {
  const [angka, satuan] = [tokens[i - 1], tokens[i]];
  if (angka?.tipe !== "ANGKA" || satuan.tipe !== "IDENTIFIER") return null;
  // What goes on is a value of its own.
  if (["TITIK", "LPAREN", "LBRACKET", "TITIK_DUA"].includes(tokens[i + 1].tipe)) return null;
  const rapat = menempel(angka, satuan);
  const kelipatan = KELIPATAN.get(satuan.nilai.toLowerCase());
  if (dideklarasikan(tokens, satuan.nilai)) {
    if (!rapat) return null;
    const hasil = `${angka.nilai} * ${satuan.nilai}`;
    const pesan = `Tanda kali selalu ditulis: ${hasil}`;
    return { letak: satuan, pesan, perbaikan: [ganti(angka, hasil, satuan)] };
  }
  if (kelipatan) {
    const hasil = String(Number(angka.nilai) * kelipatan);
    const pesan = `Angka ditulis lengkap dengan nolnya: ${hasil}`;
    return { letak: angka, pesan, perbaikan: [ganti(angka, hasil, satuan)] };
  }
  if (!rapat && (kurang === undefined || kurang === "RBRACKET")) return null;
  const pesan = `Angka ditulis tanpa satuan: ${angka.nilai}`;
  return { letak: satuan, pesan, perbaikan: [ganti(angka, angka.nilai, satuan)] };
};

/** `Rp 15000` */
export const mataUang: Pencari = (tokens, i) => {
  const titik = tokens[i - 1]?.tipe === "TITIK" ? 1 : 0;
  const [awalan, angka] = [tokens[i - 1 - titik], tokens[i]];
  if (angka.tipe !== "ANGKA" || !/^(?:rp|idr|usd)$/i.test(String(awalan?.nilai))) return null;
  const nilai = /^\d{1,3}\.\d{3}$/.test(angka.nilai) ? angka.nilai.replace(".", "") : angka.nilai;
  const pesan = `Angka ditulis tanpa "${awalan.nilai}": ${nilai}`;
  return { letak: awalan, pesan, perbaikan: [ganti(awalan, nilai, angka)] };
};

/** `15000,-` */
export const akhiranHarga: Pencari = (tokens, i) => {
  const [angka, koma, garis] = [tokens[i - 1], tokens[i], tokens[i + 1]];
  if (angka?.tipe !== "ANGKA" || koma.tipe !== "KOMA" || garis?.nilai !== "-") return null;
  const pesan = `Angka ditulis tanpa ",-": ${angka.nilai}`;
  return { letak: koma, pesan, perbaikan: [ganti(angka, angka.nilai, garis)] };
};

/** `harga * 10%` */
export const persen: Pencari = (tokens, i) => {
  const [angka, tanda] = [tokens[i - 2], tokens[i - 1]];
  if (angka?.tipe !== "ANGKA" || tanda.nilai !== "%") return null;
  const hasil = `${angka.nilai} / 100`;
  const pesan = `"%" menghitung sisa pembagian. Persen ditulis sebagai pembagian: ${hasil}`;
  const perbaikan = [ganti(angka, hasil, tanda)];
  return { letak: tanda, pesan, perbaikan };
};
