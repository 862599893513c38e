/**
 * Refuses to store a text that SQLite counts as another number than people mean by it. What a form sends is always a
 * text, and many programs store it as it is:
 *
 *     a visitor types           the column is      SQLite counts
 *     15.000                    INTEGER            15
 *     Rp15.000 · 15rb · 2,5     INTEGER, REAL      0 · 15 · 2
 *     0812… (his telephone)     INTEGER, STRING    812…
 *
 * Nobody would notice before the month's sum is wrong, or before somebody wants to call.
 */
import { pesanTakJelas, uraiDesimal } from "../bahasa/baca-angka.ts";
import type { BasisDataTerbuka, NilaiKolom } from "./penggerak.ts";
import { nomorTempat, polaTabel, tanpaCatatan, tokenBerarti } from "./sql.ts";

interface Kolom {
  nama: string;
  /** As "CREATE TABLE" says it. */
  tipe: string;
  /** What goes there is made a number on its way, as in "stok + ?". */
  dihitung?: boolean;
}

/** SQLite makes a number of the whole text. */
const ANGKA = /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?$/i;
/** SQLite keeps all digits of such a number, and only JavaScript rounds it: teachers in the civil service have one of 18. */
const UTUH = /^[1-9]\d{0,17}$/;
/** A price that SQLite keeps as a text, on which the page that shows all prices would fail: 5000,- · 5000 rupiah */
const HARGA = /^\d+(?:,0*|[.,]?-+|\s*(?:rupiah|rp))$/i;
/** In UTF-16 units. What is longer is no number that anybody has typed. */
const MAKS_ANGKA = 100;

/** The types whose columns leave a text as it is. */
const TIPE_TEKS = /^(?:ANY)?$|CHAR|CLOB|TEXT|BLOB/i;
/** Of any other type, such as STRING or DATE, SQLite makes numbers as well, though people mean it for what is written. */
const TIPE_ANGKA = /INT|REAL|FLOA|DOUB|NUM|DEC/i;

