/**
 * What is known of the value before a dot. Its statement is being typed and has no tree yet, so the value
 * is read from the tokens before the dot; the names in it lead to what stands above.
 */

import { jenisNilai } from "../../analisis/util/jenis-nilai.ts";
import type { JenisNilai } from "../../bahasa/anggota-nilai.ts";
import { hasilAnggota } from "../../bahasa/anggota-nilai.ts";
import { KesalahanParser, Parser } from "../../inti/parser.ts";
import type { Ekspresi, Posisi } from "../../inti/simpul.ts";
import { apakahTitikAkses, type Token } from "../../inti/token.ts";
import { jumlahSampai } from "../model/posisi.ts";
import type { ModelDokumen, NamaTerlihat } from "../model.ts";
import { pembukaDari, penutupDari } from "./kurung.ts";

export type JenisPenerima =
  JenisNilai | "elemen" | "daftar_kelas" | "peristiwa" | "basis data" | "koneksi";

export interface Penerima {
  jenis: JenisPenerima | null;
  /** The keys of an object that the source shows. */
  kunci: readonly string[] | null;
  /** The name of the class that it was made with. */
  kelas: string | null;
}

interface Konteks {
  model: ModelDokumen;
  terlihat: ReadonlyMap<string, NamaTerlihat>;
  /** Those before the dot. */
  tokens: readonly Token[];
}

const TAK_DIKENAL: Penerima = { jenis: null, kunci: null, kelas: null };
/** How many steps lead from a value to the literal that it comes from. */
const LANGKAH_TERBANYAK = 12;
/** In tokens: how far back a name is looked for that no table has yet. */
const JANGKAUAN = 2000;

/** What calls and members give that the tables of plain values don't know. */
const HASIL_LAIN: ReadonlyMap<string, JenisPenerima> = new Map<string, JenisPenerima>([
  ["pilih", "elemen"],
  ["dokumen.cari", "elemen"],
  ["dokumen.dari_id", "elemen"],
  ["dokumen.buat", "elemen"],
  ["dokumen.badan", "elemen"],
  ["dokumen.elemen_aktif", "elemen"],
  ["pilih_semua", "larik"],
  ["dokumen.cari_semua", "larik"],
  ["basisData.buka", "koneksi"],
]);
const SIFAT_ELEMEN: ReadonlyMap<string, JenisPenerima> = new Map<string, JenisPenerima>([
  ["daftar_kelas", "daftar_kelas"],
  ["teks", "teks"],
  ["nilai", "teks"],
  ["cari", "elemen"],
  ["sasaran", "elemen"],
]);

/** Methods that give one item of their list, and those that give a list of the same items. */
const PEMBERI_ISI = new Set("temukan buang_akhir buang_awal".split(" "));
const PEMBERI_SEJENIS = new Set("saring urutkan balik potong sambung".split(" "));
const PENDENGAR: readonly unknown[] = ["dengarkan", "delegasi", "addEventListener"];

/** `posisi` is where the member's name begins. */
export function penerimaDi(
  model: ModelDokumen,
  posisi: Posisi,
  terlihat: ReadonlyMap<string, NamaTerlihat>,
): Penerima {
  const semua = model.semuaToken;
  const sebelum = { baris: posisi.baris, kolom: posisi.kolom - 1 };
  let titik = jumlahSampai(semua, sebelum, (token) => token) - 1;
  while (titik > 0 && !apakahTitikAkses(semua[titik].tipe)) titik--;
  if (titik < 1) return TAK_DIKENAL;
  const nilai = bacaNilai(semua, titik - 1);
  const konteks = { model, terlihat, tokens: semua.slice(Math.max(0, titik - JANGKAUAN), titik) };
  if (!nilai) return TAK_DIKENAL;
  const sumber = asal(nilai, konteks, LANGKAH_TERBANYAK);
  const pembuat = sumber?.tipe === "Baru" ? sumber.pemanggil : null;
  return {
    jenis: jenisDari(nilai, konteks, LANGKAH_TERBANYAK),
    kunci: sumber?.tipe === "Objek" ? kunciObjek(sumber) : null,
    kelas: pembuat?.tipe === "Identifier" ? pembuat.nama : null,
  };
}

