// Orders and conditions that are written as one would say them.

import type { Suntingan } from "../../../kesalahan.ts";
import { ganti, hapusSampai, sisipSebelum, sisipSesudah } from "../../sunting.ts";
import type { Token } from "../../token.ts";
import {
  akhirPernyataan,
  awalPernyataan,
  dideklarasikan,
  kutipan,
  menempel,
  mengawaliNilai,
  type Pencari,
  sebaris,
} from "./dasar.ts";

const SAMPAI: readonly unknown[] = ["sampai", "hingga", "to", "until", "ke"];
const PEMBANDING: readonly unknown[] = ["<", ">", "<=", ">="];
const KE: readonly unknown[] = ["ke", "di", "dalam", "pada", "to", "in"];
/** Words in front of a call that Kawung does without. */
const PENGANTAR = /^(?:panggil|jalankan|call|run|tolong|mohon|please|eksekusi|kerjakan)$/i;
const PENAMBAH = /^(?:tambah|tambahkan|add)$/i;
const PENGURANG = /^(?:kurangi|kurangkan|kurang|subtract)$/i;
const PENYIMPAN = /^(?:simpan|masukkan|masukan|isi|isikan|set)$/i;

/** `untuk (i = 1 sampai 10) { }`, with or without brackets */
export const rentangUntuk: Pencari = (tokens, i) => {
  let kata = i;
  while (kata > Math.max(0, i - 8) && tokens[kata].nilai !== "untuk") kata--;
  if (tokens[kata].nilai !== "untuk") return null;
  const berkurung = tokens[kata + 1]?.tipe === "LPAREN";
  let awal = kata + (berkurung ? 2 : 1);
  if (["ubah", "tetap"].includes(String(tokens[awal]?.nilai))) awal++;
  const [nama, tanda, mulai, sampai, akhir, tutup] = tokens.slice(awal, awal + 6);
  if (nama?.tipe !== "IDENTIFIER" || !["=", "dari"].includes(String(tanda?.nilai))) return null;
  if (!SAMPAI.includes(sampai?.nilai) || !mengawaliNilai(mulai) || !mengawaliNilai(akhir)) {
    return null;
  }
  const n = nama.nilai;
  const kepala = `(ubah ${n} = ${mulai.nilai}; ${n} <= ${akhir.nilai}; ${n}++)`;
  const sampaiToken = berkurung && tutup?.tipe === "RPAREN" ? tutup : akhir;
  return {
    letak: tokens[kata],
    pesan: `Menghitung dari ${mulai.nilai} sampai ${akhir.nilai} ditulis: untuk ${kepala}`,
    perbaikan: [ganti(tokens[kata + 1], kepala, sampaiToken)],
  };
};

/** `a antara 1 dan 5` */
export const antara: Pencari = (tokens, i) => {
  const [nilai, kata, bawah, dan, atas] = tokens.slice(Math.max(0, i - 1), i + 4);
  if (!/^(?:antara|between)$/i.test(String(kata?.nilai)) || nilai?.tipe !== "IDENTIFIER")
    return null;
  if (!["dan", "sampai", "and"].includes(String(dan?.nilai)) || !mengawaliNilai(atas)) return null;
  const hasil = `${nilai.nilai} >= ${bawah.nilai} dan ${nilai.nilai} <= ${atas.nilai}`;
  const pesan = `Di antara dua nilai ditulis dengan dua perbandingan: ${hasil}`;
  return { letak: kata, pesan, perbaikan: [ganti(nilai, hasil, atas)] };
};

