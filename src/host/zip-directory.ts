/**
 * Reads ZIP archives that lie whole in memory. What an archive holds is judged by its directory, and
 * what comes out of it is compared with the size and checksum that stand there. Layouts that other
 * programs might read differently are refused.
 */
import { Inflate, inflateSync } from "fflate";
import { type Bertahap, sekaligus } from "../engine/util/bertahap.ts";

export interface EntriZip {
  nama: string;
  /** Else `nama` has one character per byte. */
  namaUtf8: boolean;
  /** General-purpose flags. */
  bendera: number;
  /** Compression method. */
  metode: number;
  crc: number;
  ukuranKompresi: number;
  ukuranAsli: number;
  /** A size or the place stands in the ZIP64 field. */
  zip64: boolean;
  /** A symbolic link, device, pipe or socket. */
  bukanBerkasBiasa: boolean;
  /** Where the entry's own header begins. */
  letak: number;
}

export type HasilDirektori = { ok: true; entri: EntriZip[] } | { ok: false; pesan: string };

class ZipDitolak extends Error {}

const TANDA_AKHIR = 0x06054b50;
const TANDA_DIREKTORI = 0x02014b50;
const TANDA_LOKAL = 0x04034b50;
const PANJANG_AKHIR = 22;
const PANJANG_DIREKTORI = 46;
const PANJANG_LOKAL = 30;
const MAKS_KOMENTAR = 65_535;
/** The value itself is too large for its field. */
const JENUH_16 = 0xffff;
const JENUH_32 = 0xffffffff;
const ID_ZIP64 = 1;

const TERENKRIPSI = 1;
const DISIMPAN = 0;
const DEFLATE = 8;
/** No deflated byte stands for more than this many. */
const RASIO_DEFLATE = 1032;
/** Compressed bytes between two looks at how much came out. */
const POTONGAN = 4096;
/** Up to this size an entry is unfolded in one go, which is many times faster. */
const SEKALI_JADI = 262_144;

const utf8 = new TextDecoder("utf-8", { fatal: true, ignoreBOM: true });

/** The entries in the directory's order. Never throws. */
export function bacaDirektoriZip(arsip: Uint8Array): HasilDirektori {
  try {
    return { ok: true, entri: bacaDirektori(arsip) };
  } catch (galat) {
    if (!(galat instanceof ZipDitolak)) throw galat;
    return { ok: false, pesan: galat.message };
  }
}

/** Why the entry cannot be taken out, or null. */
export function masalahEkstraksi({ nama, bendera, metode, zip64, namaUtf8 }: EntriZip) {
  if (bendera & TERENKRIPSI) {
    return `entri ZIP terenkripsi tidak didukung: ${nama}. Buat ZIP tanpa kata sandi`;
  }
  if (metode !== DISIMPAN && metode !== DEFLATE) {
    return `metode kompresi ZIP tidak didukung (metode ${metode}): ${nama}`;
  }
  if (zip64) return `entri ZIP64 tidak didukung: ${nama}. Buat ulang arsip sebagai ZIP biasa`;
  if (!namaUtf8) {
    return `nama berkas dalam ZIP bukan UTF-8 yang valid: ${nama}. Buat ulang ZIP dengan nama UTF-8`;
  }
  return null;
}

/**
 * The entry's bytes, or null when the archive does not hold them. Stops at the size that the
 * directory gives: some kilobytes can unfold to gigabytes.
 */
export function ekstrak(arsip: Uint8Array, entri: EntriZip): Uint8Array | null {
  return sekaligus(ekstrakBertahap(arsip, entri));
}

