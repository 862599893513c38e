/** Proves that a formatted text means the same as the text that it was made from. */

import type { Program } from "../inti/simpul.ts";
import type { TokenTeks } from "../inti/token.ts";
import { pesanGalat } from "../kesalahan.ts";
import type { Bertahap } from "../util/bertahap.ts";
import {
  akhirDari,
  apakahKomentar,
  awalDari,
  type HasilPindai,
  type KodePemformat,
  tanpaBlankTepi,
  uraikan,
} from "./pemindai.ts";
import type { Potongan } from "./potongan.ts";

export interface Pelanggaran {
  kode: KodePemformat;
  pesan: string;
}

/** A record or list of the syntax tree. */
type Rekaman = Readonly<Record<string, unknown>>;

const POTONGAN_PER_LANGKAH = 5000;
/** Characters of an entry that a message quotes. */
const BATAS_KUTIPAN = 80;

/** Nothing when all that formatting must keep was kept. */
export function* verifikasi(
  lama: HasilPindai,
  baru: HasilPindai,
): Bertahap<Pelanggaran | undefined> {
  const kesamaan = yield* bandingkan(lama, baru);
  const beda = kesamaan === "berbeda" ? cariBeda(lama, baru) : undefined;
  if (beda) return beda;
  const [mentahLama, mentahBaru] = [jumlahMentah(lama), jumlahMentah(baru)];
  if (mentahLama !== mentahBaru) {
    return {
      kode: "V3",
      pesan: `jumlah baris mentah zona berubah (${mentahLama} != ${mentahBaru})`,
    };
  }
  if (kesamaan === "sama") return undefined;
  try {
    const asal = yield* uraikan(lama.tokens);
    const hasil = yield* uraikan(baru.tokens);
    if (yield* programSama(asal, hasil)) return undefined;
  } catch (galat) {
    return { kode: "V5", pesan: `AST tidak dapat dibandingkan: ${pesanGalat(galat)}` };
  }
  return { kode: "V5", pesan: "struktur AST berubah (selain posisi)" };
}

/**
 * "sama": both texts hold the same pieces, and the parser must make the same tree of them. Of the places
 * of tokens it only asks which of them share a line, and whether a sign touches the word or sign before
 * it ("atau=", "<<"). Where that changed ("tata-letak"), the trees themselves have to be compared, which
 * takes longer than all the rest.
 */
function* bandingkan(
  lama: HasilPindai,
  baru: HasilPindai,
): Bertahap<"sama" | "tata-letak" | "berbeda"> {
  const jumlah = lama.potongan.jumlah;
  if (jumlah !== baru.potongan.jumlah) return "berbeda";
  let tataLetak = false;
  for (let i = 0; i < jumlah; i++) {
    if (i % POTONGAN_PER_LANGKAH === 0) yield;
    const a = lama.potongan.ambil(i);
    const b = baru.potongan.ambil(i);
    if (a.tipe !== b.tipe) return "berbeda";
    if (apakahTertulis(a) && apakahTertulis(b)) {
      if (a.nilai !== b.nilai) return "berbeda";
    } else if (apakahZona(a) || teksDari(lama, a) !== teksDari(baru, b)) {
      if (entri(lama, a) !== entri(baru, b)) return "berbeda";
    }
    if (i === 0 || tataLetak) continue;
    tataLetak = hubungan(lama.potongan.ambil(i - 1), a) !== hubungan(baru.potongan.ambil(i - 1), b);
  }
  return tataLetak ? "tata-letak" : "sama";
}

/** What the parser can see of the place of a token behind another. */
function hubungan(kiri: Potongan, kanan: Potongan): "menempel" | "sebaris" | "terpisah" {
  if (kiri.akhirBaris !== kanan.baris) return "terpisah";
  return kanan.tipe === "OPERATOR" &&
    kiri.akhirKolom === kanan.kolom &&
    (kiri.tipe === "OPERATOR_KATA" || (kiri.tipe === "OPERATOR" && kiri.nilai === kanan.nilai))
    ? "menempel"
    : "sebaris";
}

/** Whether it is a token whose value is its text as written. */
function apakahTertulis(satu: Potongan): satu is TokenTeks {
  switch (satu.tipe) {
    case "ANGKA":
    case "STRING":
    case "REGEX":
    case "TEMPLATE":
    case "HTML_BLOK":
    case "EOF":
    case "komentar-baris":
    case "komentar-blok":
    case "zona-teks":
    case "zona-isi":
      return false;
    default:
      return true;
  }
}

function cariBeda(lama: HasilPindai, baru: HasilPindai): Pelanggaran | undefined {
  const beda = (termasuk: (satu: Potongan) => boolean) => {
    const daftar = (sumber: HasilPindai) =>
      sumber.potongan.saring(termasuk).map((satu) => entri(sumber, satu));
    return bedaDaftar(daftar(lama), daftar(baru));
  };
  const token = beda((satu) => !apakahKomentar(satu) && !apakahZona(satu));
  if (token) return { kode: "V1", pesan: `urutan token berubah (${token})` };
  const komentar = beda(apakahKomentar);
  if (komentar) return { kode: "V2", pesan: `urutan/isi komentar berubah (${komentar})` };
  const zona = beda(apakahZona);
  return zona ? { kode: "V3", pesan: `isi zona berubah (${zona})` } : undefined;
}

function apakahZona({ tipe }: Potongan): boolean {
  return tipe === "zona-teks" || tipe === "zona-isi";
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

function teksDari(sumber: HasilPindai, satu: Potongan): string {
  return sumber.teks.slice(awalDari(sumber, satu), akhirDari(sumber, satu));
}

/** A piece without what may change in it: the blanks at the end of a comment and in front of its lines. */
function entri(sumber: HasilPindai, satu: Potongan): string {
  const teks = teksDari(sumber, satu);
  switch (satu.tipe) {
    case "komentar-baris":
      return teks.slice(...tanpaBlankTepi(teks, 0, teks.length));
    case "komentar-blok":
      return teks.replace(/\r?\n[^\S\n]*/g, "\n");
    case "zona-teks":
    case "zona-isi":
      return [satu.tipe, satu.zona, satu.peran, teks].join("\0");
    default:
      return `${satu.tipe}\0${teks}`;
  }
}

function jumlahMentah({ baris }: HasilPindai): number {
  return baris.reduce((jumlah, { mentah }) => jumlah + (mentah ? 1 : 0), 0);
}

/** One statement of the file a step. */
function* programSama(a: Program, b: Program): Bertahap<boolean> {
  if (a.badan.length !== b.badan.length) return false;
  for (let i = 0; i < a.badan.length; i++) {
    if (!nilaiSama(a.badan[i], b.badan[i])) return false;
    yield;
  }
  return nilaiSama({ ...a, badan: null }, { ...b, badan: null });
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
