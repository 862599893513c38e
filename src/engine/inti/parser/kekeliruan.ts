// What people write who come from another language, from school books or from a phone's keyboard, and
// what Kawung has for it. Looked at only where reading has failed: the message then names the mistake
// instead of the sign that the grammar missed.

import { kataBahasa } from "../kata.ts";
import { letakMarkupLepas, PESAN_MARKUP_LEPAS } from "../markup-lepas.ts";
import type { Posisi } from "../simpul.ts";
import { awalBaris } from "../tata-letak.ts";
import { deskripsiTokenManusia, type Token } from "../token.ts";

export interface Kekeliruan {
  letak: Posisi;
  pesan: string;
}

/** Runs of signs that the tokenizer takes apart. */
const OPERATOR_ASING: ReadonlyMap<string, string> = new Map([
  ["==", 'Sama atau tidaknya dua nilai ditanyakan dengan kata "sama_dengan", mis. a sama_dengan b'],
  [
    "===",
    'Sama atau tidaknya dua nilai ditanyakan dengan kata "sama_dengan", mis. a sama_dengan b',
  ],
  ["!=", 'Beda atau tidaknya dua nilai ditanyakan dengan kata "beda_dengan", mis. a beda_dengan b'],
  [
    "!==",
    'Beda atau tidaknya dua nilai ditanyakan dengan kata "beda_dengan", mis. a beda_dengan b',
  ],
  ["=<", 'Kurang dari atau sama dengan ditulis "<="'],
]);

/** Names for the tokenizer, which begin or divide a statement where they stand right. */
const KATA_TEMPAT: ReadonlySet<string> = new Set(
  "pakai dari dalam ekspor kelas turunan konstruktor statis pilih kasus bawaan lakukan html".split(
    " ",
  ),
);

/** Words that say in Indonesian what Kawung has another word for. */
const KATA_LAIN: ReadonlyMap<string, string> = new Map([
  ["kalau", "jika"],
  ["bila", "jika"],
  ["lainnya", "melainkan"],
  ["selainnya", "melainkan"],
  ["jika_tidak", "melainkan"],
  ["bukan", "!"],
  ["tidak", "!"],
  ["variabel", "ubah"],
  ["konstanta", "tetap"],
]);

/** The mistake behind the error at a token, or null when none of these was made. */
export function cariKekeliruan(tokens: readonly Token[], i: number): Kekeliruan | null {
  return (
    markupLepas(tokens, i) ??
    operatorAsing(tokens, i) ??
    penugasanDiKondisi(tokens, i) ??
    kataTerpisah(tokens, i) ??
    kataLain(tokens, i) ??
    komaDesimal(tokens, i) ??
    tandaHilang(tokens, i)
  );
}

/** `f(a, b,)`: only lists and objects may end in a comma. */
export function komaBerlebih(tokens: readonly Token[], i: number): Kekeliruan | null {
  const koma = tokens[i - 1];
  if (koma?.tipe !== "KOMA" || tokens[i].tipe !== "RPAREN") return null;
  return { letak: koma, pesan: 'Tanda "," ini berlebih: sesudahnya tidak ada nilai lagi' };
}

function markupLepas(tokens: readonly Token[], i: number): Kekeliruan | null {
  const letak = letakMarkupLepas(tokens, i);
  return letak && { letak, pesan: PESAN_MARKUP_LEPAS };
}

function operatorAsing(tokens: readonly Token[], i: number): Kekeliruan | null {
  let awal = i;
  while (awal > 0 && menempel(tokens[awal - 1], tokens[awal])) awal--;
  let tulisan = String(tokens[awal].nilai);
  for (let k = awal; menempel(tokens[k], tokens[k + 1]); k++) tulisan += tokens[k + 1].nilai;
  const saran = OPERATOR_ASING.get(tulisan);
  return saran ? { letak: tokens[awal], pesan: `"${tulisan}" tidak dikenal. ${saran}` } : null;
}

/** Whether two signs stand side by side. */
function menempel(satu: Token, dua: Token | undefined): boolean {
  return (
    satu.tipe === "OPERATOR" &&
    dua?.tipe === "OPERATOR" &&
    dua.baris === satu.akhirBaris &&
    dua.kolom === satu.akhirKolom
  );
}

