/** Reads what a program has thrown. That may be anything, also what throws again when it is read. */
import { KesalahanPemanggilKomponen } from "../komponen/perender.ts";
import { BatasTercapai } from "./batas-tercapai.ts";
import { inspeksi } from "./pemformat-nilai.ts";
import type { GalatProgram } from "./pesan.ts";

export function bacaGalat(galat: unknown): GalatProgram {
  const dibaca: GalatProgram = {
    jenis: baca(galat, "name") || "Error",
    pesan: baca(galat, "message") ?? tampilkan(galat),
    stack: baca(galat, "stack"),
  };
  if (galat instanceof BatasTercapai) return { ...dibaca, penghenti: galat.penghenti };
  if (!(galat instanceof KesalahanPemanggilKomponen)) return dibaca;
  const { teks, berkas, baris } = galat;
  return { ...dibaca, komponen: { teks, berkas, baris } };
}

function baca(galat: unknown, nama: string): string | undefined {
  if (typeof galat !== "object" || galat === null) return undefined;
  try {
    const isi: unknown = Reflect.get(galat, nama);
    return isi === undefined ? undefined : bentukTeks(isi);
  } catch {
    return undefined;
  }
}

/** `lempar { kode: 404 };` has a text form that would hide what was thrown. */
function tampilkan(nilai: unknown): string {
  const teks = bentukTeks(nilai);
  return teks.startsWith("[object ") ? inspeksi(nilai) : teks;
}

function bentukTeks(nilai: unknown): string {
  try {
    return String(nilai);
  } catch {
    return inspeksi(nilai);
  }
}
