// Orders and conditions that are written as one would say them. Kawung has other ways for them, which only
// their author can choose between.

import { SEBUTAN_OPERATOR } from "../../../bahasa/sebutan.ts";
import { hapusSampai, sisipSesudah } from "../../sunting.ts";
import type { Token } from "../../token.ts";
import {
  akhirPernyataan,
  apakahPembukaKurung,
  awalPernyataan,
  dideklarasikan,
  menempel,
  mengawaliNilai,
  type Pencari,
  sebaris,
  tulisan,
} from "../dasar.ts";
import { kenali } from "./kata.ts";

const SAMPAI: readonly unknown[] = ["sampai", "hingga", "to", "until", "ke", "range"];
const PEMBANDING: readonly unknown[] = ["<", ">", "<=", ">="];
const KE: readonly unknown[] = ["ke", "di", "dalam", "pada", "to", "in"];
const PERINTAH: readonly [pola: RegExp, tanda: string][] = [
  [/^(?:tambah|tambahkan|add)$/i, "+="],
  [/^(?:kurangi|kurangkan|kurang|subtract)$/i, "-="],
  [/^(?:simpan|masukkan|masukan|isi|isikan|set)$/i, "="],
];

/** Words in front of a call that Kawung does without. */
const PENGANTAR = /^(?:panggil|jalankan|call|run|tolong|mohon|please|eksekusi|kerjakan)$/i;

/** `untuk (i = 1 sampai 10) { }`, with or without brackets */
export const rentangUntuk: Pencari = (tokens, i) => {
  let kata = i;
  while (kata > Math.max(0, i - 8) && tokens[kata].nilai !== "untuk") kata--;
  const sampai = tokens.slice(kata, i + 4).find(({ nilai }) => SAMPAI.includes(nilai));
  if (tokens[kata].nilai !== "untuk" || !sampai || !sebaris(tokens[kata], sampai)) return null;
  const pesan =
    "Menghitung dari 1 sampai 10 ditulis: untuk (ubah i = 1; i <= 10; i++). Menghitung mundur: untuk (ubah i = 10; i >= 1; i--)";
  return { letak: tokens[kata], pesan };
};

/** `a antara 1 dan 5` */
export const antara: Pencari = (tokens, i) => {
  const [nilai, kata] = [tokens[i - 1], tokens[i]];
  if (!nilai || !/^(?:antara|between)$/i.test(String(kata.nilai))) return null;
  const pesan = `Di antara dua nilai harus ditulis dengan dua perbandingan, mis. a >= 1 dan a <= 5`;
  return { letak: kata, pesan };
};

/** `a > 5 dan < 10`, `a lebih dari 5 dan kurang dari 10` */
export const bandingTanpaKiri: Pencari = (tokens, i) => {
  for (const awal of [i, i - 1]) {
    const penghubung = tokens[awal - 1];
    const tanda = awal === i ? tokens[i].nilai : kenali(tokens, awal, SEBUTAN_OPERATOR)?.kawung;
    if (!PEMBANDING.includes(tanda) || penghubung?.tipe !== "OPERATOR_KATA") continue;
    const pesan = `Kedua perbandingan harus ditulis lengkap, mis. a > 5 ${penghubung.nilai} a ${tanda} 10`;
    return { letak: tokens[awal], pesan };
  }
  return null;
};

/** `tambah 1 ke total;`, `masukkan "Teh" ke belanja;` */
export const perintahKe: Pencari = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  const akhir = akhirPernyataan(tokens, awal);
  const tujuan = tokens[akhir];
  if (akhir - awal < 3 || !KE.includes(tokens[akhir - 1].nilai)) return null;
  const kata = String(tokens[awal].nilai);
  const [, tanda] = PERINTAH.find(([pola]) => pola.test(kata)) ?? [];
  if (!tanda || tujuan.tipe !== "IDENTIFIER") return null;
  if (!dideklarasikan(tokens, tujuan.nilai)) return null;
  const isi = akhir - awal === 3 ? tulisan(tokens[awal + 1]) : "…";
  const n = tujuan.nilai;
  const pesan = `Bila ${n} sebuah daftar: ${n}.tambah(${isi}); bila bukan: ${n} ${tanda} ${isi};`;
  return { letak: tokens[awal], pesan };
};

