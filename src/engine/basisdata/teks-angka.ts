/**
 * Texts that a column would change. One for numbers makes 15 of "15.000", and one whose type SQLite does not know, such
 * as STRING, counts as one for numbers too: there a telephone number loses its zero. Nobody notices before it is late.
 */
import type { BasisDataTerbuka, NilaiKolom } from "./penggerak.ts";
import { type Kolom, tujuanNilai } from "./tujuan-nilai.ts";

const ANGKA = /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?$/i;
/** Stays the same number, and everybody writes it so: 5, 05, 5.50, 0.500, -6.200000. But 2.500 may be thousands. */
const ANGKA_BIASA = /^-?(?:0\.\d+|(?:0?\d|[1-9]\d{0,14})(?:\.(?!\d{3}$)\d+)?)$/;
/** A whole number with its thousands set apart. */
const RIBUAN = /^-?[1-9]\d{0,2}\.\d{3}$/;
const MAKS_BULAT = 2n ** 63n;

/** The types whose columns leave a text as it is. */
const TIPE_TEKS = /^$|CHAR|CLOB|TEXT|BLOB/i;
const TIPE_BULAT = /INT/i;
const TIPE_ANGKA = /INT|REAL|FLOA|DOUB|NUM|DEC/i;

/** Throws for the first one, and says what to do. */
export function tolakTeksBerubah(
  basisData: BasisDataTerbuka,
  sql: string,
  nilai: readonly NilaiKolom[],
): void {
  if (!nilai.some(mencurigakan)) return;
  const tujuan = tujuanNilai(sql);
  if (tujuan === null) return;
  const kolom = basisData
    .siapkan("SELECT name, type FROM pragma_table_info(?)")
    .semua([tujuan.tabel]);
  nilai.forEach((satu, i) => {
    const tempat = tujuan.kolom.get(i);
    if (!mencurigakan(satu) || tempat === undefined) return;
    const [nama, tipe] = cariKolom(kolom, tempat) ?? [];
    if (tipe !== undefined) periksa(satu.trim(), String(nama), String(tipe));
  });
}

function mencurigakan(nilai: NilaiKolom): nilai is string {
  return typeof nilai === "string" && ANGKA.test(nilai.trim());
}

function cariKolom(
  kolom: readonly (readonly NilaiKolom[])[],
  tempat: Kolom,
): readonly NilaiKolom[] | undefined {
  if (typeof tempat === "number") return kolom[tempat];
  return kolom.find(([nama]) => String(nama).toLowerCase() === tempat.toLowerCase());
}

function periksa(teks: string, kolom: string, tipe: string): void {
  const bulat = TIPE_BULAT.test(tipe);
  if (!bulat && TIPE_TEKS.test(tipe)) return;
  const menjadi = sebagaiAngka(teks);
  if (bulat && RIBUAN.test(teks)) {
    throw new Error(
      `Kolom "${kolom}" akan menyimpan "${teks}" sebagai ${menjadi}. Hapus titiknya dulu, mis. isian.${kolom}.ganti_semua(".", "")`,
    );
  }
  if (menjadi === teks || (TIPE_ANGKA.test(tipe) && ANGKA_BIASA.test(teks))) return;
  throw new Error(
    `Kolom "${kolom}" bertipe ${tipe} dan akan menyimpan "${teks}" sebagai ${menjadi}. Beri kolom itu tipe TEXT, atau simpan angkanya saja`,
  );
}

function sebagaiAngka(teks: string): string {
  if (/^[+-]?\d+$/.test(teks)) {
    const bulat = BigInt(teks.replace("+", ""));
    if (bulat < MAKS_BULAT && bulat >= -MAKS_BULAT) return String(bulat);
  }
  return String(Number(teks));
}