// How a statement begins: up to "VALUES", "SELECT" or "SET", with its table, and the columns in brackets.
const MENAMBAH = polaTabel(/^\s*(?:INSERT|REPLACE)\b[^(]*?\bINTO\s+@\s*(?:\(([^)]*)\)\s*)?/i);
const MENGUBAH = polaTabel(/^\s*UPDATE\s+@\s+(?=SET\b)/i);
/** The query behind "INSERT INTO … ". What may follow it there is no part of it. */
const PILIHAN = /^SELECT\b[\s\S]*?(?=\bON\s+CONFLICT\b|\bRETURNING\b|$)/i;
/** Makes 15 of "15.000" before anybody sees it. */
const CAST_BULAT = /\bCAST\s*\(\s*([\w."]+(?:\([^()]*\))?)\s+AS\s+INT\w*\s*\)/gi;
/** Copies columns as well, into others of the same table, as in "nilai = harga, kelas = '1A'". */
const MENGISI = polaTabel(
  /^\s*UPDATE\s+@\s+SET((?:[\s,]+[^\s,=]+\s*=\s*(?:[\w."]+(?:\([^(),=]*\))?|'[^',=]*'))+)\s*(?=WHERE\b|;|$)/i,
);
/** Before a bracket: a value comes out of it as it went in, or as the number that SQLite reads there. */
const MENERUSKAN = /^(?:\W|VALUES|COALESCE|IFNULL|NULLIF|[LR]?TRIM|CAST|ROUND|ABS|MAX|MIN)$/i;

/** Where a text comes from. */
interface Asal {
  /** Digits that are no amount there: of a telephone, or of an identity card. */
  nomor: RegExp;
  /** How the program's author puts it right. */
  cara: string;
}

const DI_PROGRAM: Asal = {
  nomor: /^(?:\+|0\d{3}|\d{16})/,
  cara: "Bacalah isiannya dulu dengan angka.urai_bulat, atau dengan angka.urai_desimal bila ada pecahannya",
};
const DI_MIGRASI: Asal = {
  // In a table that is copied "001" is hardly an amount, and its zeros would go with the old table.
  nomor: /^(?:\+|0\d\d|\d{16})/,
  cara: "Buang yang bukan angka saat menyalin, misalnya titik ribuan dengan replace(kolom, '.', ''). Bila titiknya tanda pecahan, salin CAST(kolom AS REAL)",
};

/**
 * For what a program writes. Looks at values that go into a column as they are, as in "VALUES (?)" and "SET stok = ?", or
 * into a sum, as in "SET stok = stok + ?".
 */
export function tolakTeksBerubah(
  basisData: BasisDataTerbuka,
  sql: string,
  nilai: readonly NilaiKolom[],
): void {
  if (!nilai.some((satu) => typeof satu === "string" && /\d/.test(satu))) return;
  const bersih = tanpaCatatan(sql);
  const [kepala, tabel, nama] = MENAMBAH.exec(bersih) ?? MENGUBAH.exec(bersih) ?? [];
  if (kepala === undefined) return;
  const kolom = bacaKolom(basisData, tabel);
  for (const [nomor, tujuan] of tujuanNilai(bersih.slice(kepala.length), kolom, nama)) {
    periksa(nilai[nomor - 1], tujuan, DI_PROGRAM);
  }
}

/** For a migration that copies a table into a new one: the old table is deleted next, and with it the only "15.000". */
export function tolakSalinanBerubah(basisData: BasisDataTerbuka, sql: string): void {
  const salin = tanpaCatatan(sql)
    .replace(CAST_BULAT, "$1")
    .replace(MENGISI, (_, tabel: string, isi: string) => {
      const [nama, nilai] = [/=[^,]*/g, /[^,]*=/g].map((lain) => isi.replace(lain, ""));
      return `INSERT INTO ${tabel} (${nama}) SELECT ${nilai} FROM ${tabel} `;
    });
  const [kepala = "", tabel, nama] = MENAMBAH.exec(salin) ?? [];
  const [pilihan] = PILIHAN.exec(salin.slice(kepala.length)) ?? [];
  if (kepala === "" || pilihan === undefined) return;
  const tujuan = kolomBerurut(bacaKolom(basisData, tabel), nama);
  const salinan = basisData.siapkan(pilihan);
  if (/^SELECT\s+\*/i.test(pilihan)) tolakTertukar(salinan.kolom(), tujuan);
  for (const baris of salinan.baris([])) {
    for (const [i, nilai] of baris.entries()) periksa(nilai, tujuan[i], DI_MIGRASI);
  }
}

/**
 * "SELECT *" gives a column that was added later as the last one, wherever the program's CREATE TABLE names it. Whoever
 * copies that into his migration would find all telephone numbers in the column for the class.
 */
function tolakTertukar(asal: readonly string[], tujuan: readonly (Kolom | undefined)[]): void {
  if (asal.length !== tujuan.length) return;
  const nama = tujuan.map((kolom) => kolom?.nama ?? "");
  const tertukar = asal.findIndex((satu, i) => satu !== nama[i] && nama.includes(satu));
  if (tertukar === -1) return;
  throw new Error(
    `Isi kolom "${asal[tertukar]}" akan masuk ke kolom "${nama[tertukar]}". Ganti "SELECT *" dengan "SELECT ${nama.join(", ")}"`,
  );
}

function bacaKolom(basisData: BasisDataTerbuka, tabel: string): Kolom[] {
  const kolom = basisData.siapkan("SELECT name, type FROM pragma_table_info(?)");
  const semua = kolom.semua([tanpaKutip(tabel)]);
  return semua.map(([nama, tipe]) => ({ nama: String(nama), tipe: String(tipe) }));
}

/** In the order in which a row's values are given: that of the names in brackets, or else that of the table. */
function kolomBerurut(kolom: readonly Kolom[], nama?: string): readonly (Kolom | undefined)[] {
  return nama?.split(",").map((satu) => cariKolom(kolom, satu.trim())) ?? kolom;
}

function cariKolom(kolom: readonly Kolom[], nama: string): Kolom | undefined {
  return kolom.find((satu) => satu.nama.toLowerCase() === tanpaKutip(nama));
}

export function tanpaKutip(nama: string): string {
  return nama.replace(/^\w+\.|["'`[\]]/g, "").toLowerCase();
}

/**
 * Which value goes where, the values counted from 1. Of "SET nama = ?, stok = stok + ?" these are 1 and the column "nama",
 * 2 and the column "stok". `sql` begins with "SET", "VALUES" or "SELECT".
 */
function tujuanNilai(
  sql: string,
  kolom: readonly Kolom[],
  nama?: string,
): [nomor: number, tujuan: Partial<Kolom>][] {
  const berurut = kolomBerurut(kolom, nama);
  const token = tokenBerarti(sql);
  const nomor = nomorTempat(token);
  const kurung = kurungTerbuka(token);
  const hasil: [number, Partial<Kolom>][] = [];
  /** How many brackets there are around a row. A comma leads to its next column, or behind it to the next row. */
  let luar = /^VALUES$/i.test(token[0]) ? 1 : 0;
  let letak = 0;
  let tujuan: Partial<Kolom> = { ...berurut[0] };
  for (const [i, satu] of token.entries()) {
    if (kurung[i] === -1) continue;
    if (kurung[i] === 0 && /^(?:FROM|WHERE|UNION)$/i.test(satu)) break;
    // Of all columns of a table, as in "SELECT kopi.*, ?", nobody here knows how many they are.
    if (satu === "*" && /^(?:SELECT|[,.])$/i.test(token[i - 1])) break;
    if (satu === "," && kurung[i] <= luar) {
      tujuan = { ...berurut[++letak % berurut.length] };
    } else if (satu === "=" && kurung[i] === 0) {
      // Behind "SET", which may also follow the rows of "VALUES".
      luar = 0;
      tujuan = { ...cariKolom(kolom, token[i - 1]) };
    } else if (/^(?:[-+*/%]|CAST)$/i.test(satu)) tujuan.dihitung = true;
    // What is compared, or joined to another text, is not what is stored.
    else if (/^(?:[<>=!|]|IS|IN|LIKE|GLOB|BETWEEN)$/i.test(satu)) tujuan.tipe = "";
    const ini = nomor.get(i);
    if (ini !== undefined) hasil.push([ini, tujuan]);
  }
  return hasil;
}

/** How many brackets are open at each token; -1 in one out of which a value doesn't come as it went in. */
function kurungTerbuka(token: readonly string[]): number[] {
  const terbuka: boolean[] = [];
  return token.map((satu, i) => {
    if (satu === "(")
      terbuka.push(MENERUSKAN.test(token[i - 1]) && !/^SELECT$/i.test(token[i + 1]));
    // "WHEN … THEN" counts as such a one.
    else if (/^WHEN$/i.test(satu)) terbuka.push(false);
    else if (/^(?:\)|THEN)$/i.test(satu)) terbuka.pop();
    return terbuka.every(Boolean) && !/^CASE$/i.test(token[i - 1]) ? terbuka.length : -1;
  });
}

/**
 * Throws when the column would make another number of the text. Of two lines the first is for the visitor who has typed
 * it, and the second for the program's author.
 */
function periksa(
  nilai: NilaiKolom | undefined,
  kolom: Partial<Kolom> = {},
  { nomor, cara }: Asal,
): void {
  const { nama, tipe = "", dihitung } = kolom;
  if (typeof nilai !== "string" || nilai.length > MAKS_ANGKA || TIPE_TEKS.test(tipe)) return;
  const teks = nilai.trim();
  // SQLite reads as far as it goes.
  const angka = Number.parseFloat(teks) || 0;
  const untukAngka = TIPE_ANGKA.test(tipe);
  // "0812" would come back as 812. "2.50" may be 2.5 in a price, but not in a column that is meant for what is written.
  const berubah = !dihitung && ANGKA.test(teks) && !UTUH.test(teks) && String(angka) !== teks;
  if (berubah && (!untukAngka || nomor.test(teks))) {
    throw new Error(
      `Kolom "${nama}" bertipe ${tipe} dan akan menyimpan "${teks}" sebagai ${angka}. Untuk tulisan tipenya TEXT. Tabel yang sudah ada diubah dengan migrasi: baca "Mengganti tipe kolom" di Dokumentasi`,
    );
  }
  const jadiTeks = !dihitung && HARGA.test(teks);
  if (untukAngka && (jadiTeks || !samaArtinya(teks, angka))) {
    throw new Error(
      `${pesanTakJelas(teks)}\nKolom "${nama}" akan menghitungnya sebagai ${angka}. ${cara}`,
    );
  }
}

/** Whether people mean this number by the text, or none at all, as with "banyak". By "12.750" they may mean two. */
function samaArtinya(teks: string, angka: number): boolean {
  try {
    const maksud = uraiDesimal(teks);
    return Number.isNaN(maksud) || maksud === angka;
  } catch {
    return false;
  }
}
