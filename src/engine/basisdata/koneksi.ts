/**
 * The databases of the process that runs queries. To open one takes longer than most queries, so it stays open between
 * them, with the statements that were run there. It is opened anew
 *
 * - before and after a statement that concerns the connection itself, such as PRAGMA or CREATE TEMP TABLE: the next
 *   visitor's page would find what this one has set;
 * - when somebody else has changed the file, or put a copy in its place.
 */
import { statSync } from "node:fs";
import { berkasBasisData, bukaBasisData, jalankanPernyataan, type Kueri } from "./kueri.ts";
import type { BasisDataTerbuka, Penggerak, Pernyataan } from "./penggerak.ts";
import { periksaPernyataan, sifatKueri } from "./sql.ts";

interface Koneksi {
  basisData: BasisDataTerbuka;
  berkas: string;
  /** Of the file after the last query here; empty where there was none. */
  keadaan: string;
}

/** Somebody may want to copy or replace the files of a project that is at rest. */
const SEPI_MS = 5000;
const MAKS_PERNYATAAN = 100;

export class KoneksiTetap {
  private readonly penggerak: Penggerak;
  private readonly aturan: string;
  /** By project and name. */
  private readonly terbuka = new Map<string, Koneksi>();
  private sepi: ReturnType<typeof setTimeout> | undefined;

  /** `aturan` is SQL for each new connection. */
  constructor(penggerak: Penggerak, aturan = "") {
    this.penggerak = penggerak;
    this.aturan = aturan;
  }

  jalankan(proyek: string, nama: string, jenis: string, kueri: Kueri): object {
    periksaPernyataan(kueri.sql);
    const { membaca, tanpaJejak } = sifatKueri(kueri.sql);
    const kunci = `${proyek}\0${nama}`;
    if (!tanpaJejak) this.tutup(kunci);
    const koneksi = this.buka(kunci, proyek, nama);
    let selesai = false;
    try {
      const hasil = jalankanPernyataan(koneksi.basisData, jenis, kueri);
      selesai = tanpaJejak;
      if (!membaca && selesai) koneksi.keadaan = keadaan(koneksi.berkas);
      return hasil;
    } finally {
      if (!selesai) this.tutup(kunci);
    }
  }

  tutupSemua(): void {
    for (const satu of this.terbuka.keys()) this.tutup(satu);
  }

  private buka(kunci: string, proyek: string, nama: string): Koneksi {
    this.sepi ??= setTimeout(() => this.tutupSemua(), SEPI_MS).unref();
    this.sepi.refresh();
    const lama = this.terbuka.get(kunci);
    if (lama?.keadaan && keadaan(lama.berkas) === lama.keadaan) return lama;
    this.tutup(kunci);
    const basisData = denganIngatan(bukaBasisData(this.penggerak, proyek, nama));
    if (this.aturan !== "") basisData.jalankan(this.aturan);
    const berkas = berkasBasisData(proyek, nama);
    const baru = { basisData, berkas, keadaan: keadaan(berkas) };
    this.terbuka.set(kunci, baru);
    return baru;
  }

  private tutup(kunci: string): void {
    this.terbuka.get(kunci)?.basisData.tutup();
    this.terbuka.delete(kunci);
  }
}

/** Changes whenever somebody writes there. Another program may write into a second file first. */
function keadaan(berkas: string): string {
  const utama = keadaanSatu(berkas);
  return utama && `${utama} ${keadaanSatu(`${berkas}-wal`)}`;
}

function keadaanSatu(berkas: string): string {
  const status = statSync(berkas, { throwIfNoEntry: false });
  return status ? `${status.dev} ${status.ino} ${status.size} ${status.mtimeMs}` : "";
}

/** Prepares each statement once. */
function denganIngatan(basisData: BasisDataTerbuka): BasisDataTerbuka {
  const siap = new Map<string, Pernyataan>();
  return {
    siapkan(sql) {
      // While a change waits for its turn, others may change the tables, and with them the columns.
      if (!sifatKueri(sql).membaca) {
        for (const [lain, { berbaris }] of siap) if (berbaris) siap.delete(lain);
      }
      const lama = siap.get(sql);
      if (lama) return lama;
      if (siap.size === MAKS_PERNYATAAN) siap.clear();
      const pernyataan = basisData.siapkan(sql);
      let kolom: string[] | undefined;
      const baru: Pernyataan = {
        ...pernyataan,
        // Whatever changes them here also closes the database.
        kolom: () => (kolom ??= pernyataan.kolom()),
      };
      siap.set(sql, baru);
      return baru;
    },
    jalankan: (sql) => basisData.jalankan(sql),
    salinDiMemori: () => basisData.salinDiMemori(),
    get dalamTransaksi() {
      return basisData.dalamTransaksi;
    },
    tutup: () => basisData.tutup(),
  };
}
