// Names that are written as in everyday speech.

import { FUNGSI_PUSTAKA } from "../../../bahasa/sebutan.ts";
import { ganti, hapusSampai, isiAntara } from "../../sunting.ts";
import { apakahTokenKata, type TipeToken, type Token } from "../../token.ts";
import { dideklarasikan, kutipan, menempel, type Pencari, sebaris, tertulis } from "../dasar.ts";

/** In either direction; a longer text is no name or phrase that lacks a sign. */
const KATA_TERBANYAK = 12;
const JENIS = /^(?:int|integer|float|double|number|string|str|char|bool|boolean)$/i;
const POLA_NAMA = /^[A-Za-z_][A-Za-z0-9_]*$/;
/** What stands around a value, and so around a text. */
const SEBELUM_TEKS: ReadonlySet<unknown> = new Set(["(", "[", "=", ":", ",", "+", "kembalikan"]);
const SESUDAH_TEKS: ReadonlySet<TipeToken> = new Set<TipeToken>([
  "RPAREN",
  "RBRACKET",
  "RBRACE",
  "KOMA",
  "TITIK_KOMA",
]);

function mendeklarasikan(token: Token | undefined): boolean {
  return (
    token !== undefined &&
    (["tetap", "ubah", "fungsi"].includes(String(token.nilai)) || token.nilai === "kelas")
  );
}

/** `ubah nama saya = 1`, `ubah nama-saya = 1`, `fungsi hitung total()` */
export const namaBerspasi: Pencari = (tokens, i) => {
  let awal = i;
  while (awal > Math.max(0, i - KATA_TERBANYAK) && !mendeklarasikan(tokens[awal - 1])) awal--;
  if (!mendeklarasikan(tokens[awal - 1]) || !sebaris(tokens[awal - 1], tokens[i])) return null;
  const celah: [Token, Token][] = [];
  let akhir = awal;
  while (apakahTokenKata(tokens[akhir])) {
    const garis = tokens[akhir + 1].nilai === "-" && menempel(tokens[akhir], tokens[akhir + 1]);
    const berikut = akhir + (garis ? 2 : 1);
    if (!apakahTokenKata(tokens[berikut]) || !sebaris(tokens[akhir], tokens[berikut])) break;
    celah.push([tokens[akhir], tokens[berikut]]);
    akhir = berikut;
  }
  const sesudah = tokens[awal - 1].nilai === "fungsi" ? "(" : "=";
  if (celah.length === 0 || akhir < i || tokens[akhir + 1].nilai !== sesudah) return null;
  const kata = tokens.slice(awal, akhir + 1);
  const nama = kata.filter(({ nilai }) => nilai !== "-").map(({ nilai }) => nilai);
  const tanda = kata.length > nama.length ? 'tanda "-"' : "spasi";
  // `jum lah`, where the rest of the program has `jumlah`
  const sambungan = tertulis(tokens, nama.join("")) ? "" : "_";
  const pesan = `Nama tidak boleh memuat ${tanda}: tulis ${nama.join(sambungan)}`;
  const perbaikan = celah.map(([kiri, kanan]) => isiAntara(kiri, kanan, sambungan));
  return { letak: tokens[awal], pesan, perbaikan };
};

/** `konsol.catat(nama saya)`, when only `nama_saya` is declared */
export const namaTerpisah: Pencari = (tokens, i) => {
  const [satu, dua] = [tokens[i - 1], tokens[i]];
  if (satu?.tipe !== "IDENTIFIER" || dua.tipe !== "IDENTIFIER") return null;
  const nama = `${satu.nilai}_${dua.nilai}`;
  if (!dideklarasikan(tokens, nama) && !FUNGSI_PUSTAKA.has(nama)) return null;
  const pesan = `Nama tidak boleh memuat spasi: tulis ${nama}`;
  const lain = [satu, dua].some(({ nilai }) => dideklarasikan(tokens, String(nilai)));
  return { letak: satu, pesan, perbaikan: lain ? undefined : [isiAntara(satu, dua, "_")] };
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
    return { letak: token, pesan: `Nama harus ditulis tanpa tanda kutip: ${token.nilai}` };
  }
  if (["tetap", "ubah"].includes(String(token.nilai)) && berikut?.tipe === "IDENTIFIER") {
    const pesan = `Di sini nama harus ditulis tanpa "${token.nilai}": ${berikut.nilai}`;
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
  if (!JENIS.test(jenis.nilai) || tertulis(tokens, jenis.nilai, 2)) return null;
  const pesan = `Jenis nilai tidak ditulis di sini: tulis ${nama.nilai}, tanpa "${jenis.nilai}"`;
  return { letak: jenis, pesan, perbaikan: [hapusSampai(jenis, nama)] };
};

