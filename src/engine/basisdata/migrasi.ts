/**
 * `kwg db`: the project's migrations are SQL files in "migrasi", applied to the connection "utama" in
 * the order of their names, each one whole or not at all.
 */
import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { daftarMigrasi, namaMigrasiBaru } from "../build/berkas-migrasi.ts";
import { FOLDER_MIGRASI } from "../build/isi-dist.ts";
import { cariPerintah, teksPerintah } from "../cli/bantuan.ts";
import type { KodeKeluar } from "../cli/jawaban.ts";
import type { Tampilan } from "../cli/tampilan.ts";
import { pesanGalat } from "../kesalahan.ts";
import { cariAkarProyek, sebutAkar, TANPA_PROYEK } from "../rute/akar-proyek.ts";
import { buatBerkas } from "../scaffold/berkas.ts";
import { dekodeTeks } from "../util/berkas-teks.ts";
import { pesanSistem } from "../util/pesan-sistem.ts";
import { bukaBasisData } from "./kueri.ts";
import type { BasisDataTerbuka, Penggerak } from "./penggerak.ts";
import {
  awalPernyataan,
  banyakTempat,
  periksaPernyataan,
  pisahkanPernyataan,
  polaTabel,
  sifatKueri,
  tanpaCatatan,
} from "./sql.ts";
import { tanpaKutip, tolakSalinanBerubah } from "./teks-angka.ts";
import { terjemahkanGalatSqlite } from "./terjemah-galat.ts";

export interface KonteksMigrasi extends Tampilan {
  /** The project's root. */
  akar: string;
  /** Throws when there is no SQLite. */
  penggerak: () => Penggerak;
}

const KONEKSI = "utama";
const TABEL = "_migrasi";
/** So long a migration waits for another program that writes, such as the site itself. */
const BATAS_TUNGGU_MS = 10_000;
const POLA_NAMA = /^[a-z0-9][a-z0-9_-]{0,99}$/;
const TABEL_BARU = polaTabel(/\b(?:CREATE\s+TABLE(?:\s+IF\s+NOT\s+EXISTS)?|RENAME\s+TO)\s+@/gi);
const TABEL_DIBUANG = polaTabel(/\bDROP\s+TABLE\s+(?:IF\s+EXISTS\s+)?@/gi);
const NAMA_DIGANTI = polaTabel(/\bTABLE\s+@\s+RENAME\s+TO\s+@/i);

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
  lain.keluar.teks(sebutAkar(akar, cwd));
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
  const berkas = `${FOLDER_MIGRASI}/${namaMigrasiBaru(akar, nama)}`;
  buatBerkas(akar, berkas, `-- ${nama}\n`);
  keluar.teks([`dibuat: ${berkas}`]);
  return 0;
}

function status(konteks: KonteksMigrasi): KodeKeluar {
  const semua = daftarMigrasi(konteks.akar);
  if (semua.length === 0) {
    konteks.keluar.teks([`Tidak ada migrasi di ${FOLDER_MIGRASI}/.`]);
    return 0;
  }
  const selesai = denganBasisData(konteks, sidikSelesai);
  konteks.keluar.blok(
    semua.map((berkas) => `${selesai.has(berkas) ? "✓ diterapkan" : "· menunggu  "} ${berkas}`),
  );
  sebutYangDiubah(konteks, semua, selesai);
  return 0;
}

/** Who edits a migration that has run would wait for its new text in vain. */
function sebutYangDiubah(
  { akar, keluar }: KonteksMigrasi,
  semua: readonly string[],
  selesai: ReadonlyMap<unknown, unknown>,
): void {
  const diubah = semua.filter((berkas) => {
    const sidik = selesai.get(berkas) ?? null;
    return sidik !== null && sidik !== sidikDari(bacaMigrasi(akar, berkas));
  });
  if (diubah.length === 0) return;
  keluar.teks([
    `Diubah sesudah diterapkan: ${diubah.join(", ")}. Isi barunya tidak dijalankan lagi; tulis perubahannya di migrasi baru.`,
  ]);
}

function migrasikan(konteks: KonteksMigrasi): KodeKeluar {
  const jumlah = terapkanMigrasi(konteks);
  konteks.keluar.teks([jumlah === 0 ? "Tidak ada migrasi baru." : `${jumlah} migrasi diterapkan.`]);
  return 0;
}

