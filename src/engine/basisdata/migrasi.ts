/**
 * `kwg db`: the project's migrations are SQL files in "migrasi", applied to the connection "utama" in
 * the order of their names, each one whole or not at all.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { cariPerintah, teksPerintah } from "../cli/bantuan.ts";
import type { KodeKeluar } from "../cli/jawaban.ts";
import type { Tampilan } from "../cli/tampilan.ts";
import { pesanGalat } from "../kesalahan.ts";
import { cariAkarProyek, TANPA_PROYEK } from "../rute/akar-proyek.ts";
import { bukaBasisData } from "./kueri.ts";
import type { BasisDataTerbuka, Penggerak } from "./penggerak.ts";
import { awalPernyataan, periksaPernyataan } from "./sql.ts";

export interface KonteksMigrasi extends Tampilan {
  /** The project's root. */
  akar: string;
  /** Throws when there is no SQLite. */
  penggerak: () => Penggerak;
}

const FOLDER = "migrasi";
const KONEKSI = "utama";
const TABEL = "_migrasi";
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
    konteks.galat.teks([`✖ ${pesanGalat(galat)}`]);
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
  const folder = join(akar, FOLDER);
  mkdirSync(folder, { recursive: true });
  const waktu = new Date().toISOString().replace(/\D/g, "").slice(0, 14);
  const berkas = `${waktu}-${nama}.sql`;
  writeFileSync(join(folder, berkas), `-- ${nama}\n`, { flag: "wx" });
  keluar.teks([`dibuat: ${FOLDER}/${berkas}`]);
  return 0;
}

function status(konteks: KonteksMigrasi): KodeKeluar {
  const semua = berkasMigrasi(konteks.akar);
  if (semua.length === 0) {
    konteks.keluar.teks([`Tidak ada migrasi di ${FOLDER}/.`]);
    return 0;
  }
  const selesai = denganBasisData(konteks, namaSelesai);
  konteks.keluar.blok(
    semua.map((berkas) => `${selesai.has(berkas) ? "✓ diterapkan" : "· menunggu  "} ${berkas}`),
  );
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
    const selesai = namaSelesai(basisData);
    const menunggu = semua.filter((berkas) => !selesai.has(berkas));
    for (const berkas of menunggu) {
      try {
        terapkan(basisData, berkas, readFileSync(join(konteks.akar, FOLDER, berkas), "utf8"));
      } catch (galat) {
        throw new Error(`${berkas}: ${pesanGalat(galat)}`);
      }
      konteks.keluar.blok([`✓ ${berkas}`]);
    }
    return menunggu.length;
  });
}

function terapkan(basisData: BasisDataTerbuka, berkas: string, sql: string): void {
  periksaPernyataan(sql);
  if (awalPernyataan(sql).some(mengakhiriTransaksi)) {
    throw new Error(
      "hapus BEGIN, COMMIT, END, dan ROLLBACK; setiap migrasi sudah berjalan dalam satu transaksi",
    );
  }
  basisData.jalankan("BEGIN");
  try {
    basisData.jalankan(sql);
    basisData
      .siapkan(`INSERT INTO ${TABEL} (nama, waktu) VALUES (?, ?)`)
      .ubah([berkas, Date.now()]);
    basisData.jalankan("COMMIT");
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

function berkasMigrasi(akar: string): string[] {
  const folder = join(akar, FOLDER);
  if (!existsSync(folder)) return [];
  const semua = readdirSync(folder).filter((nama) => nama.endsWith(".sql"));
  const jahat = semua.find((nama) => nama.search(POLA_KENDALI) >= 0);
  if (jahat !== undefined) {
    const terlihat = jahat.replace(POLA_KENDALI, "?");
    throw new Error(`Nama berkas migrasi memuat karakter kontrol: ${terlihat}`);
  }
  return semua.sort();
}

function denganBasisData<T>(
  { akar, penggerak }: KonteksMigrasi,
  kerja: (basisData: BasisDataTerbuka) => T,
): T {
  const basisData = bukaBasisData(penggerak(), akar, KONEKSI);
  try {
    basisData.jalankan(
      `CREATE TABLE IF NOT EXISTS ${TABEL} (nama TEXT PRIMARY KEY, waktu INTEGER)`,
    );
    return kerja(basisData);
  } finally {
    basisData.tutup();
  }
}

function namaSelesai(basisData: BasisDataTerbuka): Set<unknown> {
  const baris = Array.from(basisData.siapkan(`SELECT nama FROM ${TABEL}`).baris([]));
  return new Set(baris.map(([nama]) => nama));
}
