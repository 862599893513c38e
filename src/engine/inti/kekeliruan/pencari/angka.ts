// Numbers as they stand on a price tag or in a school book. What they are worth only their author knows.

import { ganti } from "../../sunting.ts";
import { membukaObjek } from "../../tata-letak.ts";
import type { Token } from "../../token.ts";
import {
  dideklarasikan,
  kurungTerdalam,
  menempel,
  type Pencari,
  penutupKurung,
  tulisan,
} from "../dasar.ts";

const KELIPATAN: ReadonlyMap<string, number> = new Map([
  ["rb", 1e3],
  ["ribu", 1e3],
  ["k", 1e3],
  ["jt", 1e6],
  ["juta", 1e6],
  ["miliar", 1e9],
  ["milyar", 1e9],
]);

/** The digits as they stand in the text, where a number has lost its leading zeros. */
function digit({ nilai, kolom, akhirKolom }: Token): string {
  return String(nilai).padStart(akhirKolom - kolom, "0");
}

/** `1,500,000`, and not `1,500,000.5` or a list */
export const pemisahRibuan: Pencari = (tokens, i) => {
  const awal = i - 1;
  let akhir = awal;
  while (tokens[akhir + 1].tipe === "KOMA" && rapat(tokens, akhir + 1)) akhir += 2;
  const kelompok = tokens.slice(i, akhir + 1).filter(({ tipe }) => tipe === "ANGKA");
  if (kelompok.length < 2 || tokens[awal]?.tipe !== "ANGKA") return null;
  if (kelompok.some((satu) => digit(satu).length !== 3 || !/^\d+$/.test(digit(satu)))) return null;
  const angka = [tokens[awal], ...kelompok].map(digit).join("");
  return { letak: tokens[awal], pesan: `Angka harus ditulis tanpa pemisah ribuan: ${angka}` };
};

/** Whether a sign has a number close on either side. */
function rapat(tokens: readonly Token[], i: number): boolean {
  const [kiri, tanda, kanan] = [tokens[i - 1], tokens[i], tokens[i + 1]];
  if (kiri?.tipe !== "ANGKA" || kanan?.tipe !== "ANGKA") return false;
  return menempel(kiri, tanda) && menempel(tanda, kanan);
}

/** `2,5` and `15,000` */
export const komaDalamAngka: Pencari = (tokens, i) => {
  // `{ berat: 2,5 }` is only found out behind the 5.
  const k = tokens[i].tipe === "KOMA" && rapat(tokens, i) ? i : i - 2;
  if (tokens[k]?.tipe !== "KOMA" || !rapat(tokens, k)) return null;
  if (k !== i && !membukaObjek(tokens, kurungTerdalam(tokens, i))) return null;
  const [bulat, pecahan] = [digit(tokens[k - 1]).replace(".", ""), digit(tokens[k + 1])];
  if (ribuanBerkoma(tokens, k)) {
    // The other prices of the list are most likely written so as well.
    const daftar = kurungTerdalam(tokens, kurungTerdalam(tokens, k));
    const akhir = Math.max(k + 1, penutupKurung(tokens, daftar));
    const koma = tokens
      .slice(k, akhir)
      .flatMap((_, n) => (ribuanBerkoma(tokens, k + n) ? k + n : []));
    return {
      letak: tokens[k - 1],
      pesan: `Ribuan harus ditulis tanpa koma: ${bulat}${pecahan}`,
      perbaikan: koma.map((n) =>
        ganti(tokens[n - 1], digit(tokens[n - 1]) + digit(tokens[n + 1]), tokens[n + 1]),
      ),
    };
  }
  const ribuan = pecahan.length === 3 ? `, ribuan tanpa tanda: ${bulat}${pecahan}` : "";
  const pesan = `Angka desimal harus ditulis dengan titik: ${bulat}.${pecahan}${ribuan}. Untuk daftar tulis [${bulat}, ${pecahan}]`;
  return { letak: tokens[k - 1], pesan };
};

/** `15,000`: nobody writes a decimal with three digits of which the last says nothing. */
function ribuanBerkoma(tokens: readonly Token[], koma: number): boolean {
  return (
    tokens[koma].tipe === "KOMA" &&
    rapat(tokens, koma) &&
    /^\d{1,3}$/.test(digit(tokens[koma - 1])) &&
    /^\d\d0$/.test(digit(tokens[koma + 1]))
  );
}