/** Gives the number of migrations that were waiting. */
export function terapkanMigrasi(konteks: KonteksMigrasi): number {
  const semua = daftarMigrasi(konteks.akar);
  if (semua.length === 0) return 0;
  return denganBasisData(konteks, (basisData) => {
    const selesai = sidikSelesai(basisData);
    sebutYangDiubah(konteks, semua, selesai);
    let jumlah = 0;
    for (const berkas of semua) {
      if (selesai.has(berkas)) continue;
      try {
        const sql = dekodeTeks(bacaMigrasi(konteks.akar, berkas));
        if (awalPernyataan(sql).length === 0) {
          konteks.keluar.teks([`· ${berkas} masih kosong, jadi tetap menunggu.`]);
          continue;
        }
        if (!terapkan(basisData, berkas, sql)) continue;
      } catch (galat) {
        // One that speaks to a visitor and to the author has a line for each.
        const pesan = terjemahkanGalatSqlite(pesanGalat(galat));
        throw new Error(`${berkas}: ${pesan.replace("\n", ". ")}`);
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
  const awal = awalPernyataan(sql);
  if (sifatKueri(sql).bernama !== undefined || banyakTempat(sql) > 0) {
    throw new Error(
      "migrasi tidak mendapat nilai dari program: tulis nilainya sendiri di tempat ?",
    );
  }
  if (awal.some(mengakhiriTransaksi)) {
    throw new Error(
      "hapus BEGIN, COMMIT, END, dan ROLLBACK; setiap migrasi sudah berjalan dalam satu transaksi",
    );
  }
  const [dibuang, baru] = [TABEL_DIBUANG, TABEL_BARU].map((pola) =>
    Array.from(tanpaCatatan(sql).matchAll(pola), ([, nama]) => tanpaKutip(nama)),
  );
  return denganTransaksi(basisData, () => {
    if (sidikSelesai(basisData).has(berkas)) return false;
    const putus = hitungPutus(basisData);
    for (const satu of pisahkanPernyataan(sql)) {
      tolakSalinanBerubah(basisData, satu);
      // What else names a table, such as a trigger, follows it to its new name. But where a table is made anew, one of the two
      // is removed, and the trigger stays with the name that they share.
      const [, lama = "", kini = ""] = NAMA_DIGANTI.exec(tanpaCatatan(satu)) ?? [];
      const dibuatUlang = dibuang.includes(tanpaKutip(kini)) && baru.includes(tanpaKutip(lama));
      if (dibuatUlang) dibuang.push(tanpaKutip(lama));
      basisData.jalankan(`PRAGMA legacy_alter_table = ${dibuatUlang ? "ON" : "OFF"}`);
      basisData.jalankan(satu);
    }
    for (const [salah, jumlah] of hitungPutus(basisData)) {
      if (jumlah > (putus.get(salah) ?? 0)) {
        throw new Error(`${salah}. Ubah atau hapus juga baris itu di migrasi ini`);
      }
    }
    basisData
      .siapkan(`INSERT INTO ${TABEL} (nama, waktu, sidik) VALUES (?, ?, ?)`)
      .ubah([berkas, Date.now(), sidikDari(sql)]);
    return true;
  });
}

/**
 * What is wrong with rows that point to others ("REFERENCES"), in a sentence → how often. While a migration runs, SQLite
 * doesn't look after them.
 */
function hitungPutus(basisData: BasisDataTerbuka): Map<string, number> {
  const putus = basisData.siapkan(
    'SELECT "table", parent, count(*) FROM pragma_foreign_key_check GROUP BY 1, 2',
  );
  try {
    return new Map(
      putus.semua([]).map(([asal, tujuan, jumlah]) => {
        const salah = `Ada baris di tabel "${asal}" yang menunjuk ke baris "${tujuan}" yang tidak ada`;
        return [salah, Number(jumlah)];
      }),
    );
  } catch {
    // A table points to a column that isn't unique, which this migration may be about to mend.
    return new Map();
  }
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

/** Such a statement would end the transaction that makes a migration whole or undone. */
function mengakhiriTransaksi([pertama, ...lain]: readonly string[]): boolean {
  // Back to a savepoint of its own a migration may go.
  if (pertama === "ROLLBACK") return !lain.includes("TO");
  return pertama === "BEGIN" || pertama === "COMMIT" || pertama === "END";
}

function bacaMigrasi(akar: string, berkas: string): Buffer {
  return readFileSync(join(akar, FOLDER_MIGRASI, berkas));
}

function sidikDari(sql: string | Buffer): string {
  return createHash("sha256").update(sql).digest("hex");
}

function denganBasisData<T>(
  { akar, penggerak }: KonteksMigrasi,
  kerja: (basisData: BasisDataTerbuka) => T,
): T {
  let basisData: BasisDataTerbuka | undefined;
  try {
    basisData = bukaBasisData(penggerak(), akar, KONEKSI);
    // A table that is made anew is first removed, which would take along the rows that point to it. Within
    // a transaction nobody can switch that off any more.
    basisData.jalankan(`PRAGMA foreign_keys = OFF; PRAGMA busy_timeout = ${BATAS_TUNGGU_MS}`);
    basisData.jalankan(
      `CREATE TABLE IF NOT EXISTS ${TABEL} (nama TEXT PRIMARY KEY, waktu INTEGER, sidik TEXT)`,
    );
    return kerja(basisData);
  } catch (galat) {
    const arti = terjemahkanGalatSqlite(pesanGalat(galat));
    throw arti === pesanGalat(galat) ? galat : new Error(arti);
  } finally {
    basisData?.tutup();
  }
}

/** The migrations that have run, with the fingerprints of their texts. */
function sidikSelesai(basisData: BasisDataTerbuka): Map<unknown, unknown> {
  const baris = basisData.siapkan(`SELECT nama, sidik FROM ${TABEL}`).semua([]);
  return new Map(baris.map(([nama, sidik]) => [nama, sidik]));
}