/** The expression that ends at a token, as far back as it is one chain; null when it cannot be read. */
function bacaNilai(tokens: readonly Token[], akhir: number): Ekspresi | null {
  const awal = awalRantai(tokens, akhir);
  if (awal < 0) return null;
  const { akhirBaris: baris, akhirKolom: kolom } = tokens[akhir];
  const eof: Token = {
    tipe: "EOF",
    nilai: null,
    baris,
    kolom,
    akhirBaris: baris,
    akhirKolom: kolom,
  };
  const parser = new Parser([...tokens.slice(awal, akhir + 1), eof]);
  try {
    const ekspresi = parser.parseEkspresi();
    return parser.apakahSelesai() ? ekspresi : null;
  } catch (galat) {
    if (galat instanceof KesalahanParser) return null;
    throw galat;
  }
}

/** The index at which a chain of names, calls and indexes begins that ends at a token; -1 without one. */
function awalRantai(tokens: readonly Token[], akhir: number): number {
  let i = akhir;
  for (;;) {
    while (i >= 0 && ["RPAREN", "RBRACKET"].includes(tokens[i].tipe)) {
      const pembuka = pembukaDari(tokens, i);
      if (pembuka < 0) return -1;
      const pemilik = tokens[pembuka - 1];
      const sendiri = !pemilik || !["IDENTIFIER", "RPAREN", "RBRACKET"].includes(pemilik.tipe);
      if (sendiri) return pembuka;
      i = pembuka - 1;
    }
    if (i < 0) return -1;
    if (!apakahTitikAkses(tokens[i - 1]?.tipe)) break;
    i -= 2;
  }
  return tokens[i - 1]?.nilai === "baru" ? i - 1 : i;
}

/** The literal that a value comes from. */
function asal(nilai: Ekspresi, konteks: Konteks, sisa: number): Ekspresi | null {
  if (sisa === 0) return null;
  const lanjut = (satu: Ekspresi) => asal(satu, konteks, sisa - 1);
  const isi = (satu: Ekspresi): Ekspresi | null => {
    const daftar = lanjut(satu);
    const pertama = daftar?.tipe === "Array" ? daftar.elemen[0] : null;
    return pertama && pertama.tipe !== "Sebar" ? lanjut(pertama) : null;
  };
  switch (nilai.tipe) {
    case "Identifier": {
      const info = konteks.terlihat.get(nilai.nama)?.info;
      if (info && "nodeNilai" in info && info.nodeNilai) return lanjut(info.nodeNilai);
      const sumber = sumberIsi(nilai.nama, konteks.tokens);
      return sumber && isi(sumber);
    }
    case "AksesIndeks":
      return isi(nilai.objek);
    case "AksesAnggota": {
      const objek = lanjut(nilai.objek);
      if (objek?.tipe !== "Objek") return null;
      for (const properti of objek.properti) {
        const sama = "kunci" in properti && properti.kunci === nilai.properti;
        if (sama && properti.jenis !== "terhitung") return lanjut(properti.nilai);
      }
      return null;
    }
    case "Panggilan": {
      const { pemanggil } = nilai;
      if (pemanggil.tipe !== "AksesAnggota") return null;
      if (PEMBERI_ISI.has(pemanggil.properti)) return isi(pemanggil.objek);
      return PEMBERI_SEJENIS.has(pemanggil.properti) ? lanjut(pemanggil.objek) : null;
    }
    default:
      return nilai;
  }
}

function jenisDari(nilai: Ekspresi, konteks: Konteks, sisa: number): JenisPenerima | null {
  if (sisa === 0) return null;
  const { model, terlihat, tokens } = konteks;
  const literal = asal(nilai, konteks, sisa);
  const dikenal = literal && model.tabel && jenisNilai(literal, model.tabel);
  if (dikenal) return dikenal;
  switch (nilai.tipe) {
    case "Identifier": {
      const info = terlihat.get(nilai.nama)?.info;
      if (info && "nodeNilai" in info && info.nodeNilai) {
        return jenisDari(info.nodeNilai, konteks, sisa - 1);
      }
      return nilai.nama === "basisData" ? "basis data" : jenisParameter(nilai.nama, tokens);
    }
    case "Panggilan": {
      const { pemanggil } = nilai;
      if (pemanggil.tipe === "Identifier") return HASIL_LAIN.get(pemanggil.nama) ?? null;
      return pemanggil.tipe === "AksesAnggota" ? jenisAnggota(pemanggil, konteks, sisa) : null;
    }
    case "Baru":
      return nilai.pemanggil.tipe === "Identifier" ? jenisBaru(nilai.pemanggil.nama) : null;
    case "AksesAnggota":
      return jenisAnggota(nilai, konteks, sisa);
    default:
      return null;
  }
}

