/** Proves that a formatted text means the same as the text that it was made from. */

import type { Token } from "../inti/token.ts";
import { type HasilPindai, type KodePemformat, type Potongan, uraikan } from "./pemindai.ts";

export interface Pelanggaran {
  kode: KodePemformat;
  pesan: string;
}

/** A record or list of the syntax tree. */
type Rekaman = Readonly<Record<string, unknown>>;

/** Characters of an entry that a message quotes. */
const BATAS_KUTIPAN = 80;

/** Nothing when all that formatting must keep was kept. */
export function verifikasi(lama: HasilPindai, baru: HasilPindai): Pelanggaran | undefined {
  const beda = isiSama(lama.potongan, baru.potongan) ? undefined : cariBeda(lama, baru);
  if (beda) return beda;
  const [mentahLama, mentahBaru] = [lama.barisMentah.size, baru.barisMentah.size];
  if (mentahLama !== mentahBaru) {
    return {
      kode: "V3",
      pesan: `jumlah baris mentah zona berubah (${mentahLama} != ${mentahBaru})`,
    };
  }
  if (terbacaSama(lama.tokens, baru.tokens)) return undefined;
  try {
    if (nilaiSama(uraikan(lama.tokens), uraikan(baru.tokens))) return undefined;
  } catch (galat) {
    const pesan = galat instanceof Error ? galat.message : String(galat);
    return { kode: "V5", pesan: `AST tidak dapat dibandingkan: ${pesan}` };
  }
  return { kode: "V5", pesan: "struktur AST berubah (selain posisi)" };
}

/**
 * Whether everything but white space follows in both texts in the same order. This is what nearly
 * always holds; only where it does not, the difference is looked for and named.
 */
function isiSama(lama: readonly Potongan[], baru: readonly Potongan[]): boolean {
  let b = 0;
  for (const satu of lama) {
    if (apakahSpasi(satu)) continue;
    while (b < baru.length && apakahSpasi(baru[b])) b++;
    if (b === baru.length || !potonganSama(satu, baru[b++])) return false;
  }
  while (b < baru.length && apakahSpasi(baru[b])) b++;
  return b === baru.length;
}

function potonganSama(a: Potongan, b: Potongan): boolean {
  if (a.jenis === "token") {
    return b.jenis === "token" && a.teks === b.teks && a.token.tipe === b.token.tipe;
  }
  return a.jenis === b.jenis && entri(a) === entri(b);
}

function cariBeda(lama: HasilPindai, baru: HasilPindai): Pelanggaran | undefined {
  const beda = (...jenis: Potongan["jenis"][]) => {
    const daftar = ({ potongan }: HasilPindai) =>
      potongan.filter((satu) => jenis.includes(satu.jenis)).map(entri);
    return bedaDaftar(daftar(lama), daftar(baru));
  };
  const token = beda("token");
  if (token) return { kode: "V1", pesan: `urutan token berubah (${token})` };
  const komentar = beda("komentar-baris", "komentar-blok");
  if (komentar) return { kode: "V2", pesan: `urutan/isi komentar berubah (${komentar})` };
  const zona = beda("zona-teks", "zona-isi");
  return zona ? { kode: "V3", pesan: `isi zona berubah (${zona})` } : undefined;
}

/** The first difference in words, or null. */
function bedaDaftar(lama: readonly string[], baru: readonly string[]): string | null {
  if (lama.length !== baru.length) return `jumlah ${lama.length} != ${baru.length}`;
  const i = lama.findIndex((satu, n) => satu !== baru[n]);
  return i < 0 ? null : `elemen ke-${i}: ${kutip(lama[i])} != ${kutip(baru[i])}`;
}

function kutip(isi: string): string {
  return JSON.stringify(isi).slice(0, BATAS_KUTIPAN);
}

/** A piece without what may change in it: the blanks at the end of a comment and in front of its lines. */
function entri(satu: Potongan): string {
  switch (satu.jenis) {
    case "token":
      return `${satu.token.tipe}\0${satu.teks}`;
    case "komentar-baris":
      return satu.teks.replace(/[ \t]+$/, "");
    case "komentar-blok":
      return satu.teks.replace(/\r?\n[^\S\n]*/g, "\n");
    case "zona-teks":
    case "zona-isi":
      return [satu.jenis, satu.zona, satu.peran, satu.teks].join("\0");
    default:
      return satu.teks;
  }
}

function apakahSpasi({ jenis }: Potongan): boolean {
  return jenis === "spasi" || jenis === "akhir-baris";
}

/**
 * Whether the parser must make the same tree of two lists of equal tokens. Of their places it only asks
 * which of them share a line, and whether a sign touches the word or sign before it ("atau=", "<<").
 * Where that changed too, the trees themselves have to be compared, which takes as long as all the rest.
 */
function terbacaSama(lama: readonly Token[], baru: readonly Token[]): boolean {
  if (lama.length !== baru.length) return false;
  for (let i = 1; i < lama.length; i++) {
    if (sebaris(lama, i) !== sebaris(baru, i)) return false;
    if (lama[i].tipe === "OPERATOR" && menempel(lama, i) !== menempel(baru, i)) return false;
  }
  return true;
}

function sebaris(tokens: readonly Token[], i: number): boolean {
  return tokens[i].baris === tokens[i - 1].akhirBaris;
}

/** Only asked where the parser can tell the difference: an "=" behind a word, or the same sign twice. */
function menempel(tokens: readonly Token[], i: number): boolean {
  const [kiri, kanan] = [tokens[i - 1], tokens[i]];
  if (kiri.tipe !== "OPERATOR_KATA" && kiri.nilai !== kanan.nilai) return false;
  return kiri.akhirBaris === kanan.baris && kiri.akhirKolom === kanan.kolom;
}

/** Compares two trees; where something stands in the text does not count. */
function nilaiSama(a: unknown, b: unknown): boolean {
  return a === b || (apakahRekaman(a) && apakahRekaman(b) && rekamanSama(a, b));
}

function rekamanSama(a: Rekaman, b: Rekaman): boolean {
  const medan = Object.keys(a);
  return (
    medan.length === Object.keys(b).length &&
    medan.every((nama) => (/baris|kolom/i.test(nama) ? nama in b : nilaiSama(a[nama], b[nama])))
  );
}

function apakahRekaman(nilai: unknown): nilai is Rekaman {
  return typeof nilai === "object" && nilai !== null;
}