/** `a > 5 dan < 10` */
export const bandingTanpaKiri: Pencari = (tokens, i) => {
  const penghubung = tokens[i - 1];
  if (!PEMBANDING.includes(tokens[i].nilai) || penghubung?.tipe !== "OPERATOR_KATA") return null;
  let banding = i - 2;
  while (banding > Math.max(0, i - 8) && !PEMBANDING.includes(tokens[banding].nilai)) banding--;
  const kiri = tokens[banding - 1];
  if (!PEMBANDING.includes(tokens[banding]?.nilai) || kiri?.tipe !== "IDENTIFIER") return null;
  const hasil = `${penghubung.nilai} ${kiri.nilai} ${tokens[i].nilai}`;
  const pesan = `Kedua perbandingan ditulis lengkap: ${hasil} …`;
  return { letak: tokens[i], pesan, perbaikan: [sisipSebelum(tokens[i], `${kiri.nilai} `)] };
};

/** `panggil sapa();`, `jalankan sapa;` */
export const pengantarPanggilan: Pencari = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  const [kata, nama, kurung] = tokens.slice(awal, awal + 3);
  if (!PENGANTAR.test(String(kata.nilai)) || nama?.tipe !== "IDENTIFIER") return null;
  if (!sebaris(kata, nama)) return null;
  const perbaikan: Suntingan[] = [hapusSampai(kata, nama)];
  if (kurung?.tipe !== "LPAREN" && kurung?.tipe !== "TITIK")
    perbaikan.push(sisipSesudah(nama, "()"));
  const pesan = `Fungsi dijalankan dengan namanya saja: ${nama.nilai}();`;
  return { letak: kata, pesan, perbaikan };
};

/** `tambah 1 ke total;`, `simpan 5 ke total;` */
export const perintahKe: Pencari = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  const akhir = akhirPernyataan(tokens, awal);
  const [kata, tujuan] = [String(tokens[awal].nilai), tokens[akhir]];
  const operator = PENAMBAH.test(kata)
    ? "+="
    : PENGURANG.test(kata)
      ? "-="
      : PENYIMPAN.test(kata)
        ? "="
        : null;
  if (operator === null || akhir - awal < 3 || !KE.includes(tokens[akhir - 1].nilai)) return null;
  if (tujuan.tipe !== "IDENTIFIER" || !dideklarasikan(tokens, tujuan.nilai)) return null;
  const hasil = `${tujuan.nilai} ${operator} ${kutipan(tokens, awal + 1, akhir - 2)}`;
  return {
    letak: tokens[awal],
    pesan: `Ini ditulis: ${hasil};`,
    perbaikan: [ganti(tokens[awal], hasil, tujuan)],
  };
};

/** `a + = 1`, `a = = 1` */
export const operatorTerpisah: Pencari = (tokens, i) => {
  const [satu, dua] = [tokens[i - 1], tokens[i]];
  if (dua.nilai === "=" && satu?.nilai === "=" && !menempel(satu, dua)) {
    const pesan = 'Untuk memberi nilai cukup satu "="';
    return { letak: dua, pesan, perbaikan: [ganti(dua, "")] };
  }
  if (dua.nilai !== "=" || satu?.tipe !== "OPERATOR" || !/^[-+*/%]$/.test(satu.nilai)) return null;
  const hasil = `${satu.nilai}=`;
  const pesan = `Kedua tanda ini ditulis rapat: ${hasil}`;
  return { letak: satu, pesan, perbaikan: [ganti(satu, hasil, dua)] };
};

/** `tetap x = 5 + ;`, `f(a, )` */
export const nilaiHilang: Pencari = (tokens, i, kurang) => {
  const sebelum: Token | undefined = tokens[i - 1];
  // Behind the comma of a parameter a name is missing.
  if (kurang === "IDENTIFIER") return null;
  if (!["TITIK_KOMA", "RPAREN", "RBRACKET", "RBRACE"].includes(tokens[i].tipe)) return null;
  if (!["OPERATOR", "OPERATOR_KATA", "TITIK_DUA", "KOMA"].includes(sebelum?.tipe)) return null;
  const pesan = `Sesudah "${sebelum.nilai}" masih harus ada nilai`;
  return { letak: tokens[i], pesan, tambahan: true };
};