/** `panggil sapa();`, `jalankan sapa;` */
export const pengantarPanggilan: Pencari = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  const [kata, nama, kurung] = tokens.slice(awal, awal + 3);
  if (!PENGANTAR.test(String(kata.nilai)) || dideklarasikan(tokens, String(kata.nilai)))
    return null;
  if (nama?.tipe !== "IDENTIFIER" || !sebaris(kata, nama)) return null;
  const dipanggil = kurung.tipe === "LPAREN" || kurung.tipe === "TITIK";
  return {
    letak: kata,
    pesan: `Fungsi dijalankan dengan namanya saja: ${nama.nilai}();`,
    perbaikan: [hapusSampai(kata, nama), ...(dipanggil ? [] : [sisipSesudah(nama, "()")])],
  };
};

/** `ulangi 5 kali { }`, `ulangi { }` */
export const ulangSekian: Pencari = (tokens, i) => {
  const letak = tokens[awalPernyataan(tokens, i)];
  if (!/^(?:ulangi?|repeat|loop)$/i.test(String(letak.nilai))) return null;
  const pesan =
    'Mengulang 5 kali ditulis: untuk (ubah i = 0; i < 5; i++) { … }. Mengulang terus: selama (benar) { … }, sampai "berhenti;"';
  return { letak, pesan };
};

/** `tetap x = 5 + ;`, `f(a, )` */
export const nilaiHilang: Pencari = (tokens, i, kurang) => {
  const sebelum: Token | undefined = tokens[i - 1];
  if (tokens[i].tipe === "KOMA" && sebelum && apakahPembukaKurung(sebelum)) {
    return { letak: tokens[i], pesan: 'Sebelum "," masih harus ada nilai', tambahan: true };
  }
  // Behind the comma of a parameter a name is missing.
  if (kurang === "IDENTIFIER") return null;
  const penutup = ["TITIK_KOMA", "RPAREN", "RBRACKET", "RBRACE"].includes(tokens[i].tipe);
  const diObjek = tokens[i].tipe === "KOMA" && sebelum?.tipe === "TITIK_DUA";
  if (!penutup && !diObjek) return null;
  if (!["OPERATOR", "OPERATOR_KATA", "TITIK_DUA", "KOMA"].includes(sebelum?.tipe)) return null;
  // `{ n++ }` lacks a ";".
  if (sebelum.nilai === "++" || sebelum.nilai === "--") return null;
  // `n+;` was to be `n++;`.
  if (["+", "-"].includes(String(sebelum.nilai)) && awalPernyataan(tokens, i - 1) === i - 2) {
    return null;
  }
  // `f(a,)` only has a sign too many.
  if (sebelum.tipe === "KOMA" && (menempel(sebelum, tokens[i]) || !sebaris(sebelum, tokens[i])))
    return null;
  const pesan = `Sesudah "${sebelum.nilai}" masih harus ada nilai`;
  return { letak: tokens[i], pesan, tambahan: true };
};

/** `tetap x = i++;` */
export const naikDiNilai: Pencari = (tokens, i) => {
  const [nama, tanda] = [tokens[i - 1], tokens[i]];
  if (!["++", "--"].includes(String(tanda.nilai)) || nama?.tipe !== "IDENTIFIER") return null;
  if (awalPernyataan(tokens, i) === i - 1) return null;
  const satu = `${nama.nilai} ${String(tanda.nilai).charAt(0)}= 1;`;
  const pesan = `"${nama.nilai}${tanda.nilai}" tidak memberi nilai. Tulis ${satu} sebagai pernyataan sendiri`;
  return { letak: nama, pesan };
};

/** `Halo dunia` */
export const kalimat: Pencari = (tokens, i, kurang) => {
  if (kurang !== "TITIK_KOMA") return null;
  const awal = awalPernyataan(tokens, i);
  const akhir = akhirPernyataan(tokens, awal);
  const kata = tokens.slice(awal, akhir + 1);
  if (kata.length < 2 || mengawaliNilai(tokens[akhir + 1])) return null;
  if (
    !kata.every(
      ({ tipe, nilai }, k) => (k > 0 && /^[,!.?]$/.test(String(nilai))) || tipe === "IDENTIFIER",
    )
  ) {
    return null;
  }
  if (kata.some(({ nilai }) => dideklarasikan(tokens, String(nilai)))) return null;
  const pesan =
    'Ini bukan perintah Kawung. Untuk menampilkannya tulis konsol.catat("…"); dan di depan catatan tulis //';
  return { letak: tokens[awal], pesan };
};
