/** The environment variables of a project, as a program sees them. */
import { berartiDua } from "../bahasa/baca-angka.ts";
import type { HasilEnv } from "../konfigurasi/env.ts";

type Variabel = Record<string, string>;
export type IsiLingkungan = Pick<HasilEnv, "nilai" | "deklarasi" | "rahasia">;

interface Pengambil {
  ambil(nama: string, bawaan?: unknown): unknown;
  wajib(nama: string): string;
  angka(nama: string, bawaan?: unknown): unknown;
  boolean(nama: string, bawaan?: unknown): unknown;
  port(nama: string, bawaan?: unknown): unknown;
  url(nama: string, bawaan?: unknown): unknown;
}

const BENAR = new Set(["true", "1", "benar", "ya"]);
const SALAH = new Set(["false", "0", "salah", "tidak"]);

/**
 * Inherits nothing and is frozen. Secrets and what only the process has are readable by name, but not
 * listed.
 */
export function buatLingkungan({ nilai, deklarasi, rahasia }: IsiLingkungan): object {
  const terdaftar = new Set(deklarasi);
  for (const nama of rahasia) terdaftar.delete(nama);
  const lingkungan = Object.create(null);
  for (const [nama, value] of Object.entries(nilai)) {
    Object.defineProperty(lingkungan, nama, { value, enumerable: terdaftar.has(nama) });
  }
  for (const [nama, value] of Object.entries(buatPengambil(nilai))) {
    if (!(nama in lingkungan)) Object.defineProperty(lingkungan, nama, { value });
  }
  return Object.freeze(lingkungan);
}

function buatPengambil(nilai: Variabel): Pengambil {
  const ada = (nama: string) => Object.hasOwn(nilai, nama);

  function wajib(nama: string): string {
    // A page may compare a password with it, and a visitor can send an empty one.
    if (ada(nama) && nilai[nama].trim() !== "") return nilai[nama];
    const keadaan = ada(nama)
      ? "nilainya kosong"
      : "belum ada di .env, .env.local, maupun variabel proses (lihat .env.contoh)";
    throw new Error(`Variabel lingkungan "${nama}" wajib diisi tetapi ${keadaan}`);
  }
  function salahBentuk(nama: string, bentuk: string): Error {
    return new Error(
      `Variabel lingkungan "${nama}" harus berupa ${bentuk} (nilainya tidak ditampilkan)`,
    );
  }
  function angka(nama: string, bawaan?: unknown): unknown {
    if (!ada(nama)) return bawaan;
    const teks = nilai[nama].trim();
    const hasil = Number(teks);
    if (teks === "" || !Number.isFinite(hasil)) throw salahBentuk(nama, "angka");
    // A price ends in 0, as in "15.000"; "-6.175" and "106.827" are a place on the map.
    if (teks.endsWith("0") && berartiDua(teks))
      throw salahBentuk(nama, "angka tanpa titik untuk ribuan");
    return hasil;
  }
  return {
    ambil: (nama, bawaan) => (ada(nama) ? nilai[nama] : bawaan),
    wajib,
    angka,
    boolean(nama, bawaan) {
      if (!ada(nama)) return bawaan;
      const teks = nilai[nama].trim().toLowerCase();
      if (BENAR.has(teks)) return true;
      if (SALAH.has(teks)) return false;
      throw salahBentuk(nama, "boolean");
    },
    port(nama, bawaan) {
      if (!ada(nama)) return bawaan;
      const hasil = angka(nama);
      if (typeof hasil === "number" && Number.isInteger(hasil) && hasil >= 1 && hasil <= 65_535) {
        return hasil;
      }
      throw salahBentuk(nama, "port yang sah");
    },
    url(nama, bawaan) {
      if (!ada(nama)) return bawaan === undefined ? wajib(nama) : bawaan;
      const teks = nilai[nama].trim();
      try {
        new URL(teks);
      } catch {
        throw salahBentuk(nama, "URL yang sah");
      }
      return teks;
    },
  };
}
