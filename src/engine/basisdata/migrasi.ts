/**
 * `kwg db`: the project's migrations are SQL files in "migrasi", applied to the connection "utama" in
 * the order of their names, each one whole or not at all.
 */
import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { cariPerintah, teksPerintah } from "../cli/bantuan.ts";
import type { KodeKeluar } from "../cli/jawaban.ts";
import type { Tampilan } from "../cli/tampilan.ts";
import { pesanGalat } from "../kesalahan.ts";
import { cariAkarProyek, TANPA_PROYEK } from "../rute/akar-proyek.ts";
import { buatBerkas } from "../scaffold/berkas.ts";
import { pesanSistem } from "../util/pesan-sistem.ts";
import { bukaBasisData } from "./kueri.ts";
import type { BasisDataTerbuka, Penggerak } from "./penggerak.ts";
import { awalPernyataan, periksaPernyataan } from "./sql.ts";
import { terjemahkanGalatSqlite } from "./terjemah-galat.ts";

export interface KonteksMigrasi extends Tampilan {
  /** The project's root. */
  akar: string;
  /** Throws when there is no SQLite. */
  penggerak: () => Penggerak;
}

const FOLDER = "migrasi";
const KONEKSI = "utama";
const TABEL = "_migrasi";
/** So long a migration waits for another program, whose own one may move many rows. */
const BATAS_TUNGGU_MS = 60_000;
const POLA_NAMA = /^[a-z0-9][a-z0-9_-]{0,99}$/;
/** A terminal would obey them in a file's name. */
const POLA_KENDALI = /[\x00-\x1f\x7f-\x9f]/g;

/** `argumen` are the words after "db". */
export function perintahDb(
  argumen: readonly string[],
  { cwd, ...lain }: Omit<KonteksMigrasi, "akar"> & { cwd: string },
): KodeKeluar {
  const [tindakan, nama, ...lebih] = argumen;
  const akar = cariAkarProyek(cwd);
  if (akar === null) {
    lain.galat.teks([TANPA_PROYEK]);
    return 1;
  }
  const konteks = { ...lain, akar };
  try {
    if (tindakan === "buat" && lebih.length === 0) return buat(nama, konteks);
    if (nama === undefined && tindakan === "status") return status(konteks);
    if (nama === undefined && tindakan === "migrasi") return migrasikan(konteks);
  } catch (galat) {
    konteks.galat.teks([`✖ ${pesanSistem(galat) ?? pesanGalat(galat)}`]);
    return 1;
  }
  const bantuan = cariPerintah("db");
  konteks.galat.teks(bantuan ? teksPerintah(bantuan) : []);
  return 2;
}

function buat(nama: string | undefined, { akar, keluar, galat }: KonteksMigrasi): KodeKeluar {
  if (nama === undefined || !POLA_NAMA.test(nama)) {
    galat.teks(["Nama migrasi terdiri dari huruf kecil, angka, «-», dan «_»: kwg db buat <nama>"]);
    return 2;
  }
  const waktu = new Date().toISOString().replace(/\D/g, "").slice(0, 14);
  const berkas = `${FOLDER}/${waktu}-${nama}.sql`;
  buatBerkas(akar, berkas, `-- ${nama}\n`);
  keluar.teks([`dibuat: ${berkas}`]);
  return 0;
}

function status(konteks: KonteksMigrasi): KodeKeluar {
  const semua = berkasMigrasi(konteks.akar);
  if (semua.length === 0) {
    konteks.keluar.teks([`Tidak ada migrasi di ${FOLDER}/.`]);
    return 0;
  }
  const selesai = denganBasisData(konteks, sidikSelesai);
  konteks.keluar.blok(
    semua.map((berkas) => `${selesai.has(berkas) ? "✓ diterapkan" : "· menunggu  "} ${berkas}`),
  );
  const diubah = semua.filter((berkas) => {
    const sidik = selesai.get(berkas) ?? null;
    return sidik !== null && sidik !== sidikDari(bacaMigrasi(konteks.akar, berkas));
  });
  if (diubah.length > 0) {
    konteks.keluar.teks([
      `Diubah sesudah diterapkan: ${diubah.join(", ")}. Isi barunya tidak dijalankan lagi; tulis perubahannya di migrasi baru.`,
    ]);
  }
  return 0;
}

function migrasikan(konteks: KonteksMigrasi): KodeKeluar {
  const jumlah = terapkanMigrasi(konteks);
  konteks.keluar.teks([jumlah === 0 ? "Tidak ada migrasi baru." : `${jumlah} migrasi diterapkan.`]);
  return 0;
}

/** Gives the number of migrations that were waiting. */
export function terapkanMigrasi(konteks: KonteksMigrasi): number {
  const semua = berkasMigrasi(konteks.akar);
  if (semua.length === 0) return 0;
  return denganBasisData(konteks, (basisData) => {
    const selesai = sidikSelesai(basisData);
    let jumlah = 0;
    for (const berkas of semua) {
      if (selesai.has(berkas)) continue;
      try {
        if (!terapkan(basisData, berkas, bacaMigrasi(konteks.akar, berkas))) continue;
      } catch (galat) {
        throw new Error(`${berkas}: ${terjemahkanGalatSqlite(pesanGalat(galat))}`);
      }
      konteks.keluar.blok([`✓ ${berkas}`]);
      jumlah++;
    }
    return jumlah;
  });
}

