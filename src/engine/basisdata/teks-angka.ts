/**
 * Texts that would count as another number than people mean. SQLite makes 15 of "15.000" in a column for numbers, and
 * in one whose type it does not know, such as STRING, a telephone number loses its zero. Nobody notices before it is late.
 */
import type { BasisDataTerbuka, NilaiKolom } from "./penggerak.ts";
import { nomorTempat, tokenBerarti } from "./sql.ts";

/** A column by its name, or by its place among the columns of the table. */
type Kolom = string | number;

/** SQLite takes it for a number. */
const ANGKA = /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?$/i;
/** As a number everybody reads the same in it: 5, 05, 5.50, .5, -6.200000. */
const ANGKA_BIASA = /^-?(?:0?\d?|[1-9]\d{0,14})(?:\.\d*)?$/;
/** An amount as people write it: 15.000, Rp15.000, 15,000, 1 000, 2,5 kg, 15rb. But no day, and no telephone number. */
const JUMLAH =
  /^-?(?:(?:rp|idr)\.?\s?\d[\d.,]*|[1-9]\d{0,2}(?:[.,\s]\d{3})+|\d+,\d+|\d+\s?(?:rb|ribu|k|jt|juta)\b)\D*$/i;

/** In UTF-16 units. What is longer is a text, and would take long to look at. */
const MAKS_JUMLAH = 100;

/** The types whose columns leave a text as it is. */
const TIPE_TEKS = /^(?:ANY)?$|CHAR|CLOB|TEXT|BLOB/i;
const TIPE_ANGKA = /INT|REAL|FLOA|DOUB|NUM|DEC/i;

const MENAMBAH = /^\s*(?:INSERT|REPLACE)\b[^(]*?\bINTO\s+([^\s(]+)\s*(?:\(([^)]*)\)\s*)?/i;
const MENGUBAH = /^\s*UPDATE\s+(\S+)\s+(?=SET\b)/i;

/** Throws for the first one, and says what to do. Looks at values that go into a column as they are, or into a sum. */
export function tolakTeksBerubah(
  basisData: BasisDataTerbuka,
  sql: string,
  nilai: readonly NilaiKolom[],
): void {
  if (!nilai.some(mencurigakan)) return;
  const [awal, tabel, nama = ""] = MENAMBAH.exec(sql) ?? MENGUBAH.exec(sql) ?? [];
  if (awal === undefined) return;
  const kolom = bacaKolom(basisData, tabel);
  for (const [nomor, tempat] of tujuanNilai(sql.slice(awal.length), daftarNama(nama))) {
    periksa(nilai[nomor - 1], cariKolom(kolom, tempat));
  }
}

/** The number of each value, from 1, and its column. `sql` begins with "VALUES" or "SET". */
function tujuanNilai(sql: string, nama: readonly string[]): Map<number, Kolom> {
  const token = tokenBerarti(sql);
  const nomor = nomorTempat(token);
  const tujuan = new Map<number, Kolom>();
  let kurung = 0;
  let letak = 0;
  /** Behind "SET". */
  let diubah: string | undefined;
  for (const [i, satu] of token.entries()) {
    if (satu === "(" && kurung++ === 0) letak = 0;
    else if (satu === ")") kurung--;
    else if (satu === "," && kurung === 1) letak++;
    else if (token[i + 1] === "=" && kurung === 0) diubah = satu;
    else if (/^WHERE$/i.test(satu)) break;
    const ini = nomor.get(i);
    // What a function gets may become something else.
    if (ini === undefined || kurung !== (diubah === undefined ? 1 : 0)) continue;
    tujuan.set(ini, diubah ?? nama[letak] ?? letak);
  }
  return tujuan;
}

function daftarNama(teks: string): string[] {
  return teks === "" ? [] : teks.split(",").map((satu) => satu.trim());
}

function tanpaKutip(nama: string): string {
  return nama.replace(/^\w+\.|["'`[\]]/g, "").toLowerCase();
}

function bacaKolom(basisData: BasisDataTerbuka, tabel: string): readonly string[][] {
  const kolom = basisData.siapkan("SELECT name, type FROM pragma_table_info(?)");
  return kolom.semua([tanpaKutip(tabel)]).map((satu) => satu.map(String));
}

function cariKolom(kolom: readonly string[][], tempat: Kolom): string[] | undefined {
  if (typeof tempat === "number") return kolom[tempat];
  return kolom.find(([nama]) => nama.toLowerCase() === tanpaKutip(tempat));
}

function mencurigakan(nilai: NilaiKolom | undefined): nilai is string {
  if (typeof nilai !== "string" || nilai.length > MAKS_JUMLAH) return false;
  const teks = nilai.trim();
  return JUMLAH.test(teks) || (ANGKA.test(teks) && sebagaiAngka(teks) !== teks);
}

function periksa(nilai: NilaiKolom | undefined, [kolom, tipe = ""]: readonly string[] = []): void {
  if (TIPE_TEKS.test(tipe) || !mencurigakan(nilai)) return;
  const teks = nilai.trim();
  const menjadi = sebagaiAngka(teks);
  const untukAngka = TIPE_ANGKA.test(tipe);
  if (untukAngka && JUMLAH.test(teks)) {
    // In a column for fractions 12.340 is a weight, while 15.000 is an amount there as well.
    if (!/INT/i.test(tipe) && ANGKA.test(teks) && !teks.endsWith("00")) return;
    throw new Error(
      `"${teks}" untuk kolom "${kolom}" akan terhitung sebagai ${menjadi}. Tulis angkanya saja, mis. 15000. Program dapat membaca titik ribuan dengan angka.urai_bulat`,
    );
  }
  if (!ANGKA.test(teks) || menjadi === teks || (untukAngka && ANGKA_BIASA.test(teks))) return;
  throw new Error(
    `Kolom "${kolom}" bertipe ${tipe} dan akan menyimpan "${teks}" sebagai ${menjadi}. Untuk tulisan tipenya TEXT. Tabel yang sudah ada diubah dengan migrasi: baca "Mengganti tipe kolom" di Dokumentasi`,
  );
}

/** As SQLite reads it: as far as it goes, and else 0. */
function sebagaiAngka(teks: string): string {
  return String(Number.parseFloat(teks) || 0);
}