const KELAS: ReadonlyMap<string, JenisNilai> = new Map([
  ["Tanggal", "tanggal"],
  ["Peta", "peta"],
  ["Himpunan", "himpunan"],
  ["Galat", "galat"],
]);

function jenisBaru(kelas: string): JenisNilai | null {
  return KELAS.get(kelas) ?? null;
}

function jenisAnggota(
  { objek, properti }: Extract<Ekspresi, { tipe: "AksesAnggota" }>,
  konteks: Konteks,
  sisa: number,
): JenisPenerima | null {
  const lain = objek.tipe === "Identifier" && HASIL_LAIN.get(`${objek.nama}.${properti}`);
  if (lain) return lain;
  const jenis = jenisDari(objek, konteks, sisa - 1);
  if (jenis === "elemen" || jenis === "peristiwa") return SIFAT_ELEMEN.get(properti) ?? null;
  if (jenis === "basis data" || jenis === "koneksi" || jenis === "daftar_kelas") return null;
  return hasilAnggota(jenis ?? "teks", properti);
}

/** `untuk (tetap m dari menu)`, `menu.petakan(m => …)`: the list of which a name is an item. */
function sumberIsi(nama: string, tokens: readonly Token[]): Ekspresi | null {
  for (let i = tokens.length - 1; i > 0; i--) {
    if (tokens[i].nilai !== nama || tokens[i].tipe !== "IDENTIFIER") continue;
    if (tokens[i + 1]?.nilai === "dari") {
      const buka = i - 2;
      const tutup = penutupDari(tokens, buka);
      return tutup < 0 ? null : bacaNilai(tokens, tutup - 1);
    }
    const awal = awalPanah(tokens, i);
    if (awal < 0) continue;
    // The "(" of the call, the method, its dot.
    const metode = tokens[awal - 2];
    if (metode?.tipe === "IDENTIFIER" && apakahTitikAkses(tokens[awal - 3]?.tipe)) {
      return bacaNilai(tokens, awal - 4);
    }
    return null;
  }
  return null;
}

/** Where the arrow function begins that has the name as its first parameter; -1 when none has. */
function awalPanah(tokens: readonly Token[], i: number): number {
  if (tokens[i + 1]?.nilai === "=>") return i;
  if (tokens[i - 1]?.tipe !== "LPAREN") return -1;
  const tutup = penutupDari(tokens, i - 1);
  return tutup > 0 && tokens[tutup + 1]?.nilai === "=>" ? i - 1 : -1;
}

/** The error that `tangkap` gives, and the event that a listener gets. */
function jenisParameter(nama: string, tokens: readonly Token[]): JenisPenerima | null {
  for (let i = tokens.length - 1; i > 1; i--) {
    if (tokens[i].nilai !== nama || tokens[i].tipe !== "IDENTIFIER") continue;
    if (tokens[i - 2].nilai === "tangkap") return "galat";
    const awal = awalPanah(tokens, i);
    if (awal < 0) continue;
    for (let k = awal - 1, terbuka = 0; k > 0; k--) {
      if (tokens[k].tipe === "RPAREN") terbuka++;
      if (tokens[k].tipe === "LPAREN" && terbuka-- === 0) {
        return PENDENGAR.includes(tokens[k - 1].nilai) ? "peristiwa" : null;
      }
    }
  }
  return null;
}

function kunciObjek({ properti }: Extract<Ekspresi, { tipe: "Objek" }>): string[] {
  return properti.flatMap((satu) =>
    "kunci" in satu && typeof satu.kunci === "string" ? [satu.kunci] : [],
  );
}