/** False when another program has done it meanwhile. */
function terapkan(basisData: BasisDataTerbuka, berkas: string, sql: string): boolean {
  periksaPernyataan(sql);
  if (awalPernyataan(sql).some(mengakhiriTransaksi)) {
    throw new Error(
      "hapus BEGIN, COMMIT, END, dan ROLLBACK; setiap migrasi sudah berjalan dalam satu transaksi",
    );
  }
  return denganTransaksi(basisData, () => {
    if (sidikSelesai(basisData).has(berkas)) return false;
    const lama = rujukanSalah(basisData);
    basisData.jalankan(sql);
    // What was wrong before must not keep anybody from mending it.
    for (const [salah, jumlah] of rujukanSalah(basisData)) {
      if (jumlah > (lama.get(salah) ?? 0)) throw new Error(salah);
    }
    basisData
      .siapkan(`INSERT INTO ${TABEL} (nama, waktu, sidik) VALUES (?, ?, ?)`)
      .ubah([berkas, Date.now(), sidikDari(sql)]);
    return true;
  });
}

/** Nobody else writes from the first statement on, so that what was read before one changes still holds. */
function denganTransaksi<T>(basisData: BasisDataTerbuka, kerja: () => T): T {
  basisData.jalankan("BEGIN IMMEDIATE");
  try {
    const hasil = kerja();
    basisData.jalankan("COMMIT");
    return hasil;
  } catch (galat) {
    if (basisData.dalamTransaksi) basisData.jalankan("ROLLBACK");
    throw galat;
  }
}

/** What is wrong with the references between tables, and how many rows each of it concerns. */
function rujukanSalah(basisData: BasisDataTerbuka): Map<string, number> {
  const salah = new Map<string, number>();
  const tabel = basisData.siapkan("SELECT name FROM sqlite_schema WHERE type = 'table'").semua([]);
  for (const [nama] of tabel) {
    try {
      const rujukan = basisData.siapkan("SELECT parent FROM pragma_foreign_key_check(?)");
      for (const [tujuan] of rujukan.baris([nama])) {
        const pesan = `Ada baris di tabel "${nama}" yang menunjuk ke baris "${tujuan}" yang tidak ada. Ubah atau hapus baris itu di migrasi ini juga`;
        salah.set(pesan, (salah.get(pesan) ?? 0) + 1);
      }
    } catch (galat) {
      salah.set(pesanGalat(galat), 1);
    }
  }
  return salah;
}

/** Such a statement would end the transaction that makes a migration whole or undone. */
function mengakhiriTransaksi([pertama, ...lain]: readonly string[]): boolean {
  // Back to a savepoint of its own a migration may go.
  if (pertama === "ROLLBACK") return !lain.includes("TO");
  return pertama === "BEGIN" || pertama === "COMMIT" || pertama === "END";
}

function berkasMigrasi(akar: string): string[] {
  const folder = join(akar, FOLDER);
  if (!existsSync(folder)) return [];
  const semua = readdirSync(folder).filter((nama) => nama.endsWith(".sql"));
  const jahat = semua.find((nama) => nama.search(POLA_KENDALI) >= 0);
  if (jahat !== undefined) {
    const terlihat = jahat.replace(POLA_KENDALI, "?");
    throw new Error(`Nama berkas migrasi memuat karakter kontrol: ${terlihat}`);
  }
  return semua.sort(menurutNomor);
}

/** "10-…" comes after "2-…". */
function menurutNomor(a: string, b: string): number {
  const selisih = Number.parseInt(a, 10) - Number.parseInt(b, 10);
  return selisih || (a < b ? -1 : 1);
}

function bacaMigrasi(akar: string, berkas: string): string {
  return readFileSync(join(akar, FOLDER, berkas), "utf8");
}

function sidikDari(sql: string): string {
  return createHash("sha256").update(sql).digest("hex");
}

function denganBasisData<T>(
  { akar, penggerak }: KonteksMigrasi,
  kerja: (basisData: BasisDataTerbuka) => T,
): T {
  const basisData = bukaBasisData(penggerak(), akar, KONEKSI);
  try {
    basisData.jalankan(`PRAGMA busy_timeout = ${BATAS_TUNGGU_MS}`);
    // A table that is made anew is first removed, which would take along the rows that point to it. Within
    // a transaction nobody can switch that off any more.
    basisData.jalankan("PRAGMA foreign_keys = OFF");
    siapkanCatatan(basisData);
    return kerja(basisData);
  } catch (galat) {
    const arti = terjemahkanGalatSqlite(pesanGalat(galat));
    throw arti === pesanGalat(galat) ? galat : new Error(arti);
  } finally {
    basisData.tutup();
  }
}

function siapkanCatatan(basisData: BasisDataTerbuka): void {
  const kolom = () =>
    basisData.siapkan(`SELECT name FROM pragma_table_info('${TABEL}')`).semua([]).flat();
  if (kolom().includes("sidik")) return;
  denganTransaksi(basisData, () => {
    basisData.jalankan(
      `CREATE TABLE IF NOT EXISTS ${TABEL} (nama TEXT PRIMARY KEY, waktu INTEGER)`,
    );
    if (!kolom().includes("sidik"))
      basisData.jalankan(`ALTER TABLE ${TABEL} ADD COLUMN sidik TEXT`);
  });
}

/** The migrations that have run, with the fingerprints of their texts. */
function sidikSelesai(basisData: BasisDataTerbuka): Map<unknown, unknown> {
  const baris = basisData.siapkan(`SELECT nama, sidik FROM ${TABEL}`).semua([]);
  return new Map(baris.map(([nama, sidik]) => [nama, sidik]));
}
