// Members of classes, written like what stands outside of them.

import { padananKawung } from "../../../bahasa/kata-cadangan-js.ts";
import { SEBUTAN_PENANDA } from "../../../bahasa/sebutan.ts";
import { ganti, hapusSampai, isiAntara, sisipSebelum } from "../../sunting.ts";
import { indentasi, kurungTerbuka, mengawaliBaris } from "../../tata-letak.ts";
import { apakahTokenKata, type Token } from "../../token.ts";
import { type Kekeliruan, kurungTerdalam, type Pencari, penutupKurung, sebaris } from "../dasar.ts";
import { pernyataanLain } from "./kata.ts";

/** `kelas A { fungsi b() { } }`, `kelas A { ubah b = 1; }`, `kelas A { b: 1 }` */
export const anggotaKelasLain: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  const kelas = [tokens[pembuka - 2], tokens[pembuka - 4]].some(
    (token) => token?.nilai === "kelas",
  );
  if (tokens[pembuka]?.tipe !== "LBRACE" || !kelas) return null;
  const [kata, token] = [tokens[i - 1], tokens[i]];
  if (mengawaliBaris(tokens, i - 1) && kata.kolom <= indentasi(tokens, pembuka)) {
    const pesan = `Kelas di baris ${tokens[pembuka].baris} belum ditutup: tambahkan "}" sebelum baris ini`;
    // The lines may show that it is a block inside of the class that lacks its end.
    const perbaikan =
      kurungTerbuka(tokens, i) === pembuka ? [sisipSebelum(kata, "}\n")] : undefined;
    return { letak: kata, pesan, perbaikan };
  }
  if (["fungsi", "ubah", "tetap"].includes(String(kata.nilai)) && token.tipe === "IDENTIFIER") {
    const pesan = `Di dalam kelas harus ditulis tanpa "${kata.nilai}": ${token.nilai}`;
    return { letak: kata, pesan, perbaikan: [hapusSampai(kata, token)] };
  }
  if (token.tipe !== "TITIK_DUA" || kata.tipe !== "IDENTIFIER") return null;
  const pesan = `Di dalam kelas nilai diberi dengan "=": ${kata.nilai} = …;`;
  return { letak: token, pesan, perbaikan: [isiAntara(kata, tokens[i + 1], " = ")] };
};

const TURUNAN: readonly unknown[] = ["extends", "inherits", "mewarisi", "warisan", "dari", ":"];

/** `kelas Kucing extends Hewan { }` */
export const turunanLain: Pencari = (tokens, i) => {
  for (const k of [i, i + 1]) {
    const [kelas, anak, kata, induk] = tokens.slice(Math.max(0, k - 2), k + 2);
    if (kelas?.nilai !== "kelas" || !TURUNAN.includes(kata?.nilai)) continue;
    if (induk?.tipe !== "IDENTIFIER") return null;
    const pesan = `Kelas dasar harus disebut dengan "turunan": kelas ${anak.nilai} turunan ${induk.nilai}`;
    const depan = kata.tipe === "TITIK_DUA" ? " turunan" : "turunan";
    return { letak: kata, pesan, perbaikan: [ganti(kata, depan)] };
  }
  return null;
};

/** `static buat() { }`, `private saldo = 1;` */
export const penandaLain: Pencari<Kekeliruan> = (tokens, i) => {
  const [kata, nama] = [tokens[i - 1], tokens[i]];
  const kawung = SEBUTAN_PENANDA.get(String(kata?.nilai));
  if (kawung === undefined || !apakahTokenKata(nama) || !sebaris(kata, nama)) return null;
  const pesan = kawung
    ? `"${kata.nilai}" tidak dikenal di sini: tulis "${kawung}"`
    : `Di sini harus ditulis tanpa "${kata.nilai}": ${nama.nilai}`;
  return { letak: kata, pesan, perbaikan: [hapusSampai(kata, nama, kawung && `${kawung} `)] };
};

/** `kelas Hewan() { }` */
export const kelasBerkurung: Pencari = (tokens, i) => {
  const kepala =
    tokens[i - 2]?.nilai === "kelas" ? i : tokens[i - 1]?.nilai === "kelas" ? i + 1 : -1;
  const penutup = kepala === -1 ? -1 : penutupKurung(tokens, kepala);
  if (tokens[kepala]?.tipe !== "LPAREN" || penutup === -1) return null;
  const letak = tokens[kepala - 1];
  if (penutup > kepala + 1) {
    const pesan = `Nama kelas harus ditulis tanpa kurung. Nilai awalnya diterima konstruktor: kelas ${letak.nilai} { konstruktor(…) { … } }`;
    return { letak, pesan };
  }
  const pesan = `Nama kelas harus ditulis tanpa kurung: kelas ${letak.nilai} { … }`;
  return { letak, pesan, perbaikan: [ganti(tokens[kepala], "", tokens[penutup])] };
};

/** `else if (a)`, `private saldo`: a word of JavaScript that is refused as a name. */
export function kataJsLain(tokens: readonly Token[], i: number): Kekeliruan | null {
  const keliru = pernyataanLain(tokens, i) ?? penandaLain(tokens, i + 1);
  const [perbaikan] = keliru?.perbaikan ?? [];
  // What one word stands for is told where the name is refused.
  const beberapaKata = perbaikan && perbaikan.akhirKolom > tokens[i].akhirKolom;
  return beberapaKata || padananKawung(String(tokens[i].nilai)) === null ? keliru : null;
}
