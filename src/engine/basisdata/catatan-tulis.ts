/**
 * With a write-ahead log nobody who reads a database keeps others from writing, nor the other way round. What is written
 * stands in a second file at first, named like the database with "-wal" behind; a third one, "-shm", leads to it.
 *
 * People copy, send and replace the database as the single file that they see. So after each change the second file is
 * emptied into it, unless somebody is just reading there; the next change, or the end of the connection, does it then.
 *
 * Where both cannot be made, as on a full storage or one that is only for reading, the database is read without them.
 */
import { statSync } from "node:fs";
import { pesanGalat } from "../kesalahan.ts";
import { BATAS_SIBUK_MS, type BasisDataTerbuka, type Penggerak } from "./penggerak.ts";

/** Who was thanked for his order shall find it after a power cut as well. */
const PASANG = "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL";
/** Alone with the database, it needs no memory that others could see. */
const LEPAS =
  "PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = DELETE; PRAGMA locking_mode = NORMAL";

/** SQLite's own words, as the next. */
const SIBUK = "database is locked";
/** It could not make a file beside the database. */
const TANPA_TEMPAT = new Set(["unable to open database file", "disk I/O error"]);

/** For those who write. */
export function denganCatatanTulis(penggerak: Penggerak): Penggerak {
  return {
    ...penggerak,
    buka(berkas) {
      const basisData = penggerak.buka(berkas);
      const { tutup } = basisData;
      // SQLite itself leaves it to the last connection, and with some libraries a closed one still counts.
      basisData.tutup = () => {
        satukanBerkas(basisData);
        tutup();
      };
      if (kegagalan(() => basisData.jalankan(PASANG)) !== null) {
        const gagal = tanpaMenunggu(basisData, "SELECT 1 FROM sqlite_schema");
        // Most likely somebody else is at work there: it goes on as it was.
        if (!TANPA_TEMPAT.has(gagal ?? "") || adaIsi(`${berkas}-wal`)) return basisData;
        basisData.tutup();
        return penggerak.bukaTetap(berkas);
      }
      const gagal = tanpaMenunggu(basisData, "BEGIN IMMEDIATE; ROLLBACK");
      // Not every storage lets programs share memory.
      if (gagal !== null && gagal !== SIBUK) kegagalan(() => basisData.jalankan(LEPAS));
      return basisData;
    },
  };
}

/** Should that fail, the change is safe all the same. */
export function satukanBerkas(basisData: BasisDataTerbuka): void {
  tanpaMenunggu(basisData, "PRAGMA wal_checkpoint(TRUNCATE)");
}

/** Gives what it has failed with. */
function tanpaMenunggu(basisData: BasisDataTerbuka, sql: string): string | null {
  basisData.jalankan("PRAGMA busy_timeout = 0");
  const gagal = kegagalan(() => basisData.jalankan(sql));
  basisData.jalankan(`PRAGMA busy_timeout = ${BATAS_SIBUK_MS}`);
  return gagal;
}

function adaIsi(berkas: string): boolean {
  const status = statSync(berkas, { throwIfNoEntry: false });
  return status !== undefined && status.size > 0;
}

function kegagalan(kerja: () => void): string | null {
  try {
    kerja();
    return null;
  } catch (galat) {
    return pesanGalat(galat);
  }
}