export function* ekstrakBertahap(arsip: Uint8Array, entri: EntriZip): Bertahap<Uint8Array | null> {
  const { letak, metode, ukuranKompresi, ukuranAsli } = entri;
  const bidang = new DataView(arsip.buffer, arsip.byteOffset, arsip.length);
  if (letak + PANJANG_LOKAL > arsip.length || bidang.getUint32(letak, true) !== TANDA_LOKAL) {
    return null;
  }
  const panjangNama = bidang.getUint16(letak + 26, true);
  const awal = letak + PANJANG_LOKAL + panjangNama + bidang.getUint16(letak + 28, true);
  const data = arsip.subarray(awal, awal + ukuranKompresi);
  if (data.length < ukuranKompresi) return null;
  if (metode === DISIMPAN) return data;
  if (ukuranAsli > ukuranKompresi * RASIO_DEFLATE) return null;
  return ukuranAsli > SEKALI_JADI ? yield* kembangkan(data, ukuranAsli) : jadikan(data, ukuranAsli);
}

/** The bytes are exactly those that were packed. */
export function isiCocok({ ukuranAsli, crc }: EntriZip, isi: Uint8Array): boolean {
  return isi.length === ukuranAsli && crc32(isi) === crc;
}

/** Phones and computers see no difference between names with the same key. */
export function kunciJalur(jalur: string): string {
  return jalur.normalize("NFC").toLowerCase();
}

const TABEL_CRC = Uint32Array.from({ length: 256 }, (_, byte) => {
  let sisa = byte;
  for (let bit = 0; bit < 8; bit++) sisa = sisa & 1 ? (sisa >>> 1) ^ 0xedb88320 : sisa >>> 1;
  return sisa;
});

export function crc32(isi: Uint8Array): number {
  let crc = 0xffffffff;
  for (const byte of isi) crc = (crc >>> 8) ^ TABEL_CRC[(crc ^ byte) & 0xff];
  return ~crc >>> 0;
}

/** Room for one byte too many tells a content that is longer than the directory says. */
function jadikan(data: Uint8Array, ukuran: number): Uint8Array | null {
  try {
    const isi = inflateSync(data, { out: new Uint8Array(ukuran + 1) });
    return isi.length > ukuran ? null : isi;
  } catch {
    return null;
  }
}

function* kembangkan(data: Uint8Array, ukuran: number): Bertahap<Uint8Array | null> {
  const hasil = new Uint8Array(ukuran);
  let panjang = 0;
  const aliran = new Inflate((bagian) => {
    if (panjang + bagian.length > ukuran) throw new ZipDitolak("isi lebih panjang dari direktori");
    hasil.set(bagian, panjang);
    panjang += bagian.length;
  });
  try {
    for (let i = 0; i < data.length; i += POTONGAN) {
      aliran.push(data.subarray(i, i + POTONGAN), i + POTONGAN >= data.length);
      yield;
    }
  } catch {
    return null;
  }
  return hasil.subarray(0, panjang);
}

function bacaDirektori(arsip: Uint8Array): EntriZip[] {
  if (arsip.length < PANJANG_AKHIR) {
    throw new ZipDitolak("arsip terlalu kecil untuk menjadi ZIP");
  }
  const bidang = new DataView(arsip.buffer, arsip.byteOffset, arsip.length);
  const akhir = cariAkhir(bidang);
  if (bidang.getUint16(akhir + 4, true) !== 0 || bidang.getUint16(akhir + 6, true) !== 0) {
    throw new ZipDitolak("ZIP multi-disk tidak didukung");
  }
  const jumlah = bidang.getUint16(akhir + 10, true);
  const ukuran = bidang.getUint32(akhir + 12, true);
  let posisi = bidang.getUint32(akhir + 16, true);
  if (jumlah === JENUH_16 || ukuran === JENUH_32 || posisi === JENUH_32) {
    throw new ZipDitolak("format ZIP64 tidak didukung; buat ulang arsip sebagai ZIP biasa");
  }
  if (posisi + ukuran !== akhir) {
    throw new ZipDitolak("struktur ZIP tidak didukung (data tambahan/ZIP64 di sekitar direktori)");
  }
  const entri: EntriZip[] = [];
  for (let i = 0; i < jumlah; i++) {
    const { berikut, ...satu } = bacaEntri(arsip, bidang, posisi, akhir);
    entri.push(satu);
    posisi = berikut;
  }
  if (posisi !== akhir) throw new ZipDitolak("direktori ZIP rusak (jumlah entri tidak cocok)");
  return entri;
}

