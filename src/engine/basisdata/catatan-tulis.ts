/**
 * With a write-ahead log nobody who reads a database keeps others from writing, nor the other way round. What is written
 * stands in a second file at first, named like the database with "-wal" behind; a third one, "-shm", leads to it.
 *
 * People copy, send and replace the database as the single file that they see. So after each change the second file is
 * emptied into it, unless somebody is just reading there; the next change, or whoever closes the database last, does it
 * then.
 */
import { BATAS_SIBUK_MS, type BasisDataTerbuka, type Penggerak } from "./penggerak.ts";

/** For those who write. */
export function denganCatatanTulis(penggerak: Penggerak): Penggerak {
  return {
    buka(berkas) {
      const basisData = penggerak.buka(berkas);
      try {
        basisData.siapkan("PRAGMA journal_mode = WAL").semua([]);
        // Who was thanked for his order shall find it after a power cut as well.
        basisData.jalankan("PRAGMA synchronous = FULL");
      } catch {
        // Somebody else is at work there, or the storage cannot share memory: it goes on as it was.
      }
      return basisData;
    },
  };
}

export function satukanBerkas(basisData: BasisDataTerbuka): void {
  basisData.jalankan("PRAGMA busy_timeout = 0");
  try {
    basisData.siapkan("PRAGMA wal_checkpoint(TRUNCATE)").semua([]);
  } catch {
    // The change itself is safe.
  } finally {
    basisData.jalankan(`PRAGMA busy_timeout = ${BATAS_SIBUK_MS}`);
  }
}