/** `07:30` */
export const jamTanpaKutip: Pencari = (tokens, i) => {
  if (tokens[i].tipe !== "TITIK_DUA" || !rapat(tokens, i)) return null;
  const [jam, menit] = [digit(tokens[i - 1]), digit(tokens[i + 1])];
  if (menit.length !== 2) return null;
  return { letak: tokens[i - 1], pesan: `Jam harus ditulis sebagai teks: "${jam}:${menit}"` };
};

/** `15rb`, `15 ribu`, `5kg`, `2a` */
export const satuanSesudahAngka: Pencari = (tokens, i) => {
  const [angka, satuan] = [tokens[i - 1], tokens[i]];
  if (angka?.tipe !== "ANGKA" || satuan.tipe !== "IDENTIFIER") return null;
  // What goes on is a value of its own.
  if (["TITIK", "LPAREN", "LBRACKET", "TITIK_DUA"].includes(tokens[i + 1].tipe)) return null;
  if (dideklarasikan(tokens, satuan.nilai)) {
    if (!menempel(angka, satuan)) return null;
    const pesan = `Tanda kali selalu ditulis: ${angka.nilai} * ${satuan.nilai}`;
    return { letak: satuan, pesan };
  }
  const kelipatan = KELIPATAN.get(satuan.nilai.toLowerCase());
  const pesan = kelipatan
    ? `Angka harus ditulis lengkap dengan nolnya: ${Number(angka.nilai) * kelipatan}`
    : `Angka harus ditulis tanpa satuan: ${angka.nilai}`;
  return { letak: satuan, pesan };
};

/** `Rp 15000`, `Rp. 15.000`, `Rp15.000,-` */
export const mataUang: Pencari = (tokens, i) => {
  const titik = tokens[i - 1]?.tipe === "TITIK" ? 1 : 0;
  const [awalan, angka] = [tokens[i - 1 - titik], tokens[i]];
  const [, uang, depan] = /^(rp|idr|usd)(\d*)$/i.exec(String(awalan?.nilai)) ?? [];
  if (angka.tipe !== "ANGKA" || !uang) return null;
  const ribuan = depan !== "" || /^\d{1,3}\.\d{3}$/.test(angka.nilai);
  const nilai = ribuan ? depan + digit(angka).replace(".", "") : angka.nilai;
  const pesan = `Angka harus ditulis tanpa "${uang}": ${nilai}`;
  const denganObat = {
    letak: awalan,
    pesan,
    perbaikan: [ganti(awalan, nilai, akhirHarga(tokens, i))],
  };
  return [denganObat, { letak: awalan, pesan }];
};

/** The last token of `15.000,-` and `15.000,00` */
function akhirHarga(tokens: readonly Token[], i: number): Token {
  const [angka, koma, sen] = tokens.slice(i, i + 3);
  const rapat = koma.tipe === "KOMA" && menempel(angka, koma) && menempel(koma, sen);
  return rapat && (sen.nilai === "-" || digit(sen) === "00") ? sen : angka;
}

/** `15000,-` */
export const akhiranHarga: Pencari = (tokens, i) => {
  const [angka, koma, garis, akhir] = tokens.slice(Math.max(0, i - 1), i + 3);
  if (angka?.tipe !== "ANGKA" || koma?.tipe !== "KOMA" || garis?.nilai !== "-") return null;
  if (!menempel(koma, garis) || akhir.tipe !== "TITIK_KOMA") return null;
  const pesan = `Angka harus ditulis tanpa ",-": ${angka.nilai}`;
  return { letak: koma, pesan, perbaikan: [ganti(koma, "", garis)] };
};

/** `harga * 10%` */
export const persen: Pencari = (tokens, i) => {
  const [angka, tanda] = [tokens[i - 2], tokens[i - 1]];
  const kata = /^(?:persen|percent)$/i.test(String(tokens[i].nilai));
  if (kata && tanda?.tipe === "ANGKA") return pesanPersen(tanda, tokens[i]);
  return tanda?.nilai === "%" && angka?.tipe === "ANGKA" ? pesanPersen(angka, tanda) : null;
};

function pesanPersen(angka: Token, letak: Token) {
  const bagian = `${tulisan(angka)} / 100`;
  const pesan = `Persen harus ditulis sebagai pembagian, mis. harga * ${bagian}, atau harga - harga * ${bagian}`;
  return { letak, pesan };
}