/** The archive must end with the record and its comment, or other programs may find another one. */
function cariAkhir(bidang: DataView): number {
  const terakhir = bidang.byteLength - PANJANG_AKHIR;
  for (let i = terakhir; i >= Math.max(0, terakhir - MAKS_KOMENTAR); i--) {
    if (
      bidang.getUint32(i, true) === TANDA_AKHIR &&
      i + bidang.getUint16(i + 20, true) === terakhir
    ) {
      return i;
    }
  }
  throw new ZipDitolak("direktori ZIP tidak ditemukan (arsip rusak atau terpotong)");
}

function bacaEntri(
  arsip: Uint8Array,
  bidang: DataView,
  awal: number,
  batas: number,
): EntriZip & { berikut: number } {
  if (awal + PANJANG_DIREKTORI > batas || bidang.getUint32(awal, true) !== TANDA_DIREKTORI) {
    throw new ZipDitolak("direktori ZIP rusak");
  }
  const angka16 = (letak: number) => bidang.getUint16(awal + letak, true);
  const angka32 = (letak: number) => bidang.getUint32(awal + letak, true);
  const awalTambahan = awal + PANJANG_DIREKTORI + angka16(28);
  const akhirTambahan = awalTambahan + angka16(30);
  const berikut = akhirTambahan + angka16(32);
  if (berikut > batas) throw new ZipDitolak("direktori ZIP rusak");

  const tertulis = [angka32(24), angka32(20), angka32(42)];
  const zip64 = tertulis.includes(JENUH_32);
  const [ukuranAsli, ukuranKompresi, letak] = zip64
    ? bacaZip64(bidang, awalTambahan, akhirTambahan, tertulis)
    : tertulis;
  return {
    ...bacaNama(arsip.subarray(awal + PANJANG_DIREKTORI, awalTambahan)),
    bendera: angka16(8),
    metode: angka16(10),
    crc: angka32(16),
    ukuranKompresi,
    ukuranAsli,
    zip64,
    bukanBerkasBiasa: bukanBerkasBiasa(angka16(4), angka32(38)),
    letak,
    berikut,
  };
}

/** The field holds a value for each of the sizes and the place that did not fit, in this order. */
function bacaZip64(
  bidang: DataView,
  awal: number,
  akhir: number,
  tertulis: readonly number[],
): number[] {
  let posisi = -1;
  let batas = 0;
  for (let i = awal; i + 4 <= akhir; ) {
    const isi = i + 4;
    const berikut = isi + bidang.getUint16(i + 2, true);
    if (berikut > akhir) throw new ZipDitolak("direktori ZIP rusak");
    if (bidang.getUint16(i, true) === ID_ZIP64) [posisi, batas] = [isi, berikut];
    i = berikut;
  }
  if (posisi < 0) throw new ZipDitolak("direktori ZIP rusak (ZIP64 tanpa field ekstra)");
  return tertulis.map((angka) => {
    if (angka !== JENUH_32) return angka;
    if (posisi + 8 > batas) throw new ZipDitolak("direktori ZIP rusak");
    const nilai = bidang.getBigUint64(posisi, true);
    posisi += 8;
    return Math.min(Number(nilai), Number.MAX_SAFE_INTEGER);
  });
}

function bacaNama(byte: Uint8Array): Pick<EntriZip, "nama" | "namaUtf8"> {
  try {
    return { nama: utf8.decode(byte), namaUtf8: true };
  } catch {
    return { nama: Array.from(byte, (b) => String.fromCharCode(b)).join(""), namaUtf8: false };
  }
}

/** Only entries made on Unix tell their type. */
function bukanBerkasBiasa(dibuatOleh: number, atribut: number): boolean {
  const jenis = (atribut >>> 16) & 0xf000;
  return dibuatOleh >>> 8 === 3 && jenis !== 0 && jenis !== 0x8000 && jenis !== 0x4000;
}
