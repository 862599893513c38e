/** The SQLite databases of a project: the connection "utama" is the file "data/utama.sqlite". */
import { mkdirSync, realpathSync } from "node:fs";
import { dirname, join } from "node:path";
import { pastikanDiDalamRoot } from "../util/jalur-aman.ts";
import {
  BATAS_SIBUK_MS,
  type BasisDataTerbuka,
  type NilaiKolom,
  type Penggerak,
} from "./penggerak.ts";
import { awalPernyataan, sifatKueri } from "./sql.ts";
import { tolakTeksBerubah } from "./teks-angka.ts";

export interface Kueri {
  sql: string;
  param: readonly unknown[];
}

const POLA_KONEKSI = /^[A-Za-z][A-Za-z0-9_-]{0,63}$/;
const FOLDER = "data";
const MAKS_BARIS = 10_000;

/** Makes the file when it is missing. */
export function bukaBasisData(
  penggerak: Penggerak,
  proyek: string,
  koneksi: string,
): BasisDataTerbuka {
  const berkas = berkasBasisData(proyek, koneksi);
  mkdirSync(dirname(berkas), { recursive: true });
  const basisData = penggerak.buka(berkas);
  satukanBerkas(basisData);
  return basisData;
}

/**
 * People copy and replace a database as the single file that they see. Those of older versions have their new rows in a
 * second one first: the copy would lack them, and what is put in their place would be damaged by them.
 */
function satukanBerkas(basisData: BasisDataTerbuka): void {
  basisData.jalankan("PRAGMA busy_timeout = 0");
  try {
    basisData.jalankan("PRAGMA journal_mode = DELETE");
  } catch {
    // Somebody else is at work there. The next time will do.
  }
  basisData.jalankan(`PRAGMA busy_timeout = ${BATAS_SIBUK_MS}`);
}

/** Where the connection's file is, or would be. */
export function berkasBasisData(proyek: string, koneksi: string): string {
  if (!POLA_KONEKSI.test(koneksi)) throw new Error("Nama koneksi basis data tidak sah");
  const akar = realpathSync(proyek);
  const berkas = join(akar, FOLDER, `${koneksi}.sqlite`);
  pastikanDiDalamRoot(akar, berkas, { untuk: "basis data" });
  return berkas;
}

/** "tanya" gives rows, "jalankan" the number of changed rows and the last row's id. */
export function jalankanPernyataan(
  basisData: BasisDataTerbuka,
  jenis: string,
  { sql, param }: Kueri,
): object {
  if (awalPernyataan(sql).length > 1) throw new Error("SQL harus berupa satu pernyataan");
  const { membaca, bernama } = sifatKueri(sql);
  if (bernama !== undefined) {
    throw new Error(
      `"${bernama}" di SQL ini tidak mendapat nilai. Tulis ? di tempatnya, dan nilainya di belakang: [${bernama.slice(1)}]`,
    );
  }
  const nilai = param.map(keSqlite);
  if (!membaca) tolakTeksBerubah(basisData, sql, nilai);
  const pernyataan = basisData.siapkan(sql);
  if (jenis === "tanya") {
    if (!pernyataan.berbaris) throw new Error("tanya() hanya untuk kueri yang menghasilkan baris");
    const kolom = pernyataan.kolom();
    const hasil: object[] = [];
    const semua = sifatKueri(sql).berbatas ? pernyataan.semua(nilai) : pernyataan.baris(nilai);
    for (const isi of semua) {
      if (hasil.length === MAKS_BARIS) throw new Error(`Hasil kueri melewati ${MAKS_BARIS} baris`);
      const baris: Record<string, unknown> = {};
      for (let i = 0; i < kolom.length; i++) baris[kolom[i]] = dariSqlite(isi[i]);
      hasil.push(baris);
    }
    return hasil;
  }
  const perubahan = pernyataan.berbaris
    ? Array.from(pernyataan.baris(nilai)).length
    : Number(pernyataan.ubah(nilai).changes);
  if (basisData.dalamTransaksi) {
    basisData.jalankan("ROLLBACK");
    throw new Error(
      "Transaksi tidak dapat dibuka di satu panggilan dan ditutup di panggilan lain. Perubahan yang harus terjadi bersama disatukan dengan CREATE TRIGGER",
    );
  }
  return { perubahan, idTerakhir: idTerakhir(basisData, sql, perubahan) };
}

/**
 * The number of the row that a change has added, or 0. SQLite would tell that of an older row, perhaps another
 * visitor's order, when this change has added none.
 */
function idTerakhir(basisData: BasisDataTerbuka, sql: string, perubahan: number): number | string {
  if (perubahan === 0 || !/\bINTO\b/i.test(sql) || /\bDO\s+UPDATE\b/i.test(sql)) return 0;
  const [[id]] = basisData.siapkan("SELECT last_insert_rowid()").semua([]);
  return typeof id === "bigint" ? keAngka(id) : 0;
}

/** Whole numbers go in as such; as floating point a text column would store "1.0". */
function keSqlite(nilai: unknown): NilaiKolom {
  if (nilai === null || typeof nilai === "string") return nilai;
  if (typeof nilai === "number") return Number.isSafeInteger(nilai) ? BigInt(nilai) : nilai;
  if (typeof nilai === "object" && "bigint" in nilai && typeof nilai.bigint === "string") {
    return BigInt(nilai.bigint);
  }
  throw new Error("Parameter SQLite harus berupa larik nilai skalar");
}

function dariSqlite(nilai: NilaiKolom): unknown {
  if (typeof nilai === "string") return nilai;
  if (typeof nilai === "bigint") return keAngka(nilai);
  if (nilai instanceof Uint8Array) return Buffer.from(nilai).toString("base64");
  // An infinite number has no place in JSON, by which most rows travel.
  return Number.isFinite(nilai) ? nilai : null;
}

/** Whole numbers that a program could not hold exactly stay texts. */
function keAngka(nilai: bigint): number | string {
  const angka = Number(nilai);
  return Number.isSafeInteger(angka) ? angka : String(nilai);
}
