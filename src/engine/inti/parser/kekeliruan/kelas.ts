// Members of classes, written like what stands outside of them.

import { ganti, hapusSampai } from "../../sunting.ts";
import { kurungTerdalam, type Pencari, penutupKurung } from "./dasar.ts";

/** `kelas A { fungsi b() { } }`, `kelas A { ubah b = 1; }`, `kelas A { b: 1 }` */
export const anggotaKelasLain: Pencari = (tokens, i) => {
  const pembuka = kurungTerdalam(tokens, i);
  const kelas = [tokens[pembuka - 2], tokens[pembuka - 4]].some(
    (token) => token?.nilai === "kelas",
  );
  if (tokens[pembuka]?.tipe !== "LBRACE" || !kelas) return null;
  const [kata, token] = [tokens[i - 1], tokens[i]];
  if (["fungsi", "ubah", "tetap"].includes(String(kata.nilai)) && token.tipe === "IDENTIFIER") {
    const pesan = `Di dalam kelas ditulis tanpa "${kata.nilai}": ${token.nilai}`;
    return { letak: kata, pesan, perbaikan: [hapusSampai(kata, token)] };
  }
  if (token.tipe !== "TITIK_DUA" || kata.tipe !== "IDENTIFIER") return null;
  const pesan = `Di dalam kelas nilai diberi dengan "=": ${kata.nilai} = …;`;
  return { letak: token, pesan, perbaikan: [ganti(kata, `${kata.nilai} =`, token)] };
};

/** `kelas Hewan() { }` */
export const kelasBerkurung: Pencari = (tokens, i) => {
  const [kelas, nama] = [tokens[i - 2], tokens[i - 1]];
  const kepala = kelas?.nilai === "kelas" ? i : tokens[i - 1]?.nilai === "kelas" ? i + 1 : -1;
  const penutup = kepala === -1 ? -1 : penutupKurung(tokens, kepala);
  if (tokens[kepala]?.tipe !== "LPAREN" || penutup === -1) return null;
  const sebutan = kepala === i ? nama : tokens[i];
  const pesan = `Nama kelas ditulis tanpa kurung: kelas ${sebutan.nilai} { … }`;
  return {
    letak: sebutan,
    pesan,
    perbaikan: [ganti(sebutan, String(sebutan.nilai), tokens[penutup])],
  };
};