/** `jika (stok = 5)`: there an assignment would be the expression's end. */
function penugasanDiKondisi(tokens: readonly Token[], i: number): Kekeliruan | null {
  const token = tokens[i];
  if (token.tipe !== "OPERATOR" || token.nilai !== "=") return null;
  let tertutup = 0;
  for (let k = i - 1; k > 0 && tokens[k].tipe !== "TITIK_KOMA"; k--) {
    if (tokens[k].tipe === "RPAREN") tertutup++;
    if (tokens[k].tipe !== "LPAREN" || tertutup-- > 0) continue;
    const { tipe, nilai } = tokens[k - 1];
    if (tipe !== "KATA_KUNCI" || !["jika", "atau_jika", "selama"].includes(nilai)) return null;
    const pesan = `"=" memberi nilai dan tidak membandingkan: tulis "sama_dengan", mis. ${nilai} (a sama_dengan b)`;
    return { letak: token, pesan };
  }
  return null;
}

/** `sama dengan`, `atau jika`: two words where Kawung has one. */
function kataTerpisah(tokens: readonly Token[], i: number): Kekeliruan | null {
  for (const awal of [i - 1, i]) {
    const satu = tokens[awal];
    const dua = tokens[awal + 1];
    if (!satu || !dua || satu.baris !== dua.baris) continue;
    const gabungan = `${satu.nilai}_${dua.nilai}`;
    if (!kataBahasa(gabungan)) continue;
    const pesan = `"${satu.nilai} ${dua.nilai}" ditulis sebagai satu kata: ${gabungan}`;
    return { letak: satu, pesan };
  }
  return null;
}

/** A word of the language with a capital, or a word that means the same. */
function kataLain(tokens: readonly Token[], i: number): Kekeliruan | null {
  for (const k of [awalBaris(tokens, i), i - 1, i]) {
    const token = tokens[k];
    if (token?.tipe !== "IDENTIFIER" || token.baris !== tokens[i].baris) continue;
    const { nilai } = token;
    const kecil = nilai.toLowerCase();
    if (nilai !== kecil && (kataBahasa(kecil) || KATA_TEMPAT.has(kecil))) {
      return { letak: token, pesan: `"${nilai}" ditulis dengan huruf kecil: ${kecil}` };
    }
    const lain = KATA_LAIN.get(kecil);
    if (lain) return { letak: token, pesan: `"${nilai}" tidak dikenal di sini: tulis ${lain}` };
  }
  return null;
}

/** `2,5` for 2.5 */
function komaDesimal(tokens: readonly Token[], i: number): Kekeliruan | null {
  const [bulat, koma, desimal] = [tokens[i - 1], tokens[i], tokens[i + 1]];
  if (koma.tipe !== "KOMA" || bulat?.tipe !== "ANGKA" || desimal?.tipe !== "ANGKA") return null;
  if (desimal.kolom !== koma.akhirKolom || desimal.baris !== bulat.baris) return null;
  const pesan = `Angka desimal ditulis dengan titik: ${bulat.nilai}.${desimal.nilai}`;
  return { letak: bulat, pesan };
}

/** `"Total: " total`: two values side by side, one of them a text. */
function tandaHilang(tokens: readonly Token[], i: number): Kekeliruan | null {
  const [kiri, kanan] = [tokens[i - 1], tokens[i]];
  if (!kiri || kiri.akhirBaris !== kanan.baris) return null;
  const teks = (token: Token) => token.tipe === "STRING" || token.tipe === "TEMPLATE";
  const nilai = (token: Token) =>
    teks(token) || token.tipe === "IDENTIFIER" || token.tipe === "ANGKA";
  if (!(teks(kiri) && nilai(kanan)) && !(teks(kanan) && kiri.tipe === "ANGKA")) return null;
  const pesan = `Di antara ${deskripsiTokenManusia(kiri)} dan ${deskripsiTokenManusia(kanan)} kurang tanda, mis. "+" atau ","`;
  return { letak: kanan, pesan };
}
