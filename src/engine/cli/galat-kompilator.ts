/** Tells a user what is wrong with a program: the kind of error, the place, the message. */
import { KesalahanAnalisis } from "../analisis/ketat.ts";
import type { Temuan } from "../analisis/konteks.ts";
import { terjemahkanPesan } from "../bahasa/terjemah-galat.ts";
import { KesalahanEksekusi } from "../eksekusi/galat-eksekusi.ts";
import { inspeksi } from "../eksekusi/pemformat-nilai.ts";
import { KesalahanKawung, kodeSistem, type RincianKesalahan } from "../kesalahan.ts";
import { pesanSistem } from "../util/pesan-sistem.ts";

const LABEL = new Map([
  ["KesalahanTokenizer", "Kesalahan tokenizer"],
  ["KesalahanParser", "Kesalahan parser"],
  ["KesalahanKonflik", "Konflik Git"],
  ["KesalahanGenerator", "Kesalahan generator"],
  ["KesalahanSimbol", "Kesalahan simbol"],
  ["KesalahanAnalisis", "Kesalahan analisis"],
  ["KesalahanBatasSumber", "Kesalahan batas sumber"],
  ["KesalahanPemanggilKomponen", "Kesalahan komponen"],
  ["KesalahanKomponen", "Kesalahan komponen"],
  ["KesalahanLoader", "Kesalahan komponen"],
  ["KesalahanJsAsli", "Kesalahan js_asli"],
  ["KesalahanKlien", "Kesalahan blok klien"],
  ["KesalahanPustaka", "Kesalahan pustaka"],
  ["KesalahanRute", "Kesalahan rute"],
  ["KesalahanEnv", "Kesalahan lingkungan"],
  ["KesalahanIzin", "Kesalahan izin jaringan"],
  ["KesalahanEksekusi", "Kesalahan eksekusi"],
]);

/** What the file system says by a code, in words. */
const PESAN_SISTEM = new Map<unknown, string>([
  ["ENOENT", "Berkas ini tidak ada. Periksa jalur dan ejaannya."],
  ["EACCES", "Berkas ini tidak boleh dibaca."],
  ["EISDIR", "Ini folder, bukan berkas."],
  ["BUKAN_BERKAS", "Ini folder atau perangkat, bukan berkas biasa."],
  ["BUKAN_UTF8", "Berkas ini bukan teks UTF-8. Simpan ulang sebagai UTF-8."],
]);

/** `berkas` is the program's; an error that belongs to another file names that itself. */
export function laporanGalat(galat: unknown, berkas: string): string[] {
  const sebab = galat instanceof KesalahanKawung ? galat.cause : undefined;
  // What a component or library is refused for says more than that the run failed.
  const inti = sebab instanceof KesalahanKawung && LABEL.has(sebab.name) ? sebab : galat;
  const { berkas: file = berkas, baris, kolom } = letakDari(inti) ?? letakDari(galat) ?? {};
  const pesan = teksDari(inti);
  const arti = terjemahkanPesan((inti instanceof KesalahanEksekusi && inti.pesanAsli) || pesan);
  // The first finding has stopped the program; the others are mended in the same go.
  const temuanLain = inti instanceof KesalahanAnalisis ? inti.temuan.slice(1) : [];
  return [
    `✖ ${(inti instanceof Error && LABEL.get(inti.name)) || "Kesalahan"}`,
    `File : ${file}`,
    ...posisi(baris, kolom),
    ...`Pesan: ${pesan}`.split(/\r?\n/),
    ...(arti === null ? [] : [`Arti : ${arti}`]),
    ...temuanLain.flatMap((temuan) => ["", ...laporanTemuan(temuan, file)]),
  ];
}

/** Null for an error that names no place. */
function letakDari(galat: unknown): RincianKesalahan | null {
  if (!(galat instanceof Error)) return null;
  // An error of the file system gets the file's name where that is known.
  const { berkas, baris, kolom }: Error & RincianKesalahan = galat;
  return berkas || baris ? { berkas, baris, kolom } : null;
}

/** Without the place, which has a line of its own in the report. */
function teksDari(galat: unknown): string {
  const sistem = PESAN_SISTEM.get(kodeSistem(galat)) ?? pesanSistem(galat);
  if (sistem !== null) return sistem;
  if (galat instanceof KesalahanKawung) return galat.teks;
  return galat instanceof Error ? galat.message : inspeksi(galat);
}

export function laporanPeringatan(temuan: Temuan, berkas: string): string[] {
  return ["", ...laporanTemuan({ ...temuan, menolakBuild: false }, berkas), ""];
}

function laporanTemuan(
  { jenis, baris, kolom, pesan, menolakBuild, berkas: file }: Temuan,
  berkas: string,
): string[] {
  return [
    menolakBuild ? `✖ ${LABEL.get("KesalahanAnalisis")}` : `⚠ Peringatan: ${jenis}`,
    `File : ${file ?? berkas}`,
    ...posisi(baris, kolom),
    `Pesan: ${pesan}`,
  ];
}

function posisi(baris?: number, kolom?: number): string[] {
  if (baris === undefined) return [];
  return [`Posisi: baris ${baris}${kolom === undefined ? "" : `, kolom ${kolom}`}`];
}