/** `ubah x, y = 5;`, `ubah x = 1, y = 2;` */
export const beberapaNama: Pencari = (tokens, i) => {
  const [koma, lain] = [tokens[i], tokens[i + 1]];
  let awal = i;
  while (awal > Math.max(0, i - KATA_TERBANYAK) && !mendeklarasikan(tokens[awal])) awal--;
  const [kata, nama] = tokens.slice(awal, awal + 2);
  if (
    !["tetap", "ubah"].includes(String(kata.nilai)) ||
    koma.tipe !== "KOMA" ||
    lain?.tipe !== "IDENTIFIER"
  )
    return null;
  if (!sebaris(kata, koma) || (awal < i - 2 && tokens[i + 2].nilai !== "=")) return null;
  const pesan = "Setiap nama dideklarasikan sendiri:";
  const contoh = `${kata.nilai} ${lain.nilai} = …;`;
  return awal < i - 2
    ? { letak: koma, pesan: `${pesan} ${contoh}`, tambahan: true }
    : { letak: koma, pesan: `${pesan} ${kata.nilai} ${nama.nilai} = …; ${contoh}` };
};

/** `ubah harga;`, `ubah harga - 5000;` */
export const tanpaNilai: Pencari = (tokens, i) => {
  const [kata, nama, token] = [tokens[i - 2], tokens[i - 1], tokens[i]];
  if (kata?.nilai !== "tetap" && kata?.nilai !== "ubah") return null;
  if (nama.tipe !== "IDENTIFIER" || !sebaris(nama, token)) return null;
  const awalan = `${kata.nilai} ${nama.nilai} =`;
  if (token.tipe === "TITIK_KOMA") {
    return { letak: token, pesan: `Beri nilai, mis. ${awalan} 0;`, tambahan: true };
  }
  const pesan = `Sesudah nama baru harus ada "=": ${awalan} …;`;
  return token.nilai === "-" ? { letak: token, pesan } : null;
};

/** `konsol.catat(halo dunia)`, `ubah kota = kota tua;`, `["Soto", Mie Ayam]` */
export const teksTanpaKutip: Pencari = (tokens, i) => {
  let awal = i;
  while (awal > Math.max(0, i - KATA_TERBANYAK) && kataBiasa(tokens, awal - 1)) awal--;
  let akhir = i;
  while (akhir < i + KATA_TERBANYAK && kataBiasa(tokens, akhir + 1)) akhir++;
  const [sebelum, sesudah] = [tokens[awal - 1], tokens[akhir + 1]];
  if (!kataBiasa(tokens, i) || akhir === awal || !SEBELUM_TEKS.has(sebelum?.nilai)) return null;
  if (!SESUDAH_TEKS.has(sesudah.tipe)) return null;
  if (!sebaris(tokens[awal], tokens[akhir])) return null;
  const kata = tokens.slice(awal, akhir + 1).map(({ nilai }) => nilai);
  const teks = `"${kata.join(" ")}"`;
  return {
    letak: tokens[awal],
    pesan: `Teks harus diapit tanda kutip: ${teks}`,
    perbaikan: [ganti(tokens[awal], teks, tokens[akhir])],
  };
};

/** A word that is neither the program's nor the language's. */
function kataBiasa(tokens: readonly Token[], k: number): boolean {
  const token = tokens[k];
  return token?.tipe === "IDENTIFIER" && !dideklarasikan(tokens, token.nilai);
}

/** `"Ia berkata "ya" kepada saya"` */
export const kutipDalamTeks: Pencari = (tokens, i) => {
  const awal = tokens[i - 1];
  let akhir = i;
  while (apakahTokenKata(tokens[akhir]) && sebaris(awal, tokens[akhir])) akhir++;
  const penutup = tokens[akhir];
  if (akhir === i || awal?.tipe !== "STRING" || penutup?.tipe !== "STRING") return null;
  if (!menempel(awal, tokens[i]) || !menempel(tokens[akhir - 1], penutup)) return null;
  if (tokens.slice(i, akhir).some(({ nilai }) => dideklarasikan(tokens, String(nilai))))
    return null;
  const isi = `${awal.nilai}"${kutipan(tokens, i, akhir - 1)}"${penutup.nilai}`;
  const pesan = `Teks yang memuat tanda " harus diapit kutip tunggal: '${isi}'`;
  const sama = !/['\\\n…]/.test(isi);
  return { letak: awal, pesan, perbaikan: sama ? [ganti(awal, `'${isi}'`, penutup)] : undefined };
};
